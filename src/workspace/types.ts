import type { Ground } from "./ground";
import type { Parts } from "./parts";
import type { Windows } from "./windows";

/** All that stands in the page once it has started, each by its name. */
export type Workspace = Ground & Windows & Parts;

/**
 * What is made after the one who asks: for callbacks, which run when everything stands. Called any earlier it throws.
 * Name what you need, `Later<"link" | "documents">`, and a test's stand-in is that small.
 */
export type Later<Names extends keyof Workspace = keyof Workspace> = () => Pick<Workspace, Names>;

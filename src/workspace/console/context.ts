import type { ChatParts } from "./chat/parts";
import type { ConnectionParts } from "./connection/parts";
import type { JobParts } from "./jobs/parts";
import type { ProgressParts } from "./progress/parts";
import type { Transcript } from "./transcript";

/**
 * The console's parts, each by its name, as they call one another: `parts.store.saveChat()`. Each is made by its file's
 * `create…(host, later)`, with the workspace's side in `host`, and returns the one object that stands here.
 */
export interface ConsoleParts extends ChatParts, JobParts, ProgressParts, ConnectionParts {
  readonly transcript: Transcript;
}

/**
 * The other parts: for callbacks, which run when all stand. Called any earlier it throws. Name what you need,
 * `Later<"store" | "log">`, and a test's stand-in is that small.
 */
export type Later<Names extends keyof ConsoleParts = keyof ConsoleParts> = () => Pick<ConsoleParts, Names>;

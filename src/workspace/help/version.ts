import type { Workspace } from "../types";

/** The page's own version, else that of the server that served it. */
export const versionOf = ({ build, storage }: Pick<Workspace, "build" | "storage">): string =>
  build.version || storage.server?.version || "";

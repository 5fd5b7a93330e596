import type { ConsoleParts, Later } from "../context";
import type { ConsoleHost } from "../types";

/** To come. */
export function createChanges(_host: ConsoleHost, _later: Later): ConsoleParts["changes"] {
  return { merroChangesDialog: () => {} };
}

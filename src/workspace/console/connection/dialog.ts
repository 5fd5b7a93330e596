import type { ConsoleParts, Later } from "../context";
import type { ConsoleHost } from "../types";

/** To come. */
export function createConnectionDialog(_host: ConsoleHost, _later: Later): ConsoleParts["connectionDialog"] {
  return { merroConnectionDialog: async () => null };
}

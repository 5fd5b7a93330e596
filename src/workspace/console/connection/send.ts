import type { ConsoleParts, Later } from "../context";
import type { ConsoleHost } from "../types";

/** To come. */
export function createSending(_host: ConsoleHost, _later: Later): ConsoleParts["sending"] {
  return { sendToMerro: async () => {} };
}

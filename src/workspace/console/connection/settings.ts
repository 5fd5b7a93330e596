import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { KeptDocuments } from "./parts";

/** To come. */
export function createKept(_host: ConsoleHost, _later: Later): KeptDocuments {
  return {
    readKeptSpace: async () => {},
    keptSpace: null,
  };
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { SourcesDown } from "./parts";

/** To come. */
export function createSourcesDown(_host: ConsoleHost, _later: Later): SourcesDown {
  return {
    noteDown: () => {},
    showDown: () => {},
    retrySource: async () => false,
  };
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ReplyActions } from "./parts";

/** To come. */
export function createActions(_host: ConsoleHost, _later: Later): ReplyActions {
  return {
    runMerroActions: () => {},
    openEarly: () => {},
    placed: () => {},
  };
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ChatProgress } from "./parts";

/** To come. */
export function createProgress(_host: ConsoleHost, _later: Later): ChatProgress {
  return {
    progSnap: () => null,
    progBegin: () => {},
    progressTick: () => {},
    progressEl: () => document.createElement("div"),
    replayMap: () => {},
  };
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { JobLine } from "./parts";

/** To come. */
export function createJobLine(_host: ConsoleHost, _later: Later): JobLine {
  return {
    jobLine: () => document.createElement("div"),
    jobText: () => "",
    jobWord: () => "",
    lastJob: () => null,
    jobNotice: () => {},
    answerJob: async () => {},
  };
}

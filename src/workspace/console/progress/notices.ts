import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { Notices } from "./parts";

/** To come. */
export function createNotices(_host: ConsoleHost, _later: Later): Notices {
  return {
    tell: () => false,
    ask: () => {},
  };
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { WorkingMarks } from "./parts";

/** To come. */
export function createMarks(_host: ConsoleHost, _later: Later): WorkingMarks {
  return {
    showWorking: () => {},
  };
}

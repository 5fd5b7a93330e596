import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { JobDialogs } from "./parts";

/** To come. */
export function createJobDialogs(_host: ConsoleHost, _later: Later): JobDialogs {
  return {
    jobsDialog: () => {},
    newJobsDialog: () => {},
  };
}

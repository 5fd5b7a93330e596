import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { createJobsDialog } from "./jobs-dialog";
import { createNewJobs } from "./new-jobs";
import type { JobDialogs } from "./parts";
import { createManyJobs } from "./start-many";

const NOT_HERE = "Auto runs on your firm's Corvane server, where Merro works: open Corvane from its address.";

export function createJobDialogs(host: ConsoleHost, later: Later): JobDialogs {
  const whereJobsRun = (open: () => void) => () => {
    if (later().jobs.canAuto()) open();
    else host.toast(NOT_HERE, true);
  };
  const manyJobs = createManyJobs(host, later, () => dialogs.jobsDialog());
  const dialogs: JobDialogs = {
    jobsDialog: whereJobsRun(createJobsDialog(host, later, () => dialogs.newJobsDialog())),
    newJobsDialog: whereJobsRun(createNewJobs(manyJobs, later)),
    startLeft: manyJobs.goOn,
  };
  return dialogs;
}

import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { pressAnswer } from "./job-buttons";
import { openJobs } from "./jobs-dialog";
import { createNewJobs } from "./new-jobs";
import type { JobDialogs } from "./parts";
import { createManyJobs } from "./start-many";

const NOT_HERE = "Auto runs on your firm's Corvane server, where Merro works: open Corvane from its address.";

export function createJobDialogs(host: ConsoleHost, later: Later): JobDialogs {
  const whereJobsRun = (open: () => void) => () => {
    if (later().jobs.canAuto()) open();
    else host.toast(NOT_HERE, true);
  };
  const needs = { host, later, unsent: new Map<string, string>(), underWay: new Map<string, Promise<void>>() };
  const manyJobs = createManyJobs(host, later, () => dialogs.jobsDialog());
  const dialogs: JobDialogs = {
    jobsDialog: whereJobsRun(() => openJobs(needs, () => dialogs.newJobsDialog())),
    newJobsDialog: whereJobsRun(createNewJobs(manyJobs, later)),
    answer: (job) => pressAnswer(job, { ...needs, reload: () => void later().following.noteOtherJobs(), close() {} }),
    startLeft: manyJobs.goOn,
  };
  return dialogs;
}

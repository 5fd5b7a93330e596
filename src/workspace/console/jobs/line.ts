import { CorvaneJobWords } from "../../../agent/replies";
import type { AnyJob, AutoJob, JobRecord } from "../../../agent/types";
import { h } from "../../../base";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { createAnswering } from "./answer";
import { currentJob } from "./current-job";
import { createLineButtons } from "./line-buttons";
import { createJobNotice } from "./notice";
import type { JobLine } from "./parts";

/** The line under a job's reply: how the job is, and what carries it on. */
export function createJobLine(host: ConsoleHost, later: Later): JobLine {
  const buttonsOf = createLineButtons(host, later);
  const lastJob = () => currentJob(later().store.messages);

  function jobLine(job: AutoJob): HTMLElement {
    const { label, text } = CorvaneJobWords.line(job);
    const { jobs, asking } = later();
    const isCurrent = lastJob()?.job === job && jobs.canAuto() && !asking.live;
    return h(
      "div",
      { class: classOf(job) },
      h("p", {}, h("b", { text: label }), " ", isRefused(job) ? jobText(job) : text),
      job.briefLine && h("p", { class: "job-more", text: job.briefLine }),
      ...(job.helperFilings ?? []).map((text) => h("p", { class: "job-more", text })),
      ...(isCurrent ? buttonsOf(job) : []),
    );
  }

  return {
    jobLine,
    jobText,
    jobWord: CorvaneJobWords.word,
    lastJob,
    jobNotice: createJobNotice(later),
    ...createAnswering(host, later),
  };
}

function classOf(job: AutoJob): string {
  const isStuck = job.status === "stopped" && job.stopKind === "circuit";
  return `job-line ${job.status}${isStuck ? " stuck" : ""}${CorvaneJobWords.hasQuestion(job) ? " asks" : ""}`;
}

/** This copy is too old to follow the job, which goes on. */
const isRefused = ({ away, status }: AnyJob): boolean => away === "old" && CorvaneJobWords.OPEN.has(status ?? "");

export function jobText(job: AnyJob): string {
  if (!isRefused(job)) return CorvaneJobWords.text(job);
  return [job.awayText, "Merro carries on with the job meanwhile."].filter(Boolean).join(" ");
}

export const isOpenJob = ({ status }: JobRecord): boolean => CorvaneJobWords.OPEN.has(status);
export const titleOf = ({ title }: JobRecord): string => title || "this job";

import { CorvaneJobWords } from "../../../agent/replies";
import type { JobRecord } from "../../../agent/types";
import { h, messageOf } from "../../../base";
import { Dialogs } from "../../../frame";
import type { Chip } from "../../../frame/types";
import { chatOf } from "../chat/asking/inquiry";
import { isReply } from "../chat/replies";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { buttonsOf } from "./job-buttons";
import { isOpenJob, jobText, titleOf } from "./line";

/** What a job's row needs of its dialog. */
export interface RowNeeds {
  host: ConsoleHost;
  later: Later;
  /** By job: the owner's words that didn't reach it. */
  unsent: Map<string, string>;
  /** By job and button: presses that haven't ended, also those of a dialog that was closed since. */
  underWay: Map<string, Promise<void>>;
  /** Lists the jobs again. */
  reload(): void;
  close(): void;
}

const ASKED_LENGTH = 90;

const { row, toggle } = Dialogs.ui;

/** One job: how it is, what can be done, and its own Auto. */
export function rowOf(job: JobRecord, needs: RowNeeds): HTMLElement {
  const presses = job.presses ?? 0;
  const isAtLimit = job.status === "stopped" && job.at_limit;
  const carriedOn =
    presses > 0 && !isAtLimit && `Carried on past its limit ${presses === 1 ? "once" : `${presses} times`}.`;
  return row({
    id: job.id,
    title: titleOf(job),
    chips: [chipOf(job)],
    desc: [askedFor(job, needs), jobText(job), job.brief_line, carriedOn].filter((line) => !!line) as string[],
    buttons: buttonsOf(job, needs),
    control: autoOf(job, needs),
  });
}

/** What the owner wrote, where a chat here has it: all jobs of a project have its title. */
function askedFor({ id, project }: JobRecord, { later }: RowNeeds): string {
  const messages = chatOf({ map: project?.map ?? "" }, later().store);
  const place = messages.findIndex((message) => isReply(message) && message.job?.id === id);
  const question = messages[place - 1];
  return question?.role === "user" ? `"${CorvaneJobWords.cut(question.shown || question.text, ASKED_LENGTH)}"` : "";
}

function chipOf(job: JobRecord): Chip {
  const asks = isOpenJob(job) && !!job.question;
  const { status } = job;
  const needsOwner = asks || status === "waiting" || status === "failed";
  const isStuck = status === "stopped" && job.stop_kind === "circuit";
  const tone = needsOwner || isStuck ? "warn" : status === "done" ? "ok" : "accent";
  return { text: asks ? "Question for you" : CorvaneJobWords.word(job), tone };
}

/** This job's alone; the chat's switch is the chat's job's. */
function autoOf(job: JobRecord, { host, reload }: RowNeeds): HTMLElement {
  const { storage, toast } = host;
  const title = titleOf(job);
  const one = toggle();
  one.setAttribute("aria-label", `Auto for ${title}`);
  const show = (on: boolean) => {
    one.setAttribute("aria-checked", String(on));
    one.title = on
      ? "Auto is on: Merro carries on with this job by itself until it's done or it needs you."
      : "Auto is off: each answer gives Merro one more step on this job.";
  };
  show(!job.auto_off);
  one.addEventListener("click", async () => {
    const on = one.getAttribute("aria-checked") !== "true";
    show(on);
    one.disabled = true;
    try {
      await storage.apiJSON("job/auto", { method: "POST", json: { id: job.id, auto: on } });
      const isStopped = on && CorvaneJobWords.stoppedForContinue(job);
      if (isStopped) toast(CorvaneJobWords.autoOnStopped(job, title), false, 8000);
      else toast(movedWords(job, on));
    } catch (error) {
      show(!on);
      toast(`Couldn't change Auto for it: ${messageOf(error)}`, true);
    }
    one.disabled = false;
    reload();
  });
  return h("div", { class: "job-auto" }, h("span", { "aria-hidden": "true", text: "Auto" }), one);
}

function movedWords(job: JobRecord, on: boolean): string {
  const title = titleOf(job);
  if (on) return `Auto on for ${title}: Merro carries on with it by itself.`;
  return isOpenJob(job)
    ? `Auto off for ${title}: Merro finishes what it's doing now, then waits for you.`
    : `Auto off for ${title}: each answer gives Merro one more step.`;
}

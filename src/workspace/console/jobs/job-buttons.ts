import { CorvaneJobWords } from "../../../agent/replies";
import type { JobRecord } from "../../../agent/types";
import { h, messageOf } from "../../../base";
import { Dialogs, isSure } from "../../../frame";
import type { RowNeeds } from "./job-row";
import { isOpenJob, jobText, titleOf } from "./line";
import { HELD_STOP, HELD_STOP_DOWN } from "./stop";

/** The owner's words go whole, a pasted letter too. */
const LONGEST = 100_000;
const ANSWER = "Answer…";
const NEXT_STEP = "Merro reads it with its next step.";

/** What to say once it is done; empty for nothing, null when the owner thought better of it. */
type Outcome = Promise<string | null>;

const { button } = Dialogs.ui;

/** What can be done with a job, in the order shown. */
export function buttonsOf(
  job: JobRecord,
  { host, later, unsent, underWay, reload, close }: RowNeeds,
): (HTMLElement | false)[] {
  const { id, project, question } = job;
  const title = titleOf(job);
  const isOpen = isOpenJob(job);
  const asks = CorvaneJobWords.hasQuestion(job);
  const { toast } = host;
  const post = (path: string, json: unknown) => later().errands.post(path, json);
  const carriesOn = `Merro carries on with ${title}.`;
  const newStarted = `A new job started on ${title}.`;

  /** `trouble` begins what a failure says. */
  function act(label: string, trouble: string, work: () => Outcome, primary = false): HTMLElement {
    const one = button(label, () => void underWay.set(name, press()), { primary });
    const name = `${id} ${label}`;
    const before = underWay.get(name);
    if (before) {
      one.disabled = true;
      void before.then(() => {
        one.disabled = false; // a row that is the same isn't drawn anew
        reload();
      });
    }
    async function press() {
      one.disabled = true;
      try {
        const said = await work();
        if (said === null) return;
        if (said) toast(said);
      } catch (error) {
        const { stopUnreached } = error as { stopUnreached?: boolean };
        toast(stopUnreached ? messageOf(error) : `${trouble}: ${messageOf(error)}`, true);
      } finally {
        underWay.delete(name);
        one.disabled = false;
      }
      reload();
    }
    return one;
  }

  /** Continue, a checkpoint's choice or a message: the chat that the job belongs to follows it again. */
  async function carryOn(path: string, json: object, allowNew = false) {
    const answer = await later().jobs.jobPost(path, { id, ...json }, { allowNew });
    if (answer && !answer.startNew) later().follower.carriedOn(id);
    return answer;
  }

  /** Words that couldn't be sent stand there the next time. */
  async function ask<T>(verb: "Answer" | "Message", label: string, send: (message: string) => Promise<T>) {
    const message = await Dialogs.prompt({
      title: `${verb} Merro: ${title}`,
      label,
      value: unsent.get(id),
      ok: "Send",
      maxLength: LONGEST,
    });
    if (!message) return null;
    unsent.set(id, message);
    const sent = await send(message);
    if (sent) {
      unsent.delete(id);
      later().jobLine.noteAnswer(job, message, verb === "Answer" ? label : undefined);
    }
    return sent;
  }

  const tell = (verb: "Answer" | "Message", label: string, said: string): Outcome =>
    ask(verb, label, async (message) => {
      await post("job/reply", { id, message });
      return said;
    });

  function askMore(): Outcome {
    const label = job.status === "done" ? "What else should Merro do?" : jobText(job) || "Your answer";
    return ask(asks ? "Answer" : "Message", label, async (message) => {
      const answer = await carryOn("job/reply", { message }, true);
      if (!answer) return "";
      if (!answer.startNew) return carriesOn;
      await post("jobs", { jobs: [{ title, project: project ?? {}, message }], start_new: true });
      return newStarted;
    });
  }

  async function startNew(): Outcome {
    const body =
      "This job stays stopped at its limit. A new job on its project starts from its task, with this server's own limits.";
    if (!(await isSure("Start a New Job?", body, "Start a New Job"))) return null;
    await post("jobs", { jobs: [{ from_job: id }], start_new: true });
    return newStarted;
  }

  async function stop(): Outcome {
    const { held, down } = await later().errands.stopJob(id);
    return held ? (down ? HELD_STOP_DOWN : HELD_STOP) : "";
  }

  function open(): void {
    close();
    void host.openMap(project!.map!);
  }

  const goOn =
    (path: string, json = {}) =>
    async () =>
      (await carryOn(path, json)) ? carriesOn : "";
  const notSent = "Couldn't send it";
  const notCarriedOn = "Couldn't carry on with it";
  const until = CorvaneJobWords.keptUntil(job);
  const at = CorvaneJobWords.checkpointAt(job);
  const moreLabel = job.status === "done" ? "Ask more…" : asks ? ANSWER : "Message…";

  return [
    !!project?.map && button("Open", open),
    isOpen &&
      !!question &&
      act(
        ANSWER,
        notSent,
        () => tell("Answer", question, `Your answer went to Merro. It reads it with its next step.`),
        true,
      ),
    CorvaneJobWords.canContinue(job) && act("Continue", notCarriedOn, goOn("job/continue"), true),
    !!until && h("span", { class: "job-more", text: until }),
    ...CorvaneJobWords.checkpoint(job).map(({ choice, label }) =>
      act(label, notCarriedOn, goOn("job/checkpoint", { choice, at }), choice === "small"),
    ),
    job.status === "stopped" && !!job.at_limit && act("Start a New Job", "Couldn't start it", startNew),
    isOpen && !question && act("Message…", notSent, () => tell("Message", NEXT_STEP, `Sent. ${NEXT_STEP}`)),
    !isOpen && act(moreLabel, notSent, askMore, job.status === "waiting" && asks),
    (isOpen || job.status === "waiting") && act("Stop", "Couldn't stop it", stop),
  ];
}

/** As its row's own button does, without the list. */
export function pressAnswer(job: JobRecord, needs: RowNeeds): void {
  for (const one of buttonsOf(job, needs)) if (one && one.textContent === ANSWER) one.click();
}

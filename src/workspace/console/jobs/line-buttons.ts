import { CorvaneJobWords } from "../../../agent/replies";
import type { AutoJob } from "../../../agent/types";
import { h, isRecord, messageOf } from "../../../base";
import { Dialogs } from "../../../frame";
import type { AskOptions } from "../chat/parts";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { takeChanges } from "./record";

/** The owner's message when a button carries the job on. */
const CONTINUE_TEXT = "Carry on where you left off.";

/** Choices that say less than the others. */
const PLAIN = new Set(["Neither", "Both"]);

const OTHER_PROJECT = "This job isn't about the open project. Merro › Jobs carries it on.";

const { button } = Dialogs.ui;

/** What the chat's current job offers: Continue, the question about the parcel, the checkpoint, the answers taken. */
export function createLineButtons(
  { map, storage, toast }: Pick<ConsoleHost, "map" | "storage" | "toast">,
  later: Later,
) {
  return (job: AutoJob): HTMLElement[] => [
    ...continueRow(job),
    ...rowOf(
      job,
      (job.status === "waiting" && job.choices ? job.choices : []).map((choice) => ({
        label: choice,
        primary: !PLAIN.has(choice),
        text: choice,
        options: { press: "choice" },
      })),
    ),
    ...CorvaneJobWords.taken(job).map((answer) => takenLine(job, answer)),
    ...rowOf(
      job,
      CorvaneJobWords.checkpoint(job).map(({ choice, label }) => ({
        label,
        primary: choice === "small",
        text: CONTINUE_TEXT,
        options: { press: "checkpoint", choice, shown: label },
      })),
    ),
  ];

  function continueRow(job: AutoJob): HTMLElement[] {
    if (!CorvaneJobWords.canContinue(job)) return [];
    const press = { label: "Continue", primary: true, text: CONTINUE_TEXT, options: { press: "continue" } } as const;
    const [row] = rowOf(job, [press]);
    const until = CorvaneJobWords.keptUntil(job);
    if (until) row!.append(h("span", { class: "job-more", text: until }));
    return [row!];
  }

  function rowOf(job: AutoJob, presses: readonly Press[]): HTMLElement[] {
    if (!presses.length) return [];
    const row = h("div", { class: "job-buttons" });
    for (const press of presses) row.append(button(press.label, () => carryOn(job, press, row), press));
    return [row];
  }

  /**
   * The chat stays on screen while another project is open on the map, and a press is about the job that it stands
   * under: never does it start work on that other project.
   */
  async function carryOn(job: AutoJob, { text, options }: Press, row: HTMLElement): Promise<void> {
    const { asking, form, jobLine } = later();
    const enable = (on: boolean) => {
      for (const one of row.querySelectorAll("button")) one.disabled = !on;
    };
    enable(false);
    if (!form.tooOldForMerro() && (await form.whichProject())) {
      const isStillOffered = !asking.live && jobLine.lastJob()?.job === job;
      const isOpen = (job.map ?? "") === (map.path ?? "");
      if (isStillOffered && isOpen) {
        await asking.askMerro(text, [], options);
        return;
      }
      if (isStillOffered) toast(OTHER_PROJECT, true);
    }
    enable(true);
  }

  function takenLine(job: AutoJob, { key, text }: { key: string; text: string }): HTMLElement {
    const notMine = button(CorvaneJobWords.NOT_MINE, () => reopen(job, key, notMine));
    notMine.dataset.key = key;
    return h("p", { class: "job-taken" }, text, " ", notMine);
  }

  async function reopen(job: AutoJob, key: string, pressed: HTMLButtonElement): Promise<void> {
    pressed.disabled = true;
    try {
      const json = { id: job.id, press: "reopen", key };
      const answer: unknown = await storage.apiJSON("job/reply", { method: "POST", json });
      if (isRecord(answer)) takeChanges(job, answer);
    } catch (error) {
      pressed.disabled = false;
      toast(`Couldn't open it again: ${messageOf(error)}`, true);
      return;
    }
    job.taken = job.taken?.filter((answer) => answer.key !== key);
    toast("Your question is open again.");
    const { store, log, follower } = later();
    store.saveChat();
    log.redrawWhere((message) => message.contains(pressed));
    void follower.resumeJob(); // where that set the job going
  }
}

interface Press {
  label: string;
  primary: boolean;
  text: string;
  options: AskOptions;
}

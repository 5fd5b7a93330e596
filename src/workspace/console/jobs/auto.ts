import { CorvaneJobWords } from "../../../agent/replies";
import type { AutoJob } from "../../../agent/types";
import { isRecord, messageOf } from "../../../base";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { AutoSwitch } from "./parts";

const ON =
  "Auto is on: Merro keeps working on the job by itself until it's done or it needs you. Click to turn it off.";
const OFF =
  "Auto is off: Merro replies once to each message, and you tell it to go on. Click to let it keep at the job by itself.";

/** What a move of the switch means, for: the job followed, the job that waits, and the next message. */
const MOVED = {
  followed: [
    "Auto on: Merro carries on with the job by itself.",
    "Auto off: Merro finishes what it's doing now, then waits for you.",
  ],
  waiting: [
    "Auto on: your next answer lets Merro carry on with the job by itself.",
    "Auto off: each answer gives Merro one more step on the job.",
  ],
  next: [
    "Auto on: from your next message, Merro keeps at the job by itself until it's done or it needs you.",
    "Auto off: from your next message, Merro replies once to each message.",
  ],
} as const;

const READ_LONG_MS = 8000;

type Host = Pick<ConsoleHost, "chat" | "settings" | "storage" | "toast">;

/**
 * Whether the next message is a job. While the chat's own job goes on, or waits, the switch is that job's Auto. Else
 * three have a say: the owner who moved the switch in this conversation, then the firm's setting for new jobs, and
 * where the server has none, the place where this device last left the switch.
 */
export function createAuto({ chat, settings, storage, toast }: Host, later: Later): AutoSwitch {
  const kept = settings.get<unknown>("merroAutoNew", null);
  let autoNew = typeof kept === "boolean" ? kept : null;
  let autoPicked: boolean | null = null;
  let isHeard = false;
  let reading: Promise<boolean | null> | null = null;
  /** For the next job. */
  let next = autoStart();

  function autoStart(): boolean {
    return autoNew ?? settings.get<unknown>("merroAuto", false) === true;
  }

  function ownJob(): AutoJob | null {
    const { asking, jobs, jobLine } = later();
    const { live } = asking;
    const job = asking.liveJob() ?? (live ? live.previous : jobs.canAuto() && jobLine.lastJob()?.job);
    return job && (CorvaneJobWords.OPEN.has(job.status) || job.status === "waiting") ? job : null;
  }

  /** The message that is on its way to a job, whose Auto nobody knows yet but its owner. */
  const onItsWay = () => {
    const { live } = later().asking;
    return live?.starting && live.question?.errand ? live.question : null;
  };

  function isOn(): boolean {
    const { errand } = onItsWay() ?? {};
    if (errand) return errand.auto;
    const job = ownJob();
    return job ? !job.autoOff : next;
  }

  function showAuto(): void {
    const autoOn = isOn();
    chat.auto.hidden = !later().jobs.canAuto();
    chat.auto.setAttribute("aria-checked", String(autoOn));
    chat.auto.title = autoOn ? ON : OFF;
  }

  function turn(on: boolean): void {
    next = on;
    showAuto();
  }

  function setAuto(on: boolean): void {
    autoPicked = on;
    settings.set("merroAuto", on);
    const own = ownJob();
    if (own) own.autoOff = !on;
    const message = onItsWay();
    if (message) later().errands.tell(message, { it: "auto moved", on });
    turn(on);

    const { asking, jobs, jobLine } = later();
    const said = on ? 0 : 1;
    const followed = asking.liveJob();
    if (followed) {
      later().log.queueLive();
      tellJob(followed.id, on, () => {
        followed.autoOff = false;
        later().log.queueLive();
      });
      toast(MOVED.followed[said]);
      return;
    }
    const last = !asking.live && jobs.canAuto() ? jobLine.lastJob()?.job : null;
    if (last?.status === "waiting") {
      tellJob(last.id, on);
      toast(MOVED.waiting[said]);
    } else if (last && on && CorvaneJobWords.stoppedForContinue(last)) {
      toast(CorvaneJobWords.autoOnStopped(last), false, READ_LONG_MS);
    } else toast(MOVED.next[said]);
  }

  function tellJob(id: string, auto: boolean, failed = () => {}): void {
    storage.apiJSON("job/auto", { method: "POST", json: { id, auto } }).catch(() => {
      failed();
      toast("Couldn't tell Merro's job about Auto just now.", true);
    });
  }

  function readAutoNew(): Promise<boolean | null> {
    if (!later().asking.agentAnswers()) return Promise.resolve(autoNew);
    reading ??= read().finally(() => {
      reading = null;
    });
    return reading;
  }

  async function read(): Promise<boolean | null> {
    try {
      setAutoNew(settingIn(await storage.apiJSON("jobs/settings", { noWake: true })));
    } catch (error) {
      // A server from before the setting: the switch is this device's own.
      if ((error as ApiError).status === 404) setAutoNew(null);
    }
    return autoNew;
  }

  /** `isChange`: set here, by the owner. */
  function setAutoNew(setting: boolean | null, isChange = false): void {
    autoNew = setting;
    if (setting === null) settings.del("merroAutoNew");
    else settings.set("merroAutoNew", setting);
    if (isChange) autoPicked = null;

    const { asking, store } = later();
    const isFree = autoPicked === null && (!asking.live || !!asking.liveJob());
    // Else another person's change would move the switch in the middle of a conversation.
    if (isFree && (isChange || !isHeard || !store.messages.length)) turn(autoStart());
    isHeard = true;
    settings.refresh();
  }

  async function changeAutoNew(on: boolean): Promise<void> {
    const before = autoNew;
    setAutoNew(on, true);
    try {
      const answer = await storage.apiJSON("jobs/settings", { method: "POST", json: { auto_new: on } });
      setAutoNew(settingIn(answer) ?? on, true);
    } catch (error) {
      setAutoNew(before, true);
      toast(`Couldn't change it just now: ${messageOf(error)}`, true);
    }
  }

  function startOver(): void {
    autoPicked = null;
    turn(autoStart());
    void readAutoNew();
  }

  chat.auto.addEventListener("click", () => setAuto(!isOn()));
  addEventListener("focus", () => {
    if (!later().asking.live) void readAutoNew();
  });

  return {
    get autoOn() {
      return isOn();
    },
    get autoNew() {
      return autoNew;
    },
    showAuto,
    setAuto,
    startOver,
    readAutoNew,
    changeAutoNew,
  };
}

const settingIn = (answer: unknown): boolean | null =>
  isRecord(answer) && typeof answer.auto_new === "boolean" ? answer.auto_new : null;

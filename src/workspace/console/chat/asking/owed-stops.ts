import type { ReplyMessage } from "../../../../agent/types";
import { isRecord, listOf, within } from "../../../../base";
import type { ApiError } from "../../../../store";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";
import { isReply } from "../replies";
import { type Errand, type Happening, isSettled, next, owesStop, type Run } from "./errand";
import { olderErrand } from "./older";

const KEY = "merroOwedStops";
const STOP_WITHIN_MS = 10_000;
/** These say nothing of what was to be stopped. */
const NO_ANSWER = new Set([401, 408, 426, 429]);

/**
 * What the owner wants stopped, until the server has taken the stop. Kept apart from the chat, which may be emptied by
 * then; and the page may be closed.
 */
export function createOwedStops(
  { storage, settings }: Pick<ConsoleHost, "storage" | "settings">,
  ask: (errand: Errand) => Promise<Happening>,
  later: Later<"store" | "follower">,
) {
  /** What the browser had no room for lasts as long as the page. */
  let unkept: readonly Errand[] | null = null;
  const all = (): readonly Errand[] => unkept ?? listOf(settings.get<unknown>(KEY, [])).flatMap(errandIn);
  const keep = (errands: readonly Errand[]): void => {
    if (!errands.length) settings.del(KEY);
    unkept = errands.length && !settings.set(KEY, errands) ? errands : null;
  };

  function owe(errand: Errand): void {
    if (owesStop(errand)) keep([...all().filter(({ id }) => id !== errand.id), errand]);
  }

  function tell(id: string, happening: Happening): void {
    const errands = all();
    if (!errands.some((one) => one.id === id)) return;
    keep(errands.map((one) => (one.id === id ? next(one, happening) : one)).filter(owesStop));
  }

  let isPaying = false;
  async function pay(): Promise<void> {
    if (isPaying) return;
    isPaying = true;
    const until = Date.now() + STOP_WITHIN_MS; // a server that hangs for one hangs for all
    try {
      for (const { id } of all()) if (Date.now() < until) await payFor(id);
    } finally {
      isPaying = false;
    }
  }

  async function payFor(id: string): Promise<void> {
    const find = () => all().find((one) => one.id === id);
    const before = find();
    if (before && !isSettled(before)) tell(id, await ask(before));
    const errand = find();
    if (errand?.fate.is !== "begun" || !(await isTaken(errand.fate.run))) return;
    tell(id, { it: "stop taken" });
    if (errand.fate.run.job) show(errand, errand.fate.run.job);
  }

  /** A refusal is an end too: there is nothing there to stop. */
  async function isTaken({ turn, job }: Run): Promise<boolean> {
    const json = { id: turn };
    try {
      await within(STOP_WITHIN_MS, (signal) =>
        turn
          ? storage.apiJSON("chat/stop", { method: "POST", json, noWake: true, signal })
          : later().follower.stopJob(job!, signal),
      );
      return true;
    } catch (error) {
      const { status = 500 } = error as ApiError;
      return status < 500 && !NO_ANSWER.has(status);
    }
  }

  /** The chat, where it still has the message, says how the job ended. */
  function show({ id, map }: Errand, job: string): void {
    const { store, follower } = later();
    const place = store.messages.findIndex((message) => message.role === "user" && message.id === id);
    const reply = store.messages[place + 1];
    if (place < 0 || !reply || !isReply(reply) || reply.job) return;
    reply.job = { id: job, status: "queued", n: 0, turns: 0, map };
    store.saveChat();
    void follower.resumeJob(reply);
  }

  return { owe, tell, pay };
}

/** An older page kept the reply. */
function errandIn(kept: unknown): Errand[] {
  if (!isRecord(kept)) return [];
  if (!isRecord(kept.lost)) return kept.fate ? [kept as unknown as Errand] : [];
  const errand = olderErrand(kept.lost as unknown as ReplyMessage, String(kept.map ?? ""));
  return errand ? [{ ...errand, stop: true }] : [];
}

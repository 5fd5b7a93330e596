import { within } from "../../../../base";
import type { ApiError } from "../../../../store";
import type { Later } from "../../context";
import { createStopping, type StopAnswer } from "../../jobs/stop";
import type { ConsoleHost } from "../../types";
import { keptList } from "../kept/list";
import { isReply } from "../replies";
import { type Errand, type Happening, isSettled, next, owesStop } from "./errand";

const KEY = "merroOwedStops";
const STOP_WITHIN_MS = 10_000;
/** These say nothing of what was to be stopped. */
const NO_ANSWER = new Set([401, 408, 426, 429]);

/**
 * What the owner wants stopped, until the server has taken the stop. Kept apart from the chat, which may be emptied by
 * then; and the page may be closed.
 */
export function createOwedStops(
  host: Pick<ConsoleHost, "storage" | "settings" | "connection" | "edition">,
  ask: (errand: Errand) => Promise<Happening>,
  later: Later<"store" | "follower" | "connection">,
) {
  const { all, keep, put } = keptList<Errand>(host.settings, KEY);
  const stopJob = createStopping(host, later);

  function owe(errand: Errand): void {
    if (owesStop(errand)) put(errand);
  }

  function tell(id: string, happening: Happening): void {
    const errands = all();
    if (!errands.some((one) => one.id === id)) return;
    keep(errands.map((one) => (one.id === id ? next(one, happening) : one)).filter(owesStop));
  }

  /** Its owner has just told the job something: it is to go on. True where its stop was still owed. */
  function carriesOn(job: string): boolean {
    const isItsStop = ({ to, fate }: Errand) =>
      (typeof to === "object" && to.job === job) || (fate.is === "begun" && fate.run.job === job);
    const stops = all().filter(isItsStop);
    for (const { id } of stops) tell(id, { it: "carried on" });
    return stops.length > 0;
  }

  let isPaying = false;
  async function pay(): Promise<void> {
    if (isPaying) return;
    isPaying = true;
    const until = Date.now() + STOP_WITHIN_MS; // a server that hangs for one hangs for all
    try {
      for (const { id } of all()) if (Date.now() < until) await payFor(id).catch(() => {}); // it is tried again
    } finally {
      isPaying = false;
    }
  }

  /** A stop is out once at a time, however often it is pressed. */
  const tries = new Map<string, Promise<StopAnswer>>();
  function payFor(id: string): Promise<StopAnswer> {
    const tried = tries.get(id) ?? tryOnce(id).finally(() => tries.delete(id));
    tries.set(id, tried);
    return tried;
  }

  /** Those whose next try may wake a sleeping server: one press wakes it once. */
  const pressed = new Set<string>();
  function press(id: string): Promise<StopAnswer> {
    pressed.add(id);
    return payFor(id);
  }

  async function tryOnce(id: string): Promise<StopAnswer> {
    const find = () => all().find((one) => one.id === id);
    const before = find();
    if (before && !isSettled(before)) tell(id, await ask(before));
    const errand = find();
    if (errand?.fate.is !== "begun") return {};
    const { turn, job } = errand.fate.run;
    let answer: StopAnswer = {};
    try {
      if (job) answer = await stopJob(job, pressed.delete(id));
      else await stopTurn(turn!);
    } catch (error) {
      const { status = 500 } = error as ApiError;
      if (status >= 500 || NO_ANSWER.has(status)) throw error;
      tell(id, { it: "stop taken" }); // a refusal is an end too: there is nothing there to stop
      throw error;
    }
    tell(id, { it: "stop taken" });
    if (job) show(errand, job, answer);
    return answer;
  }

  const stopTurn = (id: string) =>
    within(STOP_WITHIN_MS, (signal) =>
      host.storage.apiJSON("chat/stop", { method: "POST", json: { id }, noWake: true, signal }),
    );

  /** The chat, where it still has the message or its job, says how that ended. */
  function show({ id, map }: Errand, job: string, answer: StopAnswer): void {
    const { store, follower } = later();
    follower.stopTaken(job, answer);
    const place = store.messages.findIndex((message) => message.role === "user" && message.id === id);
    const reply = store.messages[place + 1];
    if (place < 0 || !reply || !isReply(reply) || reply.job) return;
    reply.job = { id: job, status: "queued", n: 0, turns: 0, map };
    store.saveChat();
    void follower.resumeJob(reply);
  }

  return { owe, tell, carriesOn, pay, press };
}

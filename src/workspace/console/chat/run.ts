import { isRecord, messageOf } from "../../../base";
import type { ApiError } from "../../../store";
import type { ApiJSON } from "../../../store/types";

/**
 * What the owner sends may start a run, which costs. A browser may send a request twice, and an answer may be lost: so
 * the message's id goes along, and the server knows the run by it.
 */
export const asMessage = (id: string) => ({ "Idempotency-Key": id });

/** The message never left this device. */
export class NotSent extends Error {}

/** Nobody knows whether the message arrived. */
export class Unheard extends Error {
  constructor() {
    super(
      "The connection broke before Merro answered, so it isn't known whether Merro got this. Asking again may start a second run.",
    );
  }
}

export const NOT_SENT =
  "This wasn't sent: Corvane can't reach its server right now. Check your connection, then send it again.";
export const NEVER_CAME = "This didn't reach Merro. Send it again.";

/** The desktop app knows that these never reached the agent's server, and says why. */
const STAYED = new Set(["waking", "asleep", "failed", "unreachable"]);

/** One request that may start a run. It fails with the server's own refusal, or as `NotSent` or `Unheard`. */
export async function startRun<T>(request: () => Promise<T>): Promise<T> {
  const wasOffline = globalThis.navigator?.onLine === false;
  try {
    return await request();
  } catch (error) {
    const { name, offline, merroCode = "" } = error as ApiError;
    if (name === "AbortError" || isRefusal(error as ApiError)) throw error;
    if (offline && STAYED.has(merroCode)) throw new NotSent(messageOf(error));
    throw offline && wasOffline ? new NotSent(NOT_SENT) : new Unheard();
  }
}

/** The server's own word. A gateway that answers in its place has only a status, and the run may have begun behind it. */
const isRefusal = ({ status = 0, message }: ApiError): boolean =>
  status > 0 && ((status < 500 && status !== 408) || message !== `HTTP ${status}`);

export const stopTurn = (apiJSON: ApiJSON, id: string): Promise<unknown> =>
  apiJSON("chat/stop", { method: "POST", json: { id }, noWake: true });

/** What a message began: a chat turn, or jobs that it started or carried on. Neither: it never came. */
export interface Run {
  turn?: string;
  jobs: readonly string[];
}

/** Null where the server doesn't know messages by their ids. Throws where it can't be asked just now. */
export async function runOf(apiJSON: ApiJSON, id: string, signal?: AbortSignal): Promise<Run | null> {
  try {
    const answer: unknown = await apiJSON(`chat/turn?key=${encodeURIComponent(id)}`, { signal, noWake: true });
    if (!isRecord(answer) || answer.key !== id) return null;
    const jobs = Array.isArray(answer.jobs) ? answer.jobs.map(String) : [];
    return { turn: answer.id ? String(answer.id) : undefined, jobs };
  } catch (error) {
    const { status = 500 } = error as ApiError;
    if (status < 500) return null;
    throw error;
  }
}

import { isRecord, recordOf } from "../../../base";
import type { ApiError } from "../../../store";
import type { ConsoleHost } from "../types";
import type { Look } from "./parts";

const GIVE_UP_MS = 10_000;

const NOTHING = { reached: false, ok: false, absent: false, mock: false, busy: false, held: false } as const;

/** What isn't said is false. */
export const lookOf = (found: Partial<Look>): Look => ({
  ...{ ...NOTHING, signedOut: false, old: false, code: "", at: Date.now() },
  ...found,
});

/** Asks whether the agent answers, without waking it. "old": this copy is too old for its server. */
export async function askHealth({ storage, edition }: Pick<ConsoleHost, "storage" | "edition">): Promise<Look | "old"> {
  try {
    const answer = await storage.api("health", { noWake: true, signal: AbortSignal.timeout(GIVE_UP_MS) });
    if (answer.status === 204) return lookOf({ reached: true, absent: true }); // there is nobody whose health it could tell
    const health: unknown = await answer.json();
    if (!isRecord(health) || health.error) return lookOf({ reached: true });
    const held = !!recordOf(health.model_service).refusing;
    return lookOf({ reached: true, ok: true, held, busy: !!health.busy && !held, mock: health.mode === "mock" });
  } catch (error) {
    const { status, signedOut = false, update, merroCode: code = "" } = error as ApiError;
    if (update) return "old";
    if (status === 404) return lookOf({ reached: true, absent: true });
    // In the desktop app it is the app itself that says so, and nobody else was asked.
    return lookOf({ reached: !!status && !(signedOut && edition.MERRO_DESK), signedOut, code });
  }
}

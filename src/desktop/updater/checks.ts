/** Counts the updater's checks, so that the page hears when they have failed for days. */

/** As it is kept from run to run. */
export interface CheckRecord {
  /** When a check last worked, in milliseconds since 1970. */
  lastOk: number;
  /** How many in a row have failed since. */
  missed: number;
}

/** "refused": the feed came, and its signature doesn't verify. */
export type CheckOutcome = "good" | "failed" | "refused";

/** What the page can be told. */
export type UpdateState = "ready" | "available" | "unchecked" | "current";

const DAY_MS = 86_400_000;
/** Fewer failures may be a train ride. */
const NOTE_AFTER_MISSES = 4;
const NOTE_AFTER_MS = 3 * DAY_MS;

export interface CheckMoment {
  now: number;
  /** What the page was last told. */
  told: UpdateState | null;
  isReady?: boolean;
  noteAfterMs?: number;
}

/**
 * The record after a check, and what the page is to be told. A refused feed offers nothing, and counts as missed: taken
 * as a check that worked, it would never let a copy learn that its updates have stopped.
 */
export function afterCheck(
  { lastOk, missed }: CheckRecord,
  outcome: CheckOutcome,
  { now, told, isReady = false, noteAfterMs = NOTE_AFTER_MS }: CheckMoment,
): { record: CheckRecord; tell: "current" | "unchecked" | null } {
  if (outcome === "good") return { record: { lastOk: now, missed: 0 }, tell: told === "unchecked" ? "current" : null };
  const record = { lastOk, missed: missed + 1 };
  const isLong = now - lastOk >= noteAfterMs || lastOk > now; // or the clock was set back
  const isToTell = record.missed >= NOTE_AFTER_MISSES && isLong && !isReady && told !== "available";
  return { record, tell: isToTell ? "unchecked" : null };
}

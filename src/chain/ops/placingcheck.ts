/** Whether a deed's own words put it on the line it is filed on. */
import type { ChainDoc, EventRecord, Placed } from "../types";

export function placedProblem(
  doc: ChainDoc,
  event: EventRecord,
  draw?: unknown,
  how?: string,
  file?: string | null,
): string {
  throw new Error("not built yet");
}

export function awayFromLot(
  doc: ChainDoc,
  event: EventRecord,
  draw: unknown,
  others: readonly EventRecord[],
  placed: Placed | null | undefined,
  file?: string | null,
  how?: string,
): string {
  throw new Error("not built yet");
}

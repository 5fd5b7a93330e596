/** Two copies of one deed become one: what was found in the copy goes into the deed that is kept. */
import type { EventRecord, Fields, SettledOtherwise } from "../types";

export function carryFindings(kept: EventRecord, copy: EventRecord): SettledOtherwise[] {
  throw new Error("not built yet");
}

export function findingsLike(x: Fields, y: Fields): boolean {
  throw new Error("not built yet");
}

/** What is doubtful or wrong in a chain's records, beyond its lines and dates. */
import type { ChainGraph, EventRecord } from "../types";

export function checkEvent(event: EventRecord, ref: string, report: Report): void {
  throw new Error("not built yet");
}

export function checkRecords(graph: ChainGraph, report: Report): void {
  throw new Error("not built yet");
}

export function checkLotNames(graph: ChainGraph, report: Report): void {
  throw new Error("not built yet");
}

/** Takes down an issue: where it is, and its sentence. */
export interface Report {
  error(ref: string | null, message: string): void;
  warning(ref: string | null, message: string): void;
}

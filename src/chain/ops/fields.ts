/** An instrument's fields as operations take them, and the job's target lot. */
import type {
  ChainDoc,
  Change,
  ChangeFields,
  DocumentEntry,
  EventRecord,
  Fields,
  Interest,
  LineRecord,
  OldStyle,
  ShareEntry,
} from "../types";

export const EVENT_FIELDS: readonly string[] = [];

export const INSTRUMENT_FIELDS: readonly string[] = [];

export function eventFrom(fields: ChangeFields, before?: EventRecord | null): EventRecord {
  throw new Error("not built yet");
}

export function annotationSig(value: unknown): string {
  throw new Error("not built yet");
}

export function sharesField(value: unknown): ShareEntry[] {
  throw new Error("not built yet");
}

export function interestField(value: unknown): Interest {
  throw new Error("not built yet");
}

export function oldStyleOf(fields: ChangeFields): { texts: OldStyle; ns: Fields } | null {
  throw new Error("not built yet");
}

export function nextEventId(doc: ChainDoc, lineId: string): string {
  throw new Error("not built yet");
}

export function filedNow(event: EventRecord): string {
  throw new Error("not built yet");
}

export function placeLine(doc: ChainDoc, line: LineRecord, fields: ChangeFields): void {
  throw new Error("not built yet");
}

export function writeListing(doc: ChainDoc, listing: Fields, by?: unknown): Change {
  throw new Error("not built yet");
}

export function annotationAsSeen(
  event: EventRecord,
  document: DocumentEntry,
  annotationId: string,
  seen: unknown,
  what: "change" | "delete",
): void {
  throw new Error("not built yet");
}

export function targetText(value: unknown): string {
  throw new Error("not built yet");
}

export function targetLotCount(text: unknown): number {
  throw new Error("not built yet");
}

export function targetLinesHere(doc: ChainDoc, text: unknown): string[] {
  throw new Error("not built yet");
}

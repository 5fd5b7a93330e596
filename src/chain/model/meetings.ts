/** Where one lot's first deed comes from another lot's land. */
import type { ChainDoc, EventNode, EventRecord, LineNode, Meeting, Park, SetAside } from "../types";

export function deedsSeen(doc: ChainDoc, lineIds: readonly string[]): string {
  throw new Error("not built yet");
}

export function linesRelated(doc: ChainDoc, a: string, b: string): boolean {
  throw new Error("not built yet");
}

export function parkedNow(doc: ChainDoc, lot: string, held: string): Park | null {
  throw new Error("not built yet");
}

export function parkedMeetings(doc: ChainDoc): Park[] {
  throw new Error("not built yet");
}

export function parkedOnLot(doc: ChainDoc, line: LineNode, held: EventNode): boolean {
  throw new Error("not built yet");
}

export function asideNow(doc: ChainDoc, lot: string, held: string): SetAside | null {
  throw new Error("not built yet");
}

export function asideMeetings(doc: ChainDoc): SetAside[] {
  throw new Error("not built yet");
}

export function dropParked(doc: ChainDoc, lot: string, held: EventRecord): boolean {
  throw new Error("not built yet");
}

export function dropSettledParks(doc: ChainDoc, pairs: readonly { lot: string; ids: Set<string> }[]): void {
  throw new Error("not built yet");
}

export function lotPairs(doc: ChainDoc, lots: readonly string[]): { lot: string; ids: Set<string> }[] {
  throw new Error("not built yet");
}

export function meetings(doc: ChainDoc): Meeting[] {
  throw new Error("not built yet");
}

export function readyMeetings(doc: ChainDoc): Meeting[] {
  throw new Error("not built yet");
}

export function readySince(doc: ChainDoc, meeting: Meeting): number | null {
  throw new Error("not built yet");
}

export function staleMeeting(doc: ChainDoc, limitMs?: number, now?: number): Meeting | null {
  throw new Error("not built yet");
}

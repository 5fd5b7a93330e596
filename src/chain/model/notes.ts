/** Notes on a deed: whose line is which, meetings ruled out or parked, and recitals of title. */
import type { ChainDoc, EventNode, EventRecord, LineNode, RecitalFound } from "../types";

export const NOTE_MARKERS: readonly { marker: string; re: RegExp; progress: boolean }[] = [];

export const READ_NOTE: RegExp = /(?!)/;

export function RECITAL_NOTE(text: unknown): boolean {
  throw new Error("not built yet");
}

export function NOTE_ABOUT_TOOLS(text: unknown): boolean {
  throw new Error("not built yet");
}

export function toolNote(line: unknown): boolean {
  throw new Error("not built yet");
}

export function recitalLines(notes: unknown): string[] {
  throw new Error("not built yet");
}

export function canonical(value: unknown): unknown {
  throw new Error("not built yet");
}

export function ruledOutKey(event: EventRecord): string {
  throw new Error("not built yet");
}

export function pageTag(event: EventRecord): string {
  throw new Error("not built yet");
}

export function pageMates(doc: ChainDoc, event: EventRecord): EventRecord[] {
  throw new Error("not built yet");
}

export function ruledOutKeyIn(doc: ChainDoc, event: EventRecord): string {
  throw new Error("not built yet");
}

export function noteKeyFor(line: string, prefix: string, event: EventRecord): string | null {
  throw new Error("not built yet");
}

export function isRuledOut(deed: EventRecord, held: EventRecord): boolean {
  throw new Error("not built yet");
}

export function ruledOutLine(deed: EventRecord, held: EventRecord): string | null {
  throw new Error("not built yet");
}

export function parkedPrefix(held: EventRecord, doc?: ChainDoc | null): string {
  throw new Error("not built yet");
}

export function parkedLine(deed: EventRecord, held: EventRecord): string | null {
  throw new Error("not built yet");
}

export function ruledOnLot(lot: LineNode, held: EventNode): boolean {
  throw new Error("not built yet");
}

export function ownRecitalsOf(doc: ChainDoc, lot: string, held: string, file?: string | null): RecitalFound[] {
  throw new Error("not built yet");
}

export function whyNamesDeedWords(
  why: unknown,
  doc: ChainDoc,
  lot: string,
  held: string,
  file?: string | null,
  options?: { notBy?: string },
): string | null {
  throw new Error("not built yet");
}

export function envTextDirs(): string[] {
  throw new Error("not built yet");
}

/** How every change ends: checked as a whole, numbered and logged. */
import type { ChainDoc, Change, Fields } from "../types";

export const SETTLE_WRITE: Readonly<{ settle: true }> = Object.freeze({ settle: true });

export const FILING_WAIT_MS: number = 0;

export const LOCK_STALE_MS: number = 0;

export const LOCK_WAIT_MS: number = 0;

export function clone<T>(value: T): T {
  throw new Error("not built yet");
}

export function raiseMinor(doc: ChainDoc, minor: number): void {
  throw new Error("not built yet");
}

export function finish(doc: ChainDoc, op: string, summary: string, by?: unknown, extra?: Fields): Change {
  throw new Error("not built yet");
}

export function afterChange(before: ChainDoc, change: Change, by?: unknown): Change {
  throw new Error("not built yet");
}

export function noteKey(line: unknown): string {
  throw new Error("not built yet");
}

export function noteWords(line: unknown): string {
  throw new Error("not built yet");
}

export function notesProgress(was: unknown, now: unknown): boolean {
  throw new Error("not built yet");
}

export function stampNoteAuthors(before: ChainDoc, after: ChainDoc, by?: unknown): ChainDoc {
  throw new Error("not built yet");
}

export function settlingNote(text: unknown): boolean {
  throw new Error("not built yet");
}

export function withLock<T>(chainFile: string, work: () => T, waitMs?: number): T {
  throw new Error("not built yet");
}

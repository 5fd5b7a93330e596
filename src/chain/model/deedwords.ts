/** What a deed's own words hold: its description, its drawings, what it excepts and its slips. */
import type { Drawing, ExceptionEntry, Fields, Slip } from "../types";

/**
 * The readonly type keeps typed code from adding to or sorting this shared list in place; nothing
 * freezes it at run time.
 */
export const DRAWING_SHOWS: readonly string[] = [];

export const DRAWING_GRADES: readonly string[] = [];

export const EXCEPTION_KINDS: readonly string[] = [];

export const EXCEPTION_STATUSES: readonly string[] = [];

export const SLIP_KINDS: readonly string[] = [];

export const SLIP_STATUSES: readonly string[] = [];

export const EXCEPTION_KEYS: readonly string[] = [];

export const SLIP_KEYS: readonly string[] = [];

export const SETTLED_KEYS: readonly string[] = [];

export const SETTLED_STATUSES: readonly string[] = [];

/**
 * The result can be null as well as text, so a caller has to rule out null before using it as a
 * string.
 */
export function descriptionWords(text: unknown): string | null {
  throw new Error("not built yet");
}

/**
 * An unknown argument lets a caller pass a value straight from a file without a cast; it has to be
 * narrowed before its fields can be read.
 */
export function drawingProblem(drawing: unknown): string {
  throw new Error("not built yet");
}

export function drawingsField(value: unknown): Drawing[] {
  throw new Error("not built yet");
}

export function listField(value: unknown, flag: string, example: string): Fields[] {
  throw new Error("not built yet");
}

export function exceptionProblem(entry: unknown): string {
  throw new Error("not built yet");
}

/**
 * The held list may be left out or null. Its readonly type bars adding to it or reordering it, but
 * the entries inside can still be changed through it.
 */
export function exceptionsField(
  value: unknown,
  held?: readonly ExceptionEntry[] | null,
  options?: { settling?: boolean },
): ExceptionEntry[] {
  throw new Error("not built yet");
}

export function slipProblem(entry: unknown): string {
  throw new Error("not built yet");
}

export function slipsField(value: unknown, held?: readonly Slip[] | null, options?: { settling?: boolean }): Slip[] {
  throw new Error("not built yet");
}

export function sameFinding(a: Fields, b: Fields): boolean {
  throw new Error("not built yet");
}

export function unknownKeys(entry: Fields, known: readonly string[]): string[] {
  throw new Error("not built yet");
}

export function keepUnknown(entry: Fields, out: Fields, known: readonly string[]): Fields {
  throw new Error("not built yet");
}

export function sameClauseElsewhere(rows: readonly Fields[], row: Fields): Fields[] {
  throw new Error("not built yet");
}

/**
 * Both lists come back in one object, so callers pick them by name and can't confuse their order.
 */
export function sameClauseByLot(rows: readonly Fields[], row: Fields): { same: Fields[]; other: Fields[] } {
  throw new Error("not built yet");
}

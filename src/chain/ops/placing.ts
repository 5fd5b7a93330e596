/** How a deed was placed on its lot's line, and whether its date fits its book. */
import type { ChainDoc, EventRecord, Fields, Placed } from "../types";

export const PLACED_BASES: readonly string[] = [];

export const PLACED_EXAMPLE: string = "";

export const WHOLE_WORDS: RegExp = /(?!)/;

export const PART_WORDS: RegExp = /(?!)/;

export function placedField(value: unknown): Placed {
  throw new Error("not built yet");
}

export function placedBasis(text: unknown): string | null {
  throw new Error("not built yet");
}

export function recitedWhole(words: unknown, event: Fields, apart?: RegExp): boolean {
  throw new Error("not built yet");
}

export function bookDateProblem(doc: ChainDoc, event: EventRecord): string {
  throw new Error("not built yet");
}

/** Parties as deeds name them: which texts name one owner, and how alike two are. */
import type { EventRecord, Likeness } from "../types";

export function plainName(text: unknown): string {
  throw new Error("not built yet");
}

export function partyForm(name: unknown): string {
  throw new Error("not built yet");
}

export function partyPeople(text: unknown): string[][] {
  throw new Error("not built yet");
}

export function sameName(a: unknown, b: unknown): boolean {
  throw new Error("not built yet");
}

export function personWords(name: unknown): string[] {
  throw new Error("not built yet");
}

export function initialOf(a: string, b: string): boolean {
  throw new Error("not built yet");
}

export function closePerson(p: string[], q: string[]): boolean {
  throw new Error("not built yet");
}

export function nameLikeness(a: unknown, b: unknown): Likeness {
  throw new Error("not built yet");
}

export function partyLikeness(a: unknown, b: unknown): Likeness {
  throw new Error("not built yet");
}

export function sameInstrument(a: EventRecord, b: EventRecord): boolean {
  throw new Error("not built yet");
}

export function decedents(name: unknown): string[] {
  throw new Error("not built yet");
}

export function familyNames(name: unknown): string[] {
  throw new Error("not built yet");
}

export function hasSurname(text: unknown, surname: string): boolean {
  throw new Error("not built yet");
}

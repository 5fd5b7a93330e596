import { isRecord } from "../../base";
import type { Fields } from "../types";

/** The small readings of text and fields that the whole chain shares. Files hold anything, so these take anything. */

/** A list field's entries; none where the field is absent or no list. */
export function list<T>(value: readonly T[] | null | undefined): readonly T[];
export function list(value: unknown): readonly unknown[];
export function list(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/**
 * Null and absent as the empty text. Records read as JavaScript would write them, without asking them: a file may hold
 * one with a field called "toString".
 */
export function textOf(value: unknown): string {
  if (typeof value === "string") return value;
  if (value === null || value === undefined) return "";
  if (Array.isArray(value)) return value.map(textOf).join(",");
  return typeof value === "object" ? "[object Object]" : String(value);
}

export const inSmallLetters = (value: unknown): string => textOf(value).toLowerCase();

export const isPresent = (value: unknown) => value !== undefined && value !== null;

/** Whether an operation was given a value: false and 0 are values, empty text is none. */
export const isGiven = (value: unknown) => isPresent(value) && value !== "";

export const isOneOf = (words: readonly string[], value: unknown) => (words as readonly unknown[]).includes(value);

/** A value as text with every run of white space one space, trimmed. */
export function listingText(value: unknown): string {
  return textOf(value).replace(/\s+/g, " ").trim();
}

/** A whole number, given as a number or in digits; else null. */
export function intOf(value: unknown): number | null {
  const text = textOf(value).trim();
  return /^-?\d+$/.test(text) ? Number(text) : null;
}

/** A reason's words in lower case; one letter alone is no word. */
export const reasonWords = (text: unknown): string[] => inSmallLetters(text).match(/[a-z0-9]{2,}/g) ?? [];

/** How many words a text holds; a lone mark is no word. */
export function wordCount(text: unknown): number {
  return textOf(text)
    .split(/\s+/)
    .filter((word) => /[A-Za-z0-9]/.test(word)).length;
}

/** Lower case, with everything but ASCII letters and digits made single spaces. */
export const normWords = (text: unknown): string =>
  inSmallLetters(text)
    .replace(/[^a-z0-9]+/g, " ")
    .trim();

/** For clauses that must agree word for word: only case and spacing are put aside. */
export function sameClauseWords(text: unknown): string {
  return listingText(text).toLowerCase();
}

/** A list's records, whatever else a file may hold there. */
export function records(value: unknown): Fields[] {
  return list(value).filter(isRecord);
}

/** Lower-case ASCII words with single spaces: what two spellings of one name share. */
export function plainName(value: unknown): string {
  const text = textOf(value);
  return (NOT_ASCII.test(text) ? withoutAccents(text) : text)
    .toLowerCase()
    .replace(M_FOR_MC, "mc")
    .replace(/\b([od])['’‘](?=[a-z]{3})/g, "$1")
    .replaceAll("&", " and ")
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}

const NOT_ASCII = /[^\0-\x7f]/;
/** "M'Clintock", "Mc Clintock" */
const M_FOR_MC = /\bm(?:['’‘]|c )(?=[a-z]{3})/g;

/** "José" is "Jose" in most indexes. */
const withoutAccents = (text: string) => text.normalize("NFD").replace(/[\u0300-\u036f]/g, "");

/** Lists of records that operations take and events keep, with whatever fields a newer version gave them. */
import { isRecord } from "../../../base";
import type { Fields } from "../../types";
import { isPresent, list, listingText } from "../text";

/** What an operation was given for a list: the list, one record, or the JSON text of either. */
export function listField(value: unknown, flag: string, shape: string, example = shape): unknown[] {
  const given = typeof value === "string" ? parsed(value, `--${flag} must be JSON: ${example}.`) : value;
  if (isRecord(given)) return [given];
  if (Array.isArray(given)) return given;
  throw new Error(`${flag.charAt(0).toUpperCase()}${flag.slice(1)} are a list: ${shape}.`);
}

function parsed(text: string, refusal: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(refusal);
  }
}

/** The first of the keys that holds something other than text. */
export function keyWithoutText(entry: Fields, keys: readonly string[]): string | undefined {
  return keys.find((key) => isPresent(entry[key]) && typeof entry[key] !== "string");
}

function sameJson(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

/** Whether an entry was given back exactly as the event holds it. */
export function keptAsIs(entry: unknown, held: unknown): boolean {
  return list(held).some((other) => sameJson(entry, other));
}

export function unknownKeys(entry: Fields, known: readonly string[]): string[] {
  return Object.keys(entry).filter((key) => !known.includes(key));
}

/** `out` with the entry's fields that this version doesn't know. One that can't be written to a file is left out. */
export function keepUnknown<T extends Fields>(entry: Fields, out: T, known: readonly string[]): T {
  // Not set one by one: a field called "__proto__" is data too.
  const kept = unknownKeys(entry, known).flatMap((key) => {
    const text = jsonOf(entry[key]);
    return text === undefined ? [] : [[key, JSON.parse(text)] as const];
  });
  return { ...out, ...Object.fromEntries(kept) };
}

function jsonOf(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined; // it holds itself, or a number too big for JSON
  }
}

/** The entry's texts, tidied, in the order of the keys. */
export function tidyTexts(entry: Fields, keys: readonly string[]): Fields {
  const texts = keys.map((key) => [key, listingText(entry[key])] as const);
  return Object.fromEntries(texts.filter(([, text]) => text));
}

import { MAX_MARKS } from "../limits";
import type { Known, Mark, Tab } from "../types";
import type { IsHidden } from "./addresses";
import { carriedAs, lettersOf, marker } from "./mark";
import { isCode } from "./marking";

/** Shorter ones are words like any other. */
const LEAST_COOKIE = 6;
const MOST_TOKENS = 2000;
/** Of one address. */
const MOST_VALUES = 50;
/** More of a value never leaves the device. */
const MOST_READ = 4000;

export const newKnown = (key: string): Known => ({ key, marks: new Map(), carried: new Set(), tokens: new Set() });

function keep<T>(set: Set<T>, value: T, most: number): void {
  set.delete(value);
  set.add(value);
  if (set.size > most) set.delete(set.values().next().value!);
}

/** An old value stays known: an address may still hold it. */
export function keepCookie({ tokens }: Known, value: string): void {
  if (value.length >= LEAST_COOKIE) keep(tokens, value, MOST_TOKENS);
}

/** Takes what a page's address carries while somebody signs in: the links of all further pages may have it too. */
export function keepTokens({ tokens }: Known, address: string): void {
  if (!URL.canParse(address)) return;
  const { searchParams, hash } = new URL(address);
  const values = [...searchParams.values(), ...new URLSearchParams(hash.replace(/^#[^?]*\?|^#/, "")).values()];
  for (const value of values.slice(0, MOST_VALUES)) if (isCode(value)) keep(tokens, value, MOST_TOKENS);
}

/** Takes a secret field's value, by the field. */
export function keepMark({ marks }: Known, field: string, mark: Mark): void {
  marks.set(field, mark);
  if (marks.size > MAX_MARKS) marks.delete(marks.keys().next().value!);
}

/** Takes the mark of a hidden field's name and value. */
export const keepCarried = ({ carried }: Known, mark: string): void => keep(carried, mark, MAX_MARKS);

/** Knows a value that is secret: typed before, one of the sites' cookies, or a hidden field's under its name. */
export function hiddenOf(tab: Pick<Tab, "known" | "steps">): IsHidden {
  const { known, steps } = tab;
  const { carried, tokens } = known;
  const { mark } = marker(known.key);
  const isTyped = typedOf(tab);
  // Many a site keeps the last search in a cookie.
  const sought = new Set(steps.map(({ value }) => value));
  return (value, name) => {
    if (typeof value !== "string" || value === "") return false;
    if (tokens.has(value) && !sought.has(value)) return true;
    return (name !== undefined && carried.has(mark(carriedAs(name, value)))) || isTyped(value);
  };
}

/** Knows a text that holds what was typed into a secret field, in any of the tabs and however it is written. */
export function typedOf({ known, steps }: Pick<Tab, "known" | "steps">): (text: string) => boolean {
  const { mark: markOf, finds } = marker(known.key);
  const marks = [...known.marks.values()];
  const sought = new Set(
    marks.some(({ as }) => as === "name") ? steps.flatMap(({ value }) => wordsIn(value ?? "")) : [],
  );
  const soughtMarks = new Set([...sought].map(markOf));
  const words = new Set(
    marks.filter(({ as, mark }) => as === "word" || (as === "name" && !soughtMarks.has(mark))).map(({ mark }) => mark),
  );
  const pieces = new Map<number, Set<string>>();
  for (const { mark, letters, as } of marks)
    if (as === "piece") pieces.set(letters, (pieces.get(letters) ?? new Set()).add(mark));

  function holds(text: string): boolean {
    const all = lettersOf(text);
    if ([...pieces].some(([letters, some]) => finds(all, letters, some))) return true;
    return words.size > 0 && wordsIn(text).some((word) => words.has(markOf(word)));
  }
  return (text) => marks.length > 0 && writtenOut(text.slice(0, MOST_READ)).some(holds);
}

/** Each word of a text, and all of them as one. */
const wordsIn = (text: string): string[] => [lettersOf(text), ...text.toLowerCase().split(/[^\p{L}\p{N}]+/u)];

/** A text, and what it says once its codes are read. */
function writtenOut(text: string): string[] {
  const texts = [text];
  for (let at = text; at.includes("%") && texts.length < 4; ) {
    const read = at.replace(/(?:%[\da-f]{2})+/gi, (codes) => Buffer.from(codes.replaceAll("%", ""), "hex").toString());
    if (read === at) break;
    texts.push(read);
    at = read;
  }
  const codes = texts.at(-1)!.match(/[\w+/-]{8,}/g) ?? [];
  const read = codes.map((code) => Buffer.from(code, "base64").toString());
  return [...texts, ...read.filter((words) => /^[\x20-\x7e]+$/.test(words))];
}

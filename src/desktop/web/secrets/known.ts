import { MAX_MARKS } from "../limits";
import type { Known, Tab } from "../types";
import type { IsHidden } from "./addresses";
import { carriedAs, lettersOf, marker } from "./mark";

/** So much of a secret is told apart anywhere in a text; a shorter one only where it stands by itself. */
const LEAST_PIECE = 6;
/** Shorter ones are words like any other. */
const LEAST_COOKIE = 6;
const MOST_COOKIES = 2000;
/** More of a value never leaves the device. */
const MOST_READ = 4000;

export const newKnown = (key: string): Known => ({ key, marks: new Map(), carried: new Set(), cookies: new Set() });

function keep<T>(set: Set<T>, value: T, most: number): void {
  set.delete(value);
  set.add(value);
  if (set.size > most) set.delete(set.values().next().value!);
}

/** An old value stays known: an address may still hold it. */
export function keepCookie({ cookies }: Known, value: string): void {
  if (value.length >= LEAST_COOKIE) keep(cookies, value, MOST_COOKIES);
}

/** Takes a secret field's value, by the field. */
export function keepMark({ marks }: Known, field: string, mark: string, letters: number): void {
  marks.set(field, { mark, letters });
  if (marks.size > MAX_MARKS) marks.delete(marks.keys().next().value!);
}

/** Takes the mark of a hidden field's name and value. */
export const keepCarried = ({ carried }: Known, mark: string): void => keep(carried, mark, MAX_MARKS);

/** Knows a value that is secret: typed before, one of the sites' cookies, or a hidden field's under its name. */
export function hiddenOf({ known, steps }: Pick<Tab, "known" | "steps">): IsHidden {
  const { carried, cookies } = known;
  const { mark } = marker(known.key);
  const isTyped = typedOf(known);
  // Many a site keeps the last search in a cookie.
  const sought = new Set(steps.map(({ value }) => value));
  return (value, name) => {
    if (typeof value !== "string" || value === "") return false;
    if (cookies.has(value) && !sought.has(value)) return true;
    return (name !== undefined && carried.has(mark(carriedAs(name, value)))) || isTyped(value);
  };
}

/** Knows a text that holds what was typed into a secret field, in any of the tabs and however it is written. */
export function typedOf({ key, marks }: Known): (text: string) => boolean {
  const { mark: markOf, finds } = marker(key);
  const byLetters = new Map<number, Set<string>>();
  for (const { mark, letters } of marks.values())
    byLetters.set(letters, (byLetters.get(letters) ?? new Set()).add(mark));

  function holds(text: string): boolean {
    const all = lettersOf(text);
    let words: string[] | null = null;
    for (const [letters, some] of byLetters) {
      if (letters > all.length) continue;
      if (letters < LEAST_PIECE) {
        words ??= [all, ...text.toLowerCase().split(/[^\p{L}\p{N}]+/u)];
        if (words.some((word) => word.length === letters && some.has(markOf(word)))) return true;
        continue;
      }
      if (finds(all, letters, some)) return true;
    }
    return false;
  }

  return (text) => byLetters.size > 0 && writtenOut(text.slice(0, MOST_READ)).some(holds);
}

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

import { MAX_MARKS } from "../limits";
import type { Known, Mark, Tab } from "../types";
import type { IsHidden } from "./addresses";
import { numbersCalled } from "./called";
import { turned } from "./dates";
import { lettersOf, marker } from "./mark";
import { isPlain, isPlainPiece, piecesOf } from "./plain";

/** Shorter ones are words like any other. */
const LEAST_COOKIE = 6;
const MOST_COOKIES = 2000;
const MOST_SOUGHT = 2000;
/** More of a value never leaves the device. */
const MOST_READ = 4000;

export const newKnown = (key: string): Known => ({
  key,
  marks: new Map(),
  sought: new Set(),
  shown: new Set(),
  cookies: new Set(),
});

function keep<T>(set: Set<T>, value: T, most: number): void {
  set.delete(value);
  set.add(value);
  if (set.size > most) set.delete(set.values().next().value!);
}

/** An old value stays known: an address may still hold it. Words aren't taken: a site may keep the chosen county in one. */
export function keepCookie({ cookies }: Known, value: string): void {
  if (value.length >= LEAST_COOKIE && !(isPlain(value) && !/\p{N}/u.test(value))) keep(cookies, value, MOST_COOKIES);
}

/** Takes what was typed in private, by the field. */
export function keepMarks({ marks }: Known, field: string, own: Mark[]): void {
  marks.delete(field);
  if (own.length) marks.set(field, own);
  if (marks.size > MAX_MARKS) marks.delete(marks.keys().next().value!);
}

/** Takes what was searched for, whole and in pieces. */
export function keepSought({ sought }: Known, ...values: string[]): void {
  for (const value of values)
    for (const piece of [lettersOf(value), ...piecesOf(value.toLowerCase()), ...turned(value)])
      if (piece) keep(sought, piece, MOST_SOUGHT);
}

export function keepShown({ shown }: Known, ...values: string[]): void {
  for (const value of values)
    for (const piece of [lettersOf(value), ...piecesOf(value.toLowerCase())])
      if (piece) keep(shown, piece, MOST_SOUGHT);
}

type HasKnown = Pick<Tab, "known">;

/** Knows a value that was typed in private, or that a site's cookie has. */
export function hiddenOf({ known }: HasKnown): (value: unknown) => boolean {
  const isTyped = typedOf({ known });
  const { cookies, sought } = known;
  const isCookie = (value: string) => cookies.has(value) && !sought.has(lettersOf(value));
  return (value) => {
    if (typeof value !== "string" || value === "") return false;
    return [value, ...value.split(/[^\w.~+/%-]+/)].some(isCookie) || isTyped(value);
  };
}

/**
 * Knows a value that nothing explains: it is no plain word or small number, or may be a person's own, and made of nothing
 * that was searched for. What it is called may say that it is a record's, or when one was made. A name may be somewhat longer.
 */
export function unexplainedOf({ known }: HasKnown): IsHidden {
  const isHidden = hiddenOf({ known });
  const isKnown = (piece: string) => isSought(known, piece.toLowerCase());
  return (value, isName, called = "", page = "") => {
    if (typeof value !== "string" || value === "") return false;
    const text = writtenOut(value.slice(0, MOST_READ)).plain;
    const { mayBeOwn, isOfRecord } = numbersCalled(called, page);
    const isPlainHere = isPlainPiece(text, isName);
    const isOwn = mayBeOwn(text);
    const isOpen = (piece: string) => !isOwn && (isPlainHere(piece) || isOfRecord(piece));
    return !piecesOf(text).every((piece) => isOpen(piece) || isKnown(piece)) || isHidden(value);
  };
}

/** Knows a number or a code that was searched for, or that stood in a list of what was found. */
export const soughtOf =
  ({ known }: HasKnown) =>
  (value: string): boolean =>
    piecesOf(value.toLowerCase()).every((piece) => isSought(known, piece));

/** So few letters may stand in any code. */
const LEAST_PART = 3;

/** A longer piece is no numbers run together. */
const MOST_TOGETHER = 100;

/** Also run together, and with zeros before it: book 1187, page 244 may be 0118700244. */
function isSought({ sought, shown }: Known, piece: string): boolean {
  // By how many letters are left: a page may send what can be cut in more ways than anybody can try.
  const tried = new Set<number>();
  const isMade = (rest: string): boolean => {
    const whole = rest.replace(/^0+/, "");
    if ([rest, whole].some((one) => sought.has(one) || shown.has(one))) return true;
    if (whole.length > MOST_TOGETHER || tried.has(whole.length)) return false;
    tried.add(whole.length);
    for (let at = LEAST_PART; at <= whole.length - LEAST_PART; at++)
      if (sought.has(whole.slice(0, at)) && isMade(whole.slice(at))) return true;
    return false;
  };
  return isMade(piece);
}

/** Knows a text that holds what was typed in private, in any of the tabs and however it is written. */
export function typedOf({ known }: HasKnown): (text: string) => boolean {
  const { mark: markOf, finds } = marker(known.key);
  const all = [...known.marks.values()].flat();
  const sought = new Set(all.some(({ yields }) => yields) ? [...known.sought].map(markOf) : []);
  const marks = all.filter(({ yields, mark }) => !yields || !sought.has(mark));
  const words = new Set(marks.filter(({ as }) => as === "word").map(({ mark }) => mark));
  const pieces = new Map<number, Set<string>>();
  for (const { mark, letters, as } of marks)
    if (as === "piece") pieces.set(letters, (pieces.get(letters) ?? new Set()).add(mark));

  function holds(text: string): boolean {
    const letters = lettersOf(text);
    if ([...pieces].some(([length, some]) => finds(letters, length, some))) return true;
    return words.size > 0 && wordsIn(text).some((word) => words.has(markOf(word)));
  }
  return (text) => marks.length > 0 && writtenOut(text.slice(0, MOST_READ)).all.some(holds);
}

/** Each word of a text, and all of them as one. */
const wordsIn = (text: string): string[] => [lettersOf(text), ...text.toLowerCase().split(/[^\p{L}\p{N}]+/u)];

/** A text as it reads once its percent signs are read; and with it, what its codes say. */
function writtenOut(text: string): { plain: string; all: string[] } {
  const texts = [text];
  for (let at = text; at.includes("%") && texts.length < 4; ) {
    const read = at.replace(/(?:%[\da-f]{2})+/gi, (codes) => Buffer.from(codes.replaceAll("%", ""), "hex").toString());
    if (read === at) break;
    texts.push(read);
    at = read;
  }
  const plain = texts.at(-1)!;
  const codes = plain.match(/[\w+/-]{8,}/g) ?? [];
  const read = codes.map((code) => Buffer.from(code, "base64").toString());
  return { plain, all: [...texts, ...read.filter((words) => /^[\x20-\x7e]+$/.test(words))] };
}

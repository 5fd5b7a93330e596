/** How a deed was placed on its lot's line, and whether words recite a deed's land entire. */
import { isRecord } from "../../base";
import type { Fields, Placed } from "../types";
import { instrumentOf, isId } from "./document";
import { inSmallLetters, isGiven, isOneOf, textOf } from "./text";
import { sentencesOf } from "./words/sentences";

/** What can put a deed on a lot. That a name runs on from deed to deed never does. */
export const PLACED_BASES = ["calls", "description", "tax card", "plan", "same as", "abutters", "user"] as const;

/** Other words for a basis, as people and the agent write them; the first that fits counts. */
const PLACED_ALIASES: readonly [basis: string, words: RegExp][] = [
  ["calls", /^(?:metes|bearings?|courses?|calls?)\b/],
  ["same as", /^(?:same ?as|repeat(?:s|ed)?)\b/],
  ["description", /^(?:the )?(?:deeds? )?(?:own )?(?:description|parcel|words)\b/],
  ["tax card", /^(?:(?:tax|assessors?|assessor s) ?)?card\b/],
  ["plan", /^(?:(?:recorded|subdivision|survey) )?(?:plan|plat)\b/],
  ["abutters", /^(?:abutters?|abutting|adjoiners?|neighbou?rs?)\b/],
  ["user", /^(?:the )?(?:user|owner)\b/],
];

const PLACED_EXAMPLE =
  '"placed": {"basis": "description", "quote": "on the northerly side of Elm Street, between land of Mary Roe and First Village Bank"}';

/** A deed's land conveyed entire. */
const WHOLE_WORDS =
  /\b(?:same\s+(?:premises|land|lot|parcel|real\s+estate|property)|all\s+and\s+singular\s+the\s+(?:same\s+)?premises|being\s+(?:all\s+of\s+)?the\s+(?:premises|land|lot|parcel)s?\s+(?:conveyed|described|acquired))\b/i;

/** Only a part of it. */
export const PART_WORDS = /\b(?:portion|part|parcel\s+out)\s+of\b/i;

/** A placing as a record, JSON text or "description: on the northerly side of …". Throws what is wrong, in words. */
export function placedField(value: unknown): Placed {
  const given = typeof value === "string" ? placedFrom(value.trim()) : value;
  if (!isRecord(given)) throw notPlaced();
  const basis = placedBasis(given.basis);
  if (!basis) {
    const bases = PLACED_BASES.join(", ");
    throw new Error(
      `"placed.basis" is one of: ${bases} (a name continuing is never one). For example: ${PLACED_EXAMPLE}.`,
    );
  }
  const placed: Placed = { basis, quote: quoteOf(given.quote) };
  if (isGiven(given.same_as)) placed.same_as = sameAsOf(given.same_as, basis);
  if (isGiven(given.page)) placed.page = pageOf(given.page);
  return placed;
}

/** The standard basis that some words name. */
export function placedBasis(text: unknown): string | null {
  const words = inSmallLetters(text)
    .replace(/['’]/g, " ")
    .replace(/[_-]+/g, " ")
    .replace(/\s+/g, " ")
    .trim()
    .replace(/^the /, "");
  if (isOneOf(PLACED_BASES, words)) return words;
  return PLACED_ALIASES.find(([, alias]) => alias.test(words))?.[0] ?? null;
}

/**
 * Whether words cite a deed's book and page in a clause that conveys its land entire: "being the same premises conveyed
 * by deed recorded in Book 31 Page 7". `apart` tells clauses that only set land apart.
 */
export function recitedWhole(words: unknown, event: Fields, apart?: (clause: string) => boolean): boolean {
  const text = textOf(words);
  const [book, page] = bookAndPage(event).map((value) => value.replace(/^0+(?=.)/, ""));
  // Most words cite nothing, and this is asked for every pair of deeds.
  if (!isDigits(book!) || !isDigits(page!) || !text.includes(book!) || !text.includes(page!)) return false;
  const cited = new RegExp(
    `\\b(?:(?:Book|Bk\\.?|Volume|Vol\\.?)\\s*0*${book}\\s*,?\\s*(?:at\\s+)?(?:Page|Pg\\.?|P\\.)\\s*0*${page}|0*${book}\\s*[/-]\\s*0*${page})\\b`,
    "gi",
  );
  for (const { index } of text.matchAll(cited)) {
    const clause = lastSentence(text.slice(Math.max(0, index - 200), index));
    if (WHOLE_WORDS.test(clause) && !PART_WORDS.test(clause) && !apart?.(clause)) return true;
  }
  return false;
}

/** The book and page of an instrument, as trimmed text. */
export function bookAndPage(event: Fields): [book: string, page: string] {
  const instrument = instrumentOf(event);
  return [textOf(instrument.book || event.book).trim(), textOf(instrument.page || event.page).trim()];
}

export function isDigits(text: string): boolean {
  return /^[0-9]+$/.test(text);
}

export function lastSentence(text: string): string {
  return sentencesOf(text).at(-1)!;
}

function notPlaced(): Error {
  return new Error(`"placed" is {"basis": "...", "quote": "..."}. For example: ${PLACED_EXAMPLE}.`);
}

function placedFrom(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    const [, basis, quote] = /^([A-Za-z][A-Za-z0-9_ '’-]{1,30}?)\s*[:=]\s*([\s\S]+)$/.exec(text) ?? [];
    if (!basis || !placedBasis(basis)) throw notPlaced();
    return { basis, quote: quote!.replace(/^["“'‘]+/, "").replace(/["”'’]+$/, "") };
  }
}

function quoteOf(value: unknown): string {
  const quote = textOf(value)
    .trim()
    .replace(/^["“«'‘]+/, "")
    .replace(/["”»'’]+$/, "")
    .replace(/\s+/g, " ");
  if (!quote) {
    throw new Error(
      `"placed.quote" is the words that put the deed on this lot (its street, side, frontage, abutters, or the plan lot). For example: ${PLACED_EXAMPLE}.`,
    );
  }
  if (quote.length > 400) {
    throw new Error(
      `"placed.quote" is at most 400 characters: quote the few words that place it. For example: ${PLACED_EXAMPLE}.`,
    );
  }
  return quote;
}

function sameAsOf(value: unknown, basis: string): string {
  const id = textOf(value).trim();
  if (!isId(id)) {
    throw new Error(
      `"placed.same_as" is the id of the deed on this lot's line whose land this deed's is, whole. For example: "same_as": "a1".`,
    );
  }
  if (basis !== "same as") throw new Error('"placed.same_as" goes with "basis": "same as" only.');
  return id;
}

function pageOf(value: unknown): number {
  const text = textOf(value)
    .trim()
    .replace(/^(?:page|pg|p)\.?\s*/i, "")
    .replace(/\s+of\s+\d+$/i, "");
  const page = Number(text);
  if (!Number.isInteger(page) || page < 1) {
    throw new Error('"placed.page" is a page number, 1 for the first page. For example: "page": 2.');
  }
  return page;
}

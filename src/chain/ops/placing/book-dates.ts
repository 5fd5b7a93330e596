/** Deeds' dates against their books: a registry numbers its books in the order it records them. */
import { isRecord } from "../../../base";
import { CHAIN_COMMAND } from "../../agentwords";
import { instrumentOf } from "../../model/document";
import { list, textOf } from "../../model/text";
import type { ChainDoc, EventRecord } from "../../types";

/** How few books apart, and how many years, two deeds still fit. */
const BOOKS_APART = 300;
const YEARS_APART = 1;

/** Why a deed's date and its book can't both be right; empty when they can. */
export function bookDateProblem(doc: ChainDoc, event: EventRecord): string {
  const book = bookNumber(event);
  const year = bookYear(event);
  if (book === null || year === null || !isDeedLike(event)) return "";
  const registry = registryWord(event);
  const misfit = list(doc.events).find((other) => {
    if (!isRecord(other) || other.id === event.id || !isDeedLike(other)) return false;
    const otherBook = bookNumber(other);
    if (otherBook === null || Math.abs(otherBook - book) < BOOKS_APART) return false;
    const otherRegistry = registryWord(other);
    if (registry && otherRegistry && registry !== otherRegistry) return false;
    const otherYear = bookYear(other);
    if (otherYear === null) return false;
    return otherBook > book ? otherYear < year - YEARS_APART : otherYear > year + YEARS_APART;
  });
  if (!misfit) return "";
  return (
    `The dates don't fit the books: ${bookText(event)} ${whenText(event)}, and ${misfit.id}, ${bookText(misfit)}, ${whenText(misfit)}. ` +
    "A registry numbers its books in the order it records them, so one of these dates is likely wrong. " +
    "Check each against its own deed's words (its signing or its recording) or its index row, never a deed beside it, " +
    `and fix the wrong one (${CHAIN_COMMAND} amend --event <it> --date ...). ` +
    "If both are right (a deed recorded years late: give --recorded; a registry whose books start again), " +
    'say what shows it: --date-why "<the words that show it>", kept in the notes.'
  );
}

function bookNumber(event: EventRecord): number | null {
  const book = textOf(instrumentOf(event).book).trim();
  return /^[0-9]{1,6}$/.test(book) ? Number(book) : null;
}

/** Plans, probates and court papers are recorded in books of their own. */
function isDeedLike({ kind, status }: EventRecord): boolean {
  return status !== "missing" && (!kind || ["deed", "foreclosure", "tax", "origin"].includes(kind));
}

/** By the recording date where there is one: a deed gets its book when it is recorded. */
function bookYear(event: EventRecord): number | null {
  for (const date of [instrumentOf(event).recorded, event.date]) {
    const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(textOf(date).trim()) ?? [];
    if (year) return Number(year) + (Number(month) - 1) / 12 + (Number(day) - 1) / 365;
  }
  return null;
}

/** "Kent County" and "Kent" are one registry. */
function registryWord(event: EventRecord): string {
  return /[a-z0-9]+/i.exec(textOf(instrumentOf(event).registry))?.[0].toLowerCase() ?? "";
}

function bookText(event: EventRecord): string {
  const { book, page } = instrumentOf(event);
  return `Book ${textOf(book).trim()} Page ${textOf(page) || "?"}`;
}

function whenText(event: EventRecord): string {
  const { recorded } = instrumentOf(event);
  return recorded ? `recorded ${recorded}` : `dated ${event.date}`;
}

import { bookPage, dateIn, dates, nameKey, numbered, RECORDS_MONTHS } from "./phrases";
import type { InstrumentFacts, KnownFacts } from "./types";

const BLANK = "\\s";
const everywhere = (pattern: string) => new RegExp(`(?<!\\w)${pattern}(?!\\w)`, "gi");

const BOOK_PAGE = everywhere(bookPage(BLANK));
/** Two numbers up to 31 may as well be a day. */
const SHORT_BOOK_PAGE = everywhere("(\\d+)\\s{0,5}/\\s{0,5}(\\d+)");
const NUMBER = new RegExp(`(?<!\\w)${numbered(BLANK)}([a-z0-9-]*\\d[a-z0-9-]*)`, "gi");
const DATES = dates(BLANK, RECORDS_MONTHS).map(everywhere);

/** Every fact that the instruments and their deeds' words hold, for telling what a reply states without them. */
export function known(events: readonly InstrumentFacts[], texts: readonly string[]): KnownFacts {
  const bookPages = new Set<string>();
  const numbers = new Set<string>();
  const days = new Set<string>();
  const owners = new Set<string>();

  for (const { book, page, number, docket, date, recorded, signed, grantor, grantee } of events) {
    if (isSaid(book) && isSaid(page)) bookPages.add(bookPageKey(book, page));
    for (const one of [docket, number]) if (isSaid(one)) numbers.add(String(one).trim().toUpperCase());
    for (const one of [date, recorded, signed]) {
      const [day] = /^\d{4}-\d{2}-\d{2}/.exec(String(one)) ?? [];
      if (day) days.add(day); // a year alone is no day that can be checked
    }
    for (const one of [grantor, grantee]) if (isSaid(one)) owners.add(nameKey(one));
  }

  const text = texts.join("\n");
  for (const [, book, page] of text.matchAll(BOOK_PAGE)) bookPages.add(`${book}/${page}`);
  for (const [, book, page] of text.matchAll(SHORT_BOOK_PAGE))
    if (Number(book) > 31 || Number(page) > 31) bookPages.add(`${book}/${page}`);
  for (const [, number] of text.matchAll(NUMBER)) numbers.add(number!.toUpperCase());
  DATES.forEach((pattern, form) => {
    for (const [, ...parts] of text.matchAll(pattern)) {
      const day = dateIn(form, parts);
      if (day) days.add(day);
    }
  });
  return { bookPages, numbers, dates: days, owners };
}

export const isSaid = (value: unknown): boolean =>
  (typeof value === "string" && value.trim() !== "") || typeof value === "number";

export const bookPageKey = (book: unknown, page: unknown): string => `${String(book).trim()}/${String(page).trim()}`;

// How the agent and the records write what can be looked up. Each run of blanks is bounded: a deed's text read from a scan
// may hold very long ones, and a match that fails must fail soon.

const gap = (least: number, blank: string) => `${blank}{${least},20}`;

export const BLANK = "[ \\t]";

/** A book and its page, in two groups. */
export const bookPage = (blank = BLANK): string =>
  `(?:Book|Bk\\.?)${gap(1, blank)}(\\d+)${gap(0, blank)},?${gap(1, blank)}(?:Page|Pg\\.?|p\\.)${gap(0, blank)}(\\d+)`;

const FULL = "January|February|March|April|May|June|July|August|September|October|November|December";
const SHORT = "Jan|Feb|Mar|Apr|Jun|Jul|Aug|Sept|Sep|Oct|Nov|Dec";
const MONTH = `(?:${FULL}|(?:${SHORT})\\.?)`;
/** In the records a full stop may follow any month. */
export const RECORDS_MONTHS = [`(?:${FULL}|${SHORT})\\.?`, `(?:${FULL})\\.?`] as const;

const NTH = "(?:st|nd|rd|th)?";

/** The four ways in which a date is written; the groups are as `dateIn` reads them. */
export const dates = (blank = BLANK, [month, monthOfDay]: readonly [string, string] = [MONTH, MONTH]): string[] => [
  `(${month})${gap(1, blank)}(\\d{1,2})${NTH},?${gap(1, blank)}(\\d{4})`,
  `(\\d{1,2})${NTH}${gap(1, blank)}day${gap(1, blank)}of${gap(1, blank)}(${monthOfDay}),?${gap(1, blank)}(\\d{4})`,
  "(\\d{1,2})/(\\d{1,2})/(\\d{4})",
  "(\\d{4})-(\\d{2})-(\\d{2})",
];

/** A date of `dates`, by the place of its form there, as "YYYY-MM-DD"; null when there is no such day. */
export function dateIn(form: number, [one = "", two = "", three = ""]: readonly string[]): string | null {
  if (form === 0) return day(three, one, two);
  if (form === 1) return day(three, two, one);
  return form === 2 ? day(three, one, two) : day(one, two, three);
}

const MONTHS = ["jan", "feb", "mar", "apr", "may", "jun", "jul", "aug", "sep", "oct", "nov", "dec"];

function day(year: string, month: string, date: string): string | null {
  const number = /^\d/.test(month) ? Number(month) : MONTHS.indexOf(month.slice(0, 3).toLowerCase()) + 1;
  if (number < 1 || number > 12 || Number(date) < 1 || Number(date) > 31) return null;
  return `${year.padStart(4, "0")}-${String(number).padStart(2, "0")}-${date.padStart(2, "0")}`;
}

/** What comes before a docket's or an instrument's number. */
export const numbered = (blank = BLANK): string =>
  `(?:Docket|Instrument|Inst\\.|Document|Doc\\.)${gap(0, blank)}(?:(?:Number|No\\.?|#)${gap(0, blank)})?`;

/** A name as it is compared: case, punctuation and spacing don't count. */
export const nameKey = (name: unknown): string =>
  String(name)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, " ")
    .trim();

// What a value tells by itself. Labels can always ask in words that nobody thought of, so where a label says little, what is
// typed must look like something of a record.

/** What no label lets out: an e-mail address, and the numbers that people have of their own. */
const PERSONS = [
  /[^\s@]*@\S*/,
  /\d{3}(?:-\d\d-|\s\d\d\s|\.\d\d\.)\d{4}(?![-\d])/, // social security
  /(?:\+?1[-.\s]?)?(?:\([2-9]\d\d\)\s?|[2-9]\d\d[-.\s])[2-9]\d\d[-.\s]\d{4}(?![-\d])/, // a telephone's
  /[3-6](?:[-\s]?\d){14,15}(?!\d)/, // a card's
];
/** Looked for from each word on: the first digits of a card's number may follow others. */
const EACH = new RegExp(`(?<![\\p{L}\\p{N}]-?)(?=(${PERSONS.map(({ source }) => source).join("|")}))`, "gu");

const personsIn = (text: string): string[] =>
  [...text.matchAll(EACH)].map(([, one]) => one!).filter((one) => !/^\d(?:\D?\d){14}/.test(one) || isCard(one));

/** `isParcels`: by its label it may be a parcel's number. */
export const isPersons = (value: string, isParcels = false): boolean =>
  personsIn(value).some((one) => !isParcels || one.includes("@") || isCard(one));

/** A text without them, but for what `isKept` knows: a list's short numbers may read like a person's. */
export const withoutPersons = (text: string, isKept = (_: string) => false): string =>
  personsIn(text).reduce((left, one) => (isKept(one.replace(/\b\d\d?\b/g, "")) ? left : left.replace(one, "")), text);

const LOCAL_TELEPHONE = /^[2-9]\d\d[-.\s]\d{4}$/;

export function isCard(value: string): boolean {
  const digits = value.replace(/[\s-]/g, "");
  if (!/^[3-6]\d{14,15}$/.test(digits)) return false;
  const sum = [...digits].reverse().reduce((all, digit, at) => {
    const one = Number(digit) * (at % 2 ? 2 : 1);
    return all + (one > 9 ? one - 9 : one);
  }, 0);
  return sum % 10 === 0;
}

/**
 * Letters and digits as in a password or a key, a number such as a person, a telephone or an account has, or a month to come,
 * when cards expire. Numbers of records often begin with their year.
 */
export function isCode(value: string, isOfRecord = false): boolean {
  const text = value.trim();
  if (/^\d{9,10}$/.test(text) && !(isOfRecord && /^(?:19|20)/.test(text))) return true;
  if (!isOfRecord && LOCAL_TELEPHONE.test(text)) return true;
  if (!isOfRecord && (isExpiry(text) || /^\p{L}{1,2}\d{7,8}$/u.test(text))) return true; // a licence's or a passport's
  return (text.match(/[\p{L}\d]+/gu) ?? []).some(
    (piece) =>
      (piece.match(/\d+|\D+/g) ?? []).length > 3 ||
      /^\p{L}{4,}\d+$/u.test(piece) ||
      (!isOfRecord && /^[bcdfghjklmnpqrstvwxz]{4,}$/i.test(piece)),
  );
}

function isExpiry(text: string): boolean {
  const [, month, year] = /^(\d{1,2})[-/](?:20)?(\d\d)$/.exec(text) ?? [];
  return Number(month) <= 12 && Number(year) >= new Date().getFullYear() % 100 && Number(year) < 50;
}

/** People's names have no numbers; badges and passes have. */
export const isNumbered = (value: string): boolean => /\d{3}/.test(value);

/** Nobody who was born before may sit there and type. */
const FIRST_BIRTH = 1925;

/**
 * A name written as such, a year, or a number that is short or in parts, as "14", "B117", "98-1104" and "3N-12W-14". Words
 * that people make up to get in are mostly written small, and their numbers have four digits or more in one.
 */
export function looksRecorded(value: string): boolean {
  const text = value.trim();
  if (isCode(text) || isBirthday(text) || GROUPED.test(text)) return false;
  if (/^\p{Lu}[\p{L}\s.,&'’-]+$/u.test(text) || /^\d{1,5}(?:[-./]\d{1,5})+$/.test(text)) return true;
  const pieces = text.match(/[\p{L}\p{N}]+/gu) ?? [];
  return pieces.length > 0 && pieces.every(isShort);
}

/** Codes that are written in even groups to be read out: a bank's sort code, a lock's, or one sent to a telephone. */
const GROUPED = /^(?:\d\d([-\s])\d\d\1\d\d|\d{3}[-\s]\d{3})$/;

/** A year, or up to three digits, with a letter or so. */
export const isShort = (value: string): boolean =>
  /^(?:1[5-9]\d\d|20[0-4]\d|\p{Lu}{0,3}\d{0,3}|\d{1,3}\p{Lu})$/u.test(value.trim());

export const isBirthday = (text: string): boolean => {
  const parts = text.split(/[-./\s]+/);
  if (parts.length !== 3 || !parts.every((part) => /^(?:\d{1,2}|\d{4})$/.test(part))) return false;
  const year = parts.find((part) => part.length === 4);
  return year ? Number(year) > FIRST_BIRTH : /^\d+([/.])\d+\1\d\d$/.test(text);
};

// Whether a value can be told from a code by itself. What can't be is kept only when it was searched for.

const MOST_DIGITS = 5;
const LONG_WORD = 24;
/** "12W", "LR01D": no session's key is so short. */
const SHORT = 5;
/** A field may be called "W9SNM8". */
const SHORT_NAME = 7;
/** Or "GRNTR1LSTNM": a key's letters are of both cases, or stand between more numbers. */
const SHORTENED = /^(?:\p{Lu}{3,6}\d?\p{Lu}{0,6}|\p{Ll}{3,6}\d?\p{Ll}{0,6})$/u;

/** Words and small numbers, as "Deed", "searchByName", "01/01/1920", "12W" or "ww400r.htm". */
export const isPlain = (value: string): boolean => !value.includes("@") && piecesOf(value).every(isPlainPiece(value));

/** The words and numbers of a value, in small letters. */
export const piecesOf = (value: string): string[] => value.match(/[\p{L}\p{N}]+/gu) ?? [];

export function isPlainPiece(within: string, isName = false): (piece: string) => boolean {
  const isFile = /\.[a-z]{2,5}$/i.test(within);
  return (piece) => {
    const digits = piece.replace(/^0+/, "").replace(/\P{N}/gu, "").length;
    if (digits > MOST_DIGITS) return false;
    if (piece.length <= (isName ? SHORT_NAME : SHORT) || (isName && SHORTENED.test(piece))) return true;
    const runs = piece.match(/\p{N}+|\P{N}+/gu) ?? [];
    if (runs.length === 1) return /^\p{N}/u.test(piece) || isWord(piece);
    if (isName) return runs.length <= 5 && isNamed(runs.filter((run) => /\D/.test(run)));
    return isFile ? runs.length <= 3 && piece.length <= 8 : runs.length === 2 && isNumbered(runs);
  };
}

/** "Party1LastName": whole words between a field's numbers, where a key's letters come in ones and twos. */
const isNamed = (words: readonly string[]): boolean =>
  words.join("").length >= 3 * words.length && isWord(words.join(""));

/** "Default2", "page12": a word and its number. */
const isNumbered = ([word = "", number = ""]: string[]): boolean =>
  /^\p{Ll}{3,}$/iu.test(word) &&
  /[aeiouy]/i.test(word) &&
  number.length <= 2 &&
  isWord(word) &&
  word !== word.toUpperCase();

/** Letters that may be read: a key's are mixed at random. */
function isWord(letters: string): boolean {
  const parts = letters.match(/\p{Lu}?\p{Ll}+|\p{Lu}+(?!\p{Ll})|\p{L}/gu) ?? [];
  if (letters.length >= 8 && letters.length / parts.length < 2.6) return false;
  return parts.every(
    (part) =>
      part.length < 7 ||
      (part.length <= LONG_WORD && !/[bcdfghjklmnpqrstvwxz]{6}/i.test(part) && /[^bcdfghjklmnpqrstvwxz]/i.test(part)),
  );
}

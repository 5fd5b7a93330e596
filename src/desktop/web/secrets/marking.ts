import type { Mark, SecretKind } from "../types";
import { turned } from "./dates";
import { lettersOf, type Marker } from "./mark";

const WORD = /^(?:\p{Lu}?\p{Ll}*|\p{Lu}+)$/u;
/** So much of a value is told apart anywhere in a text. */
const LEAST_PIECE = 6;
const LEAST_WORD = 3;
/** Of a name or an address, each word. */
const LEAST_PART = 4;
/** No word of a record is longer. */
const LONG_WORD = 14;
/** What many a registry gives its guests as their password isn't one. */
const GUESTS = /^(?:public|guest|visitor|anonymous)$/i;

/**
 * The marks by which what was typed in private is known again. A password's word stays hidden though somebody searches for it later; a
 * user's name gives way, as "Howe" may be an owner's too. `isShown` tells the words that the page says itself.
 */
export function marksOf(
  { mark }: Pick<Marker, "mark">,
  kind: SecretKind,
  text: string,
  isShown: (word: string) => boolean = () => false,
): Mark[] {
  const isSure = kind === "password";
  const [name = ""] = text.includes("@") ? text.split("@") : [];
  const parts = isSure
    ? []
    : (name || text).split(/[\s,]+/).filter((part) => /^[\p{L}'-]+$/u.test(part) && part.length >= LEAST_PART);
  const all = new Set([text, name, ...parts, ...turned(text)].map((one) => one.trim()));
  return [...all].flatMap((one) => {
    const letters = lettersOf(one);
    const isWord = WORD.test(one) && letters.length < LONG_WORD;
    if (letters.length < LEAST_WORD || (isWord && (GUESTS.test(one) || isShown(one)))) return [];
    const as = letters.length >= LEAST_PIECE && !isWord ? "piece" : "word";
    return [{ mark: mark(letters), letters: letters.length, as, yields: !isSure }];
  });
}

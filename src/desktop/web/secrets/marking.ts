import type { Marking, SecretKind } from "../types";
import { lettersOf } from "./mark";

const WORD = /^(?:\p{Lu}?\p{Ll}*|\p{Lu}+)$/u;
/** So much of a secret is told apart anywhere in a text. */
const LEAST_PIECE = 6;
const LEAST_WORD = 4;
/** No word of a record is longer. */
const LONG_WORD = 14;

/**
 * How a secret's value is known again; null when it can't be told from what somebody searches for. `beside`: it isn't
 * secret by itself, but stands beside a password, as an address does where one registers.
 */
export function markingOf(kind: SecretKind, text: string, beside = false): Marking | null {
  const { length } = lettersOf(text);
  const isWord = WORD.test(text.trim()) && length < LONG_WORD;
  const isPiece = length >= LEAST_PIECE && !isWord;
  if (kind === "password") return isPiece ? "piece" : length >= LEAST_WORD ? "word" : null;
  const hasDigit = /\d/.test(text);
  if (kind === "payment") return isPiece && hasDigit ? "piece" : null;
  if (/\s/.test(text.trim())) return null;
  if (isPiece && (hasDigit || text.includes("@"))) return "piece";
  return !beside && length >= LEAST_WORD ? "name" : null;
}

/**
 * Whether a value may be a session's, which is long and no word. A hidden field's or a parameter's may as well say what
 * kind of search it is, and Merro needs that.
 */
export const isCode = (value: string): boolean => /^(?=.*\d)(?=.*[a-z])\S{8,}$|^\d{12,}$|^\S{20,}$/i.test(value);

/**
 * Whether two findings in copies of one deed are one. Clauses of a deed share most of their words, so another size, side,
 * grantee, citation or number keeps two apart, however alike they read.
 */
import { normWords, textOf } from "../../model/text";
import type { Fields } from "../../types";

export function findingsLike(x: Fields, y: Fields): boolean {
  if (typeof x.words !== "string" || typeof y.words !== "string" || textOf(x.kind) !== textOf(y.kind)) return false;
  const [words, others] = [normWords(x.words), normWords(y.words)];
  if (words && words === others) return true;
  const tellsApart = (read: (entry: Fields) => string) => {
    const [one, other] = [read(x), read(y)];
    return one !== "" && other !== "" && one !== other;
  };
  if ([sizesIn, sidesIn, granteeIn, citationOf, numbersIn].some(tellsApart)) return false;
  if (words && others && (words.includes(others) || others.includes(words))) return true;
  return wordsOverlap(x.words, y.words) >= 0.8;
}

/** How much of the shorter text's words the other has. */
function wordsOverlap(a: string, b: string): number {
  const [one, other] = [stems(a), stems(b)];
  if (one.size === 0 || other.size === 0) return 0;
  return [...one].filter((stem) => other.has(stem)).length / Math.min(one.size, other.size);
}

function stems(text: string): Set<string> {
  const words = text.toLowerCase().split(/[^a-z0-9]+/);
  return new Set(words.filter((word) => word.length >= 3).map((word) => word.slice(0, 5)));
}

const SIZE = /\b(\d+(?:\.\d+)?)\s*(?:-\s*)?(?:ft\b|feet|foot|acres?\b|rods?\b|square\b)/gi;

function sizesIn({ words }: Fields): string {
  const sizes = Array.from(textOf(words).matchAll(SIZE), ([, size]) => Number(size));
  return sizes.sort((a, b) => a - b).join(",");
}

const SIDE = /\b(?:(?:north|south|east|west)(?:east|west)?(?:erly|ern)?|nw|ne|sw|se)\b/g;

function sidesIn({ words }: Fields): string {
  const sides = textOf(words).toLowerCase().match(SIDE) ?? [];
  return sides
    .map((side) => side.replace(/(?:erly|ern)$/, ""))
    .sort()
    .join(",");
}

const NAME_WORD = "[A-Z][A-Za-z.'’-]+";
const GRANTEE = new RegExp(
  `\\b(?:conveyed|deeded|sold|granted|released)\\b[^.;]{0,100}?\\bto\\s+(${NAME_WORD}(?:\\s+(?:${NAME_WORD}|&|and(?=\\s+[A-Z])))*)`,
);

/** To whom the excepted part went. */
function granteeIn({ to, words }: Fields): string {
  return normWords(textOf(to) || GRANTEE.exec(textOf(words))?.[1]);
}

const citationOf = ({ citation }: Fields) => normWords(citation);

function numbersIn({ words }: Fields): string {
  const numbers = textOf(words).match(/\d+(?:\.\d+)?/g) ?? [];
  return [...new Set(numbers.map((number) => String(Number(number))))].sort().join(",");
}

/** Whom a party stands for: the dead whose executor conveys, the family whose heirs do. */

import { textOf } from "../text";
import { surnameOf } from "./name-forms";
import { type ReadParty, readParty, sameName } from "./parties";
import { AN_EXECUTOR, HEIRS } from "./party-words";
import { readAlone } from "./signer";

/** One way a deed names the dead owner a fiduciary acts for. */
interface Phrase {
  names: RegExp;
  /** What belongs to the phrase and not to the name. */
  without?: RegExp;
}

const QUALIFIER = /\s+(?:dated|deceased|late\s+of|of\s+the\s+town)\b.*$/is;

const DECEDENT_PHRASES: readonly Phrase[] = [
  { names: new RegExp(`\\b(?:estate|will|trust|${HEIRS})\\s+of\\s+([^,;()]+)`, "gi"), without: QUALIFIER },
  { names: /\bu\/w\s+(?:of\s+)?([^,;()]+)/gi },
  {
    names: /([A-Z](?:[\p{L}.'’\s-]*?[\p{L}.])?)['’]s?\s+(?:will|estate)\b/gu,
    without: /^.*\b(?:under|of|by|for)\s+(?:the\s+)?/is,
  },
  { names: /(?:^|[,;]|\band\s)\s*([A-Z][^,;()]*?),?\s+(?:deceased|dec'd)\b/g },
  { names: /\btestament\s+of\s+([^,;()]+)/gi, without: QUALIFIER },
  { names: /\bsuccessor\s+trustees?\s+(?:to|of|for)\s+([^,;()]+)/gi, without: /\s+trustees?\s*$/i },
  { names: /\b(?:named\s+in|under)\s+(?:a|the)\s+deed\s+from\s+([^,;()]+?)\s+to\b/gi },
  { names: /(?:^|[,;(])\s*([A-Z][^,;()]*?)\s+and\s+(?:his|her|their|its)\s+successors\b/g },
  {
    names: new RegExp(
      `\\b${AN_EXECUTOR}\\b[^,;()]{0,40}?\\bof\\s+(?:the\\s+)?(?:(?:last\\s+will\\s+of|last\\s+will\\s+and\\s+testament\\s+of|will\\s+of|estate\\s+of)\\s+)?([A-Z][^,;()]*)`,
      "g",
    ),
    without: QUALIFIER,
  },
];

/** The people a fiduciary conveys or takes for, as written. */
export function decedents(party: unknown, read: ReadParty = readParty): string[] {
  const text = textOf(party);
  const found = new Set<string>();
  for (const { names, without } of DECEDENT_PHRASES) {
    for (const [, name] of text.matchAll(names)) {
      const bare = (without ? name!.replace(without, "") : name!)
        .replace(/^\s*(?:the\s+late|said)\s+/i, "")
        .replace(/[\s,.;:]+$/, "")
        .trim();
      if (/[A-Za-z]{2}/.test(bare)) found.add(bare);
    }
  }
  return [...found].filter((name) => !sameName(name, text, read));
}

const SURNAME = "([A-Z][A-Za-z'’-]+)";
const FAMILY = "(?:family|Family|FAMILY)";
const THE = "(?:the|The|THE)";
const FAMILY_PHRASES = [
  `\\b(?:[Hh]eirs|HEIRS|[Dd]evisees|DEVISEES|[Ll]egatees|[Dd]escendants)\\b[^,;()]*?\\b(?:of|Of|OF)\\s+${THE}\\s+${SURNAME}\\s+${FAMILY}\\b`,
  `\\b${THE}\\s+${SURNAME}\\s+(?:${FAMILY}\\s+)?(?:[Hh]eirs|HEIRS)\\b`,
].map((phrase) => new RegExp(phrase, "g"));

/** The surnames of families that a party stands for: "heirs of the Roe family". */
export function familyNames(party: unknown): string[] {
  const text = textOf(party);
  return [...new Set(FAMILY_PHRASES.flatMap((phrase) => [...text.matchAll(phrase)].map((match) => match[1]!)))];
}

/** Whether a party names a person of that surname, written first or last. */
export const hasSurname = (party: unknown, surname: string): boolean =>
  readAlone(party).people.some((names) =>
    names.some((name) => name.includes(" ") && surnameOf(name) === surname.toLowerCase()),
  );

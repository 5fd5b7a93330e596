/** An instrument's undivided shares as a form writes them: "Ann Roe = 1/2; Ben Roe = 1/2". */
import { isRecord, listOf } from "../../../base";
import { Chain, sharesInText, textOf } from "../../../chain";
import type { ShareEntry } from "../../../chain/types";

export function sharesString(shares: unknown): string {
  const named = listOf(shares)
    .filter(isRecord)
    .filter(({ name }) => name);
  return named.map(({ name, share }) => `${textOf(name)}${textOf(share) && ` = ${textOf(share)}`}`).join("; ");
}

/** What was typed, written the same way; or what is wrong with it. */
export function readShares(text: string): { text: string } | { error: string } {
  const unclear = sharesInText(text).find((entry) => !holderIn(entry));
  if (unclear) return { error: `It isn't clear who holds which share in "${unclear.name}": ${HOW}` };
  const shares = sharesIn(text);
  const unread = shares.find(({ share }) => share && !Chain.parseShare(share));
  if (unread) {
    const { name, share } = unread;
    return { error: `The share "${share}" (${name}) can't be read: write it like 1/2, one-third or 25%.` };
  }
  if (shares.length < 2) return { error: TOO_FEW };
  if (!Chain.sharesOf({ shares })) return { error: "The shares add up to more than the whole lot." };
  return { text: sharesString(shares) };
}

/** Who holds what, as far as it is clear. */
export const sharesIn = (text: string): ShareEntry[] => sharesInText(text).flatMap((entry) => holderIn(entry) ?? []);

/** Without a mark before it, the share may stand plainly behind the name. */
function holderIn(entry: ShareEntry): ShareEntry | null {
  if (entry.share) return entry;
  const words = entry.name.split(/\s+/);
  const end = words.findIndex((_, i) => isShare(words.slice(i)));
  if (end < 0) return holdsShare(words) ? null : entry;
  const before = words.slice(0, end);
  const name = before.join(" ").replace(/[\s,(–—-]+$/, "");
  return !name || holdsShare(before) || isTie(before.at(-1)!) ? null : { name, share: shareIn(words.slice(end)) };
}

const shareIn = (words: readonly string[]): string => words.join(" ").replace(/[()]/g, "");

/** "Two thirds", but not "the Third": John Roe the Third is somebody's name, and so is Lodge 1. */
function isShare(words: readonly string[]): boolean {
  const text = shareIn(words).toLowerCase();
  return !!Chain.parseShare(text) && text.split(/[\s-]+/).some((word) => /[/%]|\.\d/.test(word) || AMOUNTS.has(word));
}

/** "2/3 each", "two thirds of the lot", "half to Ann Roe". */
function holdsShare(words: readonly string[]): boolean {
  const text = words.join(" ");
  const bare = text.toLowerCase().split(/[^a-z]+/);
  const isCounted = bare.some((word, i) => AMOUNTS.has(word) && isShare(bare.slice(i, i + 2)));
  return isCounted || FRACTION.test(text) || words.some((word, i) => isTie(word) && isShare(words.slice(0, i)));
}

/** A date is none. */
const FRACTION = /(?<![\d/])\d+\s*\/\s*\d+(?![\d/])|%|\p{No}|\binterests?\b/iu;
const AMOUNTS = wordsOf("undivided half a an one two three four five six seven eight nine ten eleven fifteen percent");
/** What stands between a holder and a share: "Ann Roe as to 2/3". */
const TIES = wordsOf("a an the as to of for with and has holds owns gets takes");
const isTie = (word: string): boolean => TIES.has(word.toLowerCase());

function wordsOf(text: string): Set<string> {
  return new Set(text.split(" "));
}

const HOW = "write it like Ann Roe = 2/3; Ben Roe = 1/3.";
const TOO_FEW =
  "List two or more holders and their shares, separated by semicolons (the grantor too, if they keep one).";

/** Two copies of one deed become one: what was found in the copy goes into the deed that is kept. */

import { isRecord } from "../../../base";
import { isPresent, list, sameClauseWords, textOf } from "../../model/text";
import type { EventRecord, Fields, SettledOtherwise, Settling } from "../../types";
import { clone } from "../clone";
import { findingsLike } from "./findings-like";

export { findingsLike } from "./findings-like";

/**
 * Gives the kept record the copy's exceptions and slips. Where both settled a lot, the kept settling holds; the answer
 * names those that were settled otherwise.
 */
export function carryFindings(kept: EventRecord, copy: EventRecord): SettledOtherwise[] {
  const otherwise: SettledOtherwise[] = [];
  for (const name of ["exceptions", "slips"] as const) {
    const found = list(copy[name] as unknown);
    if (found.length === 0) continue;
    const entries: unknown[] = [...list(kept[name] as unknown)];
    for (const original of found) {
      if (!isRecord(original)) continue;
      const entry = underKeptId(clone(original), copy.id, kept.id);
      const at = entries.findIndex((own) => isRecord(own) && isSameFinding(own, entry));
      if (at < 0) {
        entries.push(entry);
        continue;
      }
      const own = entries[at] as Fields;
      if (name === "exceptions") otherwise.push(...settledOtherwise(own, entry, copy.id));
      entries[at] = withRest(name === "exceptions" ? joinedException(own, entry) : joinedSlip(own, entry), entry);
    }
    if (entries.length > 0) Object.assign(kept, { [name]: entries });
  }
  return otherwise;
}

/** A deed's own keys begin with its id. */
function underKeptId(entry: Fields, copyId: string, keptId: string): Fields {
  const { key } = entry;
  if (typeof key === "string" && key.startsWith(`${copyId}#`)) entry.key = keptId + key.slice(copyId.length);
  return entry;
}

function isSameFinding(own: Fields, entry: Fields): boolean {
  return (textOf(own.key) !== "" && own.key === entry.key) || findingsLike(own, entry);
}

function settlingsOf(entry: Fields): Settling[] {
  return list(entry.settled).filter(isRecord) as Settling[];
}

/** By their lines; where one names no line, by what the job calls them. */
function isOneLot(a: Settling, b: Settling): boolean {
  return a.line && b.line ? a.line === b.line : sameClauseWords(a.lot) === sameClauseWords(b.lot);
}

function settledOtherwise(own: Fields, entry: Fields, from: string): SettledOtherwise[] {
  return settlingsOf(entry).flatMap((settling) => {
    const held = settlingsOf(own).find((other) => isOneLot(other, settling));
    if (!held || held.status === settling.status) return [];
    const key = textOf(own.key) || textOf(entry.key);
    const lot = textOf(held.lot) || textOf(settling.lot);
    return [{ key, lot, kept: textOf(held.status), other: textOf(settling.status), from }];
  });
}

function joinedException(own: Fields, entry: Fields): Fields {
  const joined = withLacking(own, entry, ["traced", "bounds", "to", "citation", "area", "description", "when"]);
  const held = settlingsOf(own);
  const more = settlingsOf(entry).filter((settling) => !held.some((other) => isOneLot(other, settling)));
  if (more.length > 0) joined.settled = [...list(own.settled), ...more];
  const isOpen = !isPresent(own.status) || own.status === "open";
  const isPlaced = entry.status === "outside" || entry.status === "inside";
  return isOpen && isPlaced && list(joined.settled).length === 0 ? withStatus(joined, entry) : joined;
}

function joinedSlip(own: Fields, entry: Fields): Fields {
  const joined = withLacking(own, entry, ["likely", "evidence", "effect", "cured_by", "why", "status"]);
  // Slips are written as unreviewed until someone looks: what the copy's was settled as must not be lost to that.
  const isReviewed = ({ status }: Fields) => isPresent(status) && status !== "unreviewed";
  return !isReviewed(own) && isReviewed(entry) ? withStatus(joined, entry) : joined;
}

function withStatus(own: Fields, { status, why }: Fields): Fields {
  return { ...own, status, ...(isPresent(why) && { why }) };
}

function withLacking(own: Fields, entry: Fields, keys: readonly string[]): Fields {
  const lacking = keys.filter((key) => !isPresent(own[key]) && isPresent(entry[key]));
  return { ...own, ...Object.fromEntries(lacking.map((key) => [key, entry[key]])) };
}

/** Who ruled on a word, by the word: they never said it of another. */
const RULED: Partial<Record<string, string>> = { none_by: "none", none_ruled: "none", ruled: "status" };

/** With every other field that only the copy's entry has, also those this version doesn't know. */
function withRest(own: Fields, entry: Fields): Fields {
  const rest = Object.entries(entry).filter(([key]) => {
    const word = Object.hasOwn(RULED, key) ? RULED[key] : undefined;
    return !Object.hasOwn(own, key) && (!word || !isPresent(own[word]) || own[word] === entry[word]);
  });
  return { ...own, ...Object.fromEntries(rest) };
}

/** The same clause in several deeds: a deed's words are often copied from the one before it. */
import { isRecord } from "../../../base";
import type { Fields } from "../../types";
import { list, sameClauseWords, textOf } from "../text";

/** An exception in another deed, as the list of a chain's exceptions shows it. */
export interface ClauseRow extends Fields {
  event: string;
  key: string;
  words: string;
  kind: string;
  deed?: string;
  line?: string;
}

/** The other deeds' rows with the same words, one a deed. Words that only look alike are other words. */
export function sameClauseElsewhere(rows: readonly Fields[], row: Fields): ClauseRow[] {
  const words = sameClauseWords(row?.words);
  if (!words) return [];
  const taken = new Set([textOf(row.event)]);
  const same: ClauseRow[] = [];
  for (const other of list(rows)) {
    if (!isRecord(other) || taken.has(textOf(other.event)) || other.status === "none") continue;
    if (sameClauseWords(other.words) !== words) continue;
    taken.add(textOf(other.event));
    const { event, key, kind, deed, line } = other as ClauseRow;
    same.push({ event, key, words: other.words as string, kind, ...(deed && { deed }), ...(line && { line }) });
  }
  return same;
}

/** Those of the chosen row's own lot, and the rest. */
export function sameClauseByLot(rows: readonly Fields[], row: Fields): { same: ClauseRow[]; other: ClauseRow[] } {
  const line = textOf(row?.line);
  const isOnLot = (other: ClauseRow) => line !== "" && textOf(other.line) === line;
  const found = sameClauseElsewhere(rows, row);
  return { same: found.filter(isOnLot), other: found.filter((other) => !isOnLot(other)) };
}

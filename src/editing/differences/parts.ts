/** In which parts two records differ, each part by a plain name and a short text for either side. */

import { isRecord, listOf } from "../../base";
import type { ChainDoc, Fields } from "../../chain/types";
import { DEED_PARTS, FILE_PARTS, ITEM_PARTS, type PartNames } from "./part-names";
import { deedText, ENTRY_TEXTS, fileText, plainWords } from "./part-texts";
import { sameValue } from "./same-value";

export interface PartRow {
  /** What differs, inner parts included. */
  part: string;
  /** The record's own part that holds it. */
  top: string;
  was: string;
  now: string;
}

export type Side = "was" | "now";
export type PartText = (key: string, value: unknown, side: Side) => string;

/** How many levels inside a part are looked into. */
const DEEPEST = 2;

/** Each side's lots are named as its own chain names them. */
export function deedParts(was: Fields, now: Fields, chains: Record<Side, ChainDoc>): PartRow[] {
  return partsOf(was, now, DEED_PARTS, (key, value, side) => deedText(key, value, chains[side]));
}

export function partsOf(was: Fields, now: Fields, names: PartNames, text: PartText, depth = 0): PartRow[] {
  return inOrder(new Set([...Object.keys(was), ...Object.keys(now)]), names).flatMap((key): PartRow[] => {
    const [a, b] = [was[key] ?? null, now[key] ?? null];
    if (sameValue(a, b)) return [];
    const part = names.get(key) ?? `its ${key.replaceAll("_", " ")}`;
    const row = { part, top: part, was: text(key, a, "was"), now: text(key, b, "now") };
    if (row.was !== row.now) return [row];
    if (key === "rects") {
      return [{ ...row, was: "where you saw it marked", now: "marked in another place on the page" }];
    }
    const inner = depth < DEEPEST && holdsMore(a) && holdsMore(b) ? innerParts(key, a, b, part, depth + 1) : [];
    return inner.length ? inner : [{ ...row, now: `${row.now} (its details changed)` }];
  });
}

const holdsMore = (value: unknown) => typeof value === "object" && value !== null;

/** The named parts as their table lists them, then the others by their names. */
function inOrder(keys: ReadonlySet<string>, names: PartNames): string[] {
  const named = [...names.keys()].filter((key) => keys.has(key));
  return [...named, ...[...keys].filter((key) => !names.has(key)).sort()];
}

/** One part's entries, compared place by place. */
function innerParts(key: string, a: unknown, b: unknown, part: string, depth: number): PartRow[] {
  const [before, after] = [asList(a), asList(b)];
  const places = Array.from({ length: Math.max(before.length, after.length) }, (_, place) => place);
  return places.flatMap((place) => {
    const [was, now] = [before[place] ?? null, after[place] ?? null];
    if (sameValue(was, now)) return [];
    const name = part + whichEntry(key, was ?? now, place, listOf(a).length);
    if (!isRecord(was) || !isRecord(now)) {
      return [{ part: name, top: part, was: plainWords(was), now: plainWords(now) }];
    }
    const rows =
      key === "documents"
        ? partsOf(was, now, FILE_PARTS, fileText, depth)
        : partsOf(was, now, ITEM_PARTS, (_, value) => plainWords(value), depth);
    return rows.map((row) => ({ ...row, part: `${name}, ${row.part}`, top: part }));
  });
}

const asList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [value]);

function whichEntry(key: string, entry: unknown, place: number, count: number): string {
  const textOfEntry = ENTRY_TEXTS.get(key);
  if (textOfEntry && isRecord(entry)) return ` (${textOfEntry(entry)})`;
  return count > 1 ? ` (the ${place + 1})` : "";
}

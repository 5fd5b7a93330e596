/** The job's target: the one lot the job is about, in the owner's words, and the lines those words name. */
import { isRecord } from "../../base";
import { list, listingText, normWords, textOf } from "../model/text";
import type { ChainDoc, ChangeOptions } from "../types";
import { lineLot } from "./reports/lot-labels";

const LONGEST = 120;

/** The target's words as the chain keeps them, on one line. */
export function targetText(value: unknown): string {
  return Array.from(listingText(value)).slice(0, LONGEST).join("");
}

const SEVERAL_LOTS = /\blots\b\.?\s*(?:no?s?\.?\s*|#\s*)?(?:\d|[a-z]\b\s*(?:,|&|and\b))/i;
const LOT_NUMBER = /\blot\b\.?\s*(?:no\.?\s*|#\s*)?(\d[a-z\d.-]*)/gi;
const MAP_AND_LOT = /M\s?\d[A-Za-z\d.]*\s?[-/]?\s?L\s?(\d[A-Za-z\d.-]*)\b/g;

/** How many lots the words name. "Lots 3 and 9" counts as two, however many follow. */
export function targetLotCount(text: unknown): number {
  const words = listingText(text);
  if (SEVERAL_LOTS.test(words)) return 2;
  const found = [...words.matchAll(LOT_NUMBER), ...words.matchAll(MAP_AND_LOT)];
  return new Set(found.map(([, lot]) => lot!.toLowerCase().replace(/[.-]+$/, ""))).size;
}

/** The lines a target names: by id, by map and lot, by name, or by words that only one line's name holds. */
export function targetLinesHere(doc: ChainDoc, text: unknown): string[] {
  const target = listingText(text);
  if (!target) return [];
  const lines = list(doc.lines)
    .filter((line) => isRecord(line) && line.id)
    .map(({ id, name }) => ({ id: String(id), name: textOf(name) }));
  const ids = (named: typeof lines) => named.map(({ id }) => id);
  if (lines.some(({ id }) => id === target)) return [target];

  const key = lineLot({ id: target, name: target });
  const sameLot = key ? lines.filter((line) => lineLot(line) === key) : [];
  if (sameLot.length > 0) return ids(sameLot);

  const sameName = lines.filter(({ name }) => listingText(name).toLowerCase() === target.toLowerCase());
  if (sameName.length > 0 || key) return ids(sameName);

  const words = normWords(target);
  const holding = words.includes(" ") ? lines.filter(({ name }) => ` ${normWords(name)} `.includes(` ${words} `)) : [];
  return holding.length === 1 ? ids(holding) : [];
}

/** The lines of a document's own target, read as the caller reads targets. A reading that fails names no line. */
export function targetLines(doc: ChainDoc, options: ChangeOptions | undefined): string[] {
  if (typeof doc.target !== "string" || !doc.target.trim()) return [];
  try {
    return (options?.targetLines ?? targetLinesHere)(doc, doc.target).map(String);
  } catch {
    return [];
  }
}

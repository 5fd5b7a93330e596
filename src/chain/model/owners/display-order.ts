/** Lots from top to bottom, so that a line drawn where two lots meet crosses no lot that stands then. */

import { isRecord } from "../../../base";
import type { ChainGraph, EventNode, EventRecord, LineNode, Placed } from "../../types";
import { PART_WORDS, placedBasis, placedField, recitedWhole } from "../placing";
import { textOf } from "../text";

/** A lot, or lots that are one land with one row: oldest first. */
interface Row {
  lines: LineNode[];
  /** Its place in the file: its first line's there. */
  lane: number;
  parent: Row | null;
  /** When it met its parent. */
  key: number;
  children: Row[];
}

export function displayOrder(graph: ChainGraph, options?: { runs?: false }): string[];
export function displayOrder(graph: ChainGraph, options: { runs: true }): string[][];
export function displayOrder(graph: ChainGraph, options?: { runs?: boolean }): string[] | string[][] {
  const rows = rowsOf(graph, options?.runs ? wholePassings(graph) : new Map());
  const placed = new Set<Row>();
  const order: Row[] = [];
  for (const row of [...rows.filter(isRoot), ...rows]) place(row, placed, order);
  const ids = order.map(({ lines }) => lines.map((line) => line.id));
  return options?.runs ? ids : ids.flat();
}

/** Each lot that passed whole into just one other, with that one. */
function wholePassings(graph: ChainGraph): Map<LineNode, LineNode> {
  const next = new Map<LineNode, LineNode>();
  const contested = new Set<LineNode>();
  for (const line of graph.lines.values()) {
    const source = graph.lines.get(passedWhole(graph, line.id) ?? "");
    if (!source) continue;
    if (next.has(source)) contested.add(source);
    next.set(source, line);
  }
  for (const source of contested) next.delete(source);
  return next;
}

function rowsOf(graph: ChainGraph, next: ReadonlyMap<LineNode, LineNode>): Row[] {
  const follow = new Set(next.values());
  const rows: Row[] = [];
  const rowOf = new Map<string, Row>();
  for (const head of graph.lines.values()) {
    if (follow.has(head)) continue;
    const run = new Set<LineNode>();
    for (let line: LineNode | undefined = head; line && !run.has(line); line = next.get(line)) run.add(line);
    const lines = [...run];
    const row: Row = { lines, lane: Math.min(...lines.map(({ lane }) => lane)), parent: null, key: 0, children: [] };
    rows.push(row);
    for (const line of lines) rowOf.set(line.id, row);
  }
  for (const row of rows) {
    const [head, last] = [row.lines[0]!, row.lines.at(-1)!];
    const source = head.from ? rowOf.get(head.from) : undefined;
    const parent = source ?? (last.end?.into ? rowOf.get(last.end.into) : undefined);
    if (!parent || parent === row) continue;
    row.parent = parent;
    row.key = source ? (head.start?.key ?? Number.NEGATIVE_INFINITY) : last.end!.key;
    parent.children.push(row);
  }
  return rows;
}

/** A row whose parents come back to it is a root too. */
function isRoot(row: Row): boolean {
  const met = new Set<Row>();
  let at = row.parent;
  while (at && at !== row && !met.has(at)) {
    met.add(at);
    at = at.parent;
  }
  return !row.parent || at === row;
}

/** A row among its children: those met last stand closest, by turns above and below. */
function place(row: Row, placed: Set<Row>, order: Row[]): void {
  if (placed.has(row)) return;
  placed.add(row);
  const latestFirst = row.children.filter((child) => !placed.has(child)).sort((a, b) => compare(b.key, a.key));
  const above: Row[] = [];
  const below: Row[] = [];
  for (let at = 0; at < latestFirst.length; at += 2) {
    const [one, other] = [latestFirst[at]!, latestFirst[at + 1]];
    const oneFirst = one.lane < (other ?? row).lane;
    (oneFirst ? above : below).push(one);
    if (other) (oneFirst ? below : above).push(other);
  }
  for (const child of above.reverse()) place(child, placed, order);
  order.push(row);
  for (const child of below) place(child, placed, order);
}

/** Two rows without a date are equal, where subtracting their keys gives no number. */
const compare = (a: number, b: number) => (a === b ? 0 : a - b);

/**
 * The line a lot's land passed whole from: only on the records' word. One lot split off a parent that has no later deeds
 * can still be a part of it.
 */
export function passedWhole(graph: ChainGraph, lineId: string): string | null {
  const line = graph.lines.get(lineId);
  const source = line?.from ? graph.lines.get(line.from) : undefined;
  if (!line?.start || !source?.start || source === line || source.end) return null;
  const first = line.events[0];
  if (first?.src.whole !== true && line.at?.src.whole !== true && !(first && repeatsDeedOf(graph, first, source))) {
    return null;
  }
  const start = line.start.key;
  const last = source.events.at(-1);
  if (last && last.key > start) return null;
  const splitLater = source.children.some((id) => id !== lineId && (graph.lines.get(id)?.start?.key ?? start) > start);
  return splitLater ? null : source.id;
}

/** Whether a lot's first deed is placed as the same premises as a deed of the source, whole. */
function repeatsDeedOf(graph: ChainGraph, first: EventNode, source: LineNode): boolean {
  const drawnAs = isRecord(first.src.draw) ? first.src.draw.same_as : null;
  if (drawnAs) return (graph.events.get(drawnAs)?.line ?? source.id) === source.id;

  const placing = placingOf(first.src);
  if (placing?.basis !== "same as" || PART_WORDS.test(placing.quote)) return false;
  const repeated = placing.same_as ? graph.events.get(placing.same_as) : undefined;
  if (repeated) return repeated.line === source.id && recitedWhole(placing.quote, repeated.src);

  const cited = citedPages(placing.quote);
  if (cited.size === 0) return true;
  const found = [...graph.events.values()].filter(({ line, src }) => line !== first.line && cited.has(pageOf(src)));
  return found.length === 0 || found.some(({ line }) => line === source.id);
}

function placingOf({ placed }: EventRecord): Pick<Placed, "basis" | "quote" | "same_as"> | null {
  const stored: unknown = placed;
  if (isRecord(stored)) {
    const { quote, same_as } = stored;
    return { basis: placedBasis(stored.basis) ?? "", quote: textOf(quote), same_as: textOf(same_as) };
  }
  if (typeof stored !== "string" || !stored.trim()) return null;
  try {
    return placedField(stored);
  } catch {
    return null; // A placing that doesn't read counts as none; the chain's checks have said so.
  }
}

const BOOK_AND_PAGE = /\b(?:book|bk)\.?\s*(\w+)\s*,?\s*(?:(?:page|pg)\.?|p\.)\s*(\w+)\b|\b(\d+)\s*\/\s*(\d+)\b/gi;

function citedPages(quote: string): Set<string> {
  return new Set(
    [...quote.matchAll(BOOK_AND_PAGE)].map(([, book, page, bookToo, pageToo]) =>
      bookPage(book ?? bookToo, page ?? pageToo),
    ),
  );
}

const pageOf = ({ instrument }: EventRecord) => bookPage(instrument?.book, instrument?.page);
const bookPage = (book: unknown, page: unknown) => `${textOf(book).trim()}/${textOf(page).trim()}`.toLowerCase();

/** A lot's chain of title as it is read: back from today through every lot its land came from. And what changed between two dates. */
import { isRecord } from "../../../base";
import type { ChainDiff, ChainGraph, EventNode, EventSummary, LineNode, LogEntry } from "../../types";
import { dateText, keyToDate } from "../dates";
import { instrumentOf } from "../document";
import { lineOf } from "../lots";
import { list, textOf } from "../text";
import { eventsOf } from "./branch";
import { asKey, checkout } from "./standing";

export function summary({ id, line, date, src, merges }: EventNode): EventSummary {
  const instrument = instrumentOf(src);
  return {
    id,
    line,
    date,
    written: src.old_style ? dateText(src, "date") : "",
    kind: textOf(src.kind) || "deed",
    grantor: textOf(src.grantor),
    grantee: textOf(src.grantee),
    status: textOf(src.status) || "unreviewed",
    book: textOf(instrument.book),
    page: textOf(instrument.page),
    docket: textOf(instrument.docket),
    number: textOf(instrument.number),
    type: textOf(instrument.type),
    merges: [...merges],
    documents: list(src.documents)
      .filter(isRecord)
      .map(({ path, label, pages, sha256, annotations }) => ({
        path: textOf(path),
        label: textOf(label),
        pages: (pages as number | undefined) ?? null,
        sha256: textOf(sha256),
        annotations: list(annotations).length,
      })),
  };
}

/** Newest first. Lots merged in stand one level deeper, each stretch of their chains listed once. */
export function log(graph: ChainGraph, lineId: string): LogEntry[] {
  const lineage = lineageOf(graph, lineId);
  const entries: LogEntry[] = [];
  const listed = new Set<string>();

  const walk = (id: string, until: number, depth: number, through: string | null, fork: EventNode | null): void => {
    if (depth > graph.lines.size) return;
    const line = lineOf(graph, id);
    // Lots that took in strips of one neighbour reach its chain by many ways.
    const stretch = JSON.stringify([id, fork?.id ?? until, through]);
    if (listed.has(stretch)) {
      entries.push({ type: "listed", depth, line: id });
      return;
    }
    listed.add(stretch);
    for (const { event, out } of newestFirst(graph, line, until, through, fork)) {
      if (out) {
        entries.push({ type: "exception", depth, line: id, out, event: summary(event) });
        continue;
      }
      entries.push({ type: "event", depth, line: id, event: summary(event) });
      for (const merged of event.merges) {
        entries.push({ type: "merge", depth, line: id, from: merged, event: event.id });
        walk(merged, event.key, depth + 1, null, null);
      }
    }
    if (!line.from || !line.fork || !line.start) return;
    const rejoins = depth > 0 && lineage.has(line.from);
    const { from, fork: at, start } = line;
    entries.push({ type: "split", depth, line: id, from, at: at.id, date: start.date, rejoins });
    if (!rejoins) walk(from, start.key, depth, id, at);
  };
  walk(lineId, Number.POSITIVE_INFINITY, 0, null, null);
  return entries;
}

function lineageOf(graph: ChainGraph, lineId: string): Set<string> {
  const lineage = new Set<string>();
  for (let id: string | null = lineId; id && !lineage.has(id); id = lineOf(graph, id).from) lineage.add(id);
  return lineage;
}

type Item = { event: EventNode; key: number; out?: string };

/** A line's instruments, and those by which other lots (`out`) left it. */
function newestFirst(
  graph: ChainGraph,
  line: LineNode,
  until: number,
  through: string | null,
  fork: EventNode | null,
): Item[] {
  const items: Item[] = eventsOf(line, until, fork).map((event) => ({ event, key: event.key }));
  for (const out of line.children) {
    const start = graph.lines.get(out)!.start;
    if (out === through || !start || start.key > until) continue;
    items.push({ event: graph.events.get(start.event)!, key: start.key, out });
  }
  return items.sort((a, b) => b.key - a.key || b.event.seq - a.event.seq);
}

export function diff(graph: ChainGraph, from: number | string, to: number | string): ChainDiff {
  const [low, high] = [asKey(from), asKey(to)].sort((a, b) => a - b) as [number, number];
  const between = (key: number | undefined) => key !== undefined && low < key && key <= high;
  const lines = graph.order.map((id) => graph.lines.get(id)!);
  return {
    from: keyToDate(low),
    to: keyToDate(high),
    before: checkout(graph, low),
    after: checkout(graph, high),
    events: [...graph.events.values()]
      .filter((event) => between(event.key))
      .sort((a, b) => a.seq - b.seq)
      .map(summary),
    created: lines
      .filter(({ start }) => between(start?.key))
      .map(({ id, start, from: source }) => ({ line: id, date: start!.date, from: source })),
    ended: lines
      .filter(({ end }) => between(end?.key))
      .map(({ id, end }) => ({ line: id, date: end!.date, reason: end!.reason })),
  };
}

/** How a chain's lots hang together: which split off where, and which merged into which. */
import type { ChainGraph, EventNode, LineNode } from "../types";
import { lastDayKey } from "./dates";
import type { Report } from "./issues";
import { type ReadParty, sameName } from "./parties/parties";
import { countBefore, countUpTo } from "./rows";
import { textOf } from "./text";

/** Takes each lot's `at`, the deed that carved it out, where it can be so. */
export function takeCarvedOut(graph: ChainGraph, { warning }: Report): void {
  for (const line of graph.lines.values()) {
    const at = line.src.at;
    if (!at) continue;
    const event = graph.events.get(textOf(at));
    const problem = carvingProblem(line, textOf(at), event);
    if (problem) {
      warning(`line ${line.id}`, `${problem}; it is ignored.`);
      continue;
    }
    line.at = event!;
    // Its buyer had it from then on, also where its own first deed is their sale.
    line.start = { key: event!.key, date: event!.date, event: event!.id, at: true };
  }
}

function carvingProblem(line: LineNode, at: string, event: EventNode | undefined): string {
  if (!line.from) return '"at" names where a lot split from another line, and this line splits from none';
  if (!event) return `Splits from "${textOf(line.from)}" at "${at}", which isn't a deed in this chain`;
  if (event.line !== line.from)
    return `Splits from "${textOf(line.from)}" at ${event.id}, which is on line "${event.line}"`;
  const first = line.events[0];
  if (first && event.key > first.key) {
    return `Splits at ${event.id} (${event.date}), after its own first deed (${first.date})`;
  }
  return "";
}

export function takeSplits(graph: ChainGraph, { error }: Report): void {
  for (const line of graph.lines.values()) {
    if (!line.from) continue;
    const source = graph.lines.get(line.from);
    if (source && source !== line) {
      source.children.push(line.id);
      continue;
    }
    error(
      `line ${line.id}`,
      source ? "A line cannot split from itself." : `Splits from "${textOf(line.from)}", which does not exist.`,
    );
    line.from = null;
  }
  const ended = new Set<LineNode>();
  for (const line of graph.lines.values()) {
    if (!metAgain(graph, line, ({ from }) => from, ended)) continue;
    error(`line ${line.id}`, "Its splits loop back to itself.");
    line.from = null;
  }
}

/** The first lot that the way from a lot meets twice, if it doesn't end. `ended`: the lots from where it is known to. */
function metAgain(
  { lines }: ChainGraph,
  start: LineNode,
  next: (line: LineNode) => string | null | undefined,
  ended: Set<LineNode>,
): LineNode | undefined {
  const met = new Set<LineNode>();
  let at: LineNode | undefined = start;
  while (at && !ended.has(at)) {
    if (met.has(at)) return at;
    met.add(at);
    at = lines.get(next(at) ?? "");
  }
  for (const line of met) ended.add(line);
  return undefined;
}

export function takeMerges(graph: ChainGraph, { error }: Report): void {
  for (const event of graph.events.values()) {
    for (const merged of event.merges) {
      const problem = mergeProblem(graph, event, merged);
      if (problem) {
        error(`event ${event.id}`, problem);
        continue;
      }
      graph.lines.get(merged)!.end = {
        key: event.key,
        date: event.date,
        into: event.line,
        event: event.id,
        reason: `merged into ${event.line}`,
      };
      graph.lines.get(event.line)!.mergedIn.push(merged);
    }
  }
  const ended = new Set<LineNode>();
  for (const line of graph.lines.values()) {
    const isOnLoop = metAgain(graph, line, ({ end }) => end?.into, ended) === line;
    if (isOnLoop) error(`line ${line.id}`, "Its merges loop back to itself.");
  }
}

function mergeProblem(graph: ChainGraph, event: EventNode, merged: string): string {
  const line = graph.lines.get(merged);
  const own = graph.lines.get(event.line)!;
  if (!line) return `Merges line "${merged}", which does not exist.`;
  if (line === own) return "A line cannot merge into itself.";
  if (line.end?.into) return `Line "${merged}" was already merged at event ${line.end.event}.`;
  if (line.end) {
    const reason = line.end.reason && ` (${line.end.reason})`;
    return `Line "${merged}" ended on ${line.end.date}${reason}, so it can't also be merged.`;
  }
  if (own.end?.into && own.end.key <= event.key) {
    return `Line "${own.id}" was merged into "${own.end.into}" at event ${own.end.event}, so it can't take in "${merged}".`;
  }
  if (!line.events[0] || line.events[0].key > event.key) {
    return `Line "${merged}" has no events on or before ${event.date} to merge.`;
  }
  return "";
}

/**
 * A lot that ended in a year, or a month, stood until after its last instrument of that time: people seldom know the day.
 * With no such instrument it ended as the time began, as instruments of a year are dated.
 */
export function placeEnds(graph: ChainGraph): void {
  for (const { end, events, children } of graph.lines.values()) {
    if (!end || end.into) continue;
    const left = children.map((child) => graph.lines.get(child)!.start?.key ?? 0);
    const last = left.reduce((a, b) => Math.max(a, b), events.at(-1)?.key ?? 0);
    const latest = lastDayKey(end.date);
    if (last >= end.key && last <= latest) end.key = latest;
  }
}

/** Finds the instrument at which each lot left its source, and what is dated after a lot's end. */
export function placeForks(graph: ChainGraph, { error }: Report, read: ReadParty): void {
  for (const line of graph.lines.values()) {
    const source = line.from ? graph.lines.get(line.from) : undefined;
    if (source && line.start) {
      const split = `Splits from "${source.id}" on ${line.start.date}`;
      line.fork = line.at ?? forkOf(line, source, read);
      if (!line.fork) {
        error(`line ${line.id}`, `${split}, before that line's first event (${source.events[0]?.date ?? "none"}).`);
      }
      if (source.end && source.end.key < line.start.key) {
        error(`line ${line.id}`, `${split}, after that line ended (${source.end.date}).`);
      }
    }
    const end = line.end;
    if (!end) continue;
    for (const event of line.events) {
      if (event.key <= end.key) continue;
      error(`event ${event.id}`, `Dated ${event.date}, after line ${line.id} ended (${end.date}, ${end.reason}).`);
    }
  }
}

/**
 * Where a lot is partitioned among several buyers, several deeds out of it share one date: the one whose grantee is the
 * new lot's grantor produced it.
 */
function forkOf(line: LineNode, source: LineNode, read: ReadParty): EventNode | null {
  const first = line.events[0]!;
  const events = source.events;
  const [day, after] = [countBefore(events, first.key), countUpTo(events, first.key)];
  const before = events[day - 1];
  if (day === after) return before ?? null; // nothing of that day to choose among
  const gaveIt = (event: EventNode) => sameName(event.src.grantee, first.src.grantor, read);
  for (let at = after - 1; at >= day; at--) if (gaveIt(events[at]!)) return events[at]!;
  if (before && gaveIt(before)) return before;
  for (let at = after - 1; at >= day; at--) if (events[at]!.seq < first.seq) return events[at]!;
  return before ?? events[after - 1] ?? null;
}

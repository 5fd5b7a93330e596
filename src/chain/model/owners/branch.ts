/** What a lot's land came through, as a lot that is pointed at lights up with it. */
import type { Branch, ChainGraph, EventNode, LineNode } from "../../types";
import { countUpTo } from "../rows";

/** What a lot's land came through up to a date: its own line, those it split from and those merged into it. */
export function branch(graph: ChainGraph, lineId: string, until: number): Branch {
  const found: Branch = { segs: [], events: new Set() };
  const walkedTo = new Map<string, number>();

  const walk = (id: string, upTo: number, child: boolean, fork: EventNode | null): void => {
    const line = graph.lines.get(id);
    if (!line?.start || line.start.key > upTo || walkedTo.get(id)! >= upTo) return;
    walkedTo.set(id, upTo);
    found.segs.push({ line: id, until: upTo, child });
    for (const event of eventsOf(line, upTo, fork)) {
      found.events.add(event.id);
      for (const merged of event.merges) walk(merged, event.key, false, null);
    }
    if (!line.from || !line.fork) return;
    found.segs.push({ line: id, split: true });
    walk(line.from, line.start.key, true, line.fork);
  };
  walk(lineId, until, false, null);
  return found;
}

/** A deed of the same day after the fork is of the rest of the land: it is not in the split lot's chain. */
export function eventsOf(line: LineNode, until: number, fork: EventNode | null): EventNode[] {
  if (fork) return line.events.filter((event) => event.seq <= fork.seq);
  return line.events.slice(0, countUpTo(line.events, until));
}

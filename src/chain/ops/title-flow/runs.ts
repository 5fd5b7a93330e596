/**
 * A lot's title cut into runs, each a stretch in which the lot kept its shape. A run ends at an owner from whom another
 * lot was split, before a deed that takes another lot in, and where the title parts into shares or comes together again.
 */
import { addTo } from "../../model/groups";
import type { ChainGraph, EventNode, LineNode, ShareLane } from "../../types";

export interface Run {
  /** The share it follows; null for the whole lot. */
  lane: ShareLane | null;
  /** Oldest first. None for a share whose holder never conveyed it alone. */
  deeds: EventNode[];
  /** The run it goes on from. */
  below: Run | null;
  /** The run of the shares together that this share's run ends in. */
  into: Run | null;
  /** The runs that go on from this one or take its share in. */
  next: Run[];
}

/** The lots split off at each instrument, in the file's order. */
export function splitsByFork(graph: ChainGraph): Map<EventNode, LineNode[]> {
  const splits = new Map<EventNode, LineNode[]>();
  for (const line of graph.lines.values()) {
    if (line.start && isSplit(graph, line)) addTo(splits, line.fork!, line);
  }
  return splits;
}

export function isSplit(graph: ChainGraph, { from, fork }: LineNode): boolean {
  return from !== null && graph.lines.has(from) && fork !== null;
}

/** Oldest first. */
export function runsOf(graph: ChainGraph, line: LineNode, splits: ReadonlyMap<EventNode, LineNode[]>): Run[] {
  const runs: Run[] = [];
  /** The newest run of each share. */
  const ofLane = new Map<ShareLane, Run>();
  let whole: Run | null = null;

  const begin = (lane: ShareLane | null, below: Run | null): Run => {
    const run: Run = { lane, deeds: [], below, into: null, next: [] };
    below?.next.push(run);
    runs.push(run);
    if (lane) ofLane.set(lane, run);
    return run;
  };
  /** The first share's run is gone on from, and the others join in. */
  const beginTogether = (lane: ShareLane | null, shares: readonly ShareLane[]): Run => {
    const [first, ...others] = shares.flatMap((share) => ofLane.get(share) ?? []);
    const run = begin(lane, first ?? whole);
    for (const other of others) {
      other.into = run;
      other.next.push(run);
    }
    return run;
  };
  const isCut = (run: Run, deed: EventNode) =>
    run.deeds.length > 0 && (deed.merges.some((id) => graph.lines.has(id)) || splits.has(run.deeds.at(-1)!));
  const goOn = (run: Run, deed: EventNode) => (isCut(run, deed) ? begin(run.lane, run) : run);

  for (const deed of line.events) {
    let run: Run;
    if (deed.lane) {
      const before = ofLane.get(deed.lane);
      run = before ? goOn(before, deed) : beginTogether(deed.lane, deed.joins ?? []);
    } else {
      if (deed.reunites) whole = beginTogether(null, deed.reunites);
      else whole = whole ? goOn(whole, deed) : begin(null, null);
      run = whole;
    }
    run.deeds.push(deed);
    for (const lane of deed.opens ?? []) begin(lane, run);
  }
  return runs;
}

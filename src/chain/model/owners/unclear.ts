/** Papers of which nobody can tell whether they are deeds, while that decides who owns a lot. */
import type { ChainGraph, EventNode, EventRecord, LineNode } from "../../types";
import { instrumentOf } from "../document";
import { countUpTo } from "../rows";
import { textOf } from "../text";
import { type Held, holdingAfter } from "./holders";
import { earlierThan } from "./walk";

/** The question, in the same words wherever it is asked. */
export const askWhatItIs = (event: EventRecord): string =>
  `Is "${textOf(instrumentOf(event).type)}" a deed? Corvane can't tell. Choose its kind under Instrument, or write "deed" or "notice" into its type.`;

/** The newest such paper on which it hangs whether a lot is still its holders', or theirs at all. */
export function unclearFor(
  graph: ChainGraph,
  line: LineNode,
  holders: readonly Held[],
  key: number,
): EventNode | undefined {
  const latest = line.events[countUpTo(line.events, key) - 1] ?? line.fork;
  if (!latest) return undefined;
  const deeds = new Set(holders.map(({ event }) => event));
  const oldest = Math.min(...holders.map(({ event }) => event.seq));
  for (const event of earlierThan(graph, line, { seq: latest.seq + 1 })) {
    if (event.seq < oldest) return undefined;
    if (event.unclear && deeds.has(holdingAfter(event).event)) return event;
  }
  return undefined;
}

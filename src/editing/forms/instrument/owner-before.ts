/** Who held a lot before an instrument or a date: a deed's grantor is filled in from it, and compared with it. */
import { Chain, textOf } from "../../../chain";
import type { ChainGraph, LineNode } from "../../../chain/types";

/**
 * The grantee of the last instrument before the one at `index` that names any: a recorded plan changes no owner. Where
 * the lot's own instruments name none, the land was still the lot's it split from. An instrument dated before the split
 * (`key` is its date's) was vested in whoever held that lot then.
 */
function granteeBefore(graph: ChainGraph, lot: LineNode, index: number, key = Number.POSITIVE_INFINITY): string {
  let line: LineNode | undefined = lot;
  let end = index;
  // A chain with errors may go round in a circle.
  for (let lots = graph.lines.size + 1; line && lots > 0; lots--) {
    const named = line.events.slice(0, Math.max(0, end)).findLast(({ src }) => textOf(src.grantee).trim());
    if (named) return textOf(named.src.grantee);
    const { from, fork }: LineNode = line;
    line = from && fork ? graph.lines.get(from) : undefined;
    if (line) end = Math.min(line.events.indexOf(fork!) + 1, countUpTo(line, key));
  }
  return "";
}

/** The lot's owner as of a date; empty where that can't be told. */
export function ownerBefore(graph: ChainGraph | null | undefined, lotId: string, date: string): string {
  const lot = graph?.lines.get(lotId);
  const key = Chain.dateKey(date);
  return lot && key > 0 ? granteeBefore(graph!, lot, countUpTo(lot, key), key) : "";
}

/** Who could convey by an instrument of the chain: where it merges lots, also the owners of those. */
export function ownersBeforeEvent(graph: ChainGraph | null | undefined, id: string): string[] {
  const event = graph?.events.get(id);
  const lot = graph?.lines.get(event?.line ?? "");
  if (!event || !lot) return [];
  const owner = granteeBefore(graph!, lot, lot.events.indexOf(event), event.key);
  const others = event.merges.length ? Chain.vestedOwners(graph!, event).map(({ name }) => name) : [];
  return [owner, ...others].filter(Boolean);
}

const countUpTo = ({ events }: LineNode, key: number) => events.filter((event) => event.key <= key).length;

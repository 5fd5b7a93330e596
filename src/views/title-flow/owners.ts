/** Which of a sheet's rows is the owner on a date. */
import { Chain } from "../../chain";
import type { ChainGraph, OwnerNode } from "../../chain/types";
import type { CurrentOwners, RowRecord, SheetRecord } from "./context";
import { type FlowChain, holderNode, isNamed } from "./reading";

export function ownersOn(graph: ChainGraph, date: number): CurrentOwners {
  const lots = new Map<string, OwnerNode>();
  const shares = new Map<string, OwnerNode>();
  // Who is known by a mortgage alone held the land before it.
  const nodeOf = (event: string) => {
    const held = graph.events.get(event)?.holding;
    return held?.event.id === event ? held.node : `after:${event}`;
  };
  for (const lot of Chain.checkout(graph, date)) {
    lots.set(lot.line, nodeOf(lot.event));
    for (const { lane, event } of lot.shares ?? []) shares.set(lane, nodeOf(event));
  }
  return { lots, shares };
}

/** Each holder of an undivided share owns the lot, not just whoever took theirs last. */
export function ownerRow<Row extends RowRecord>(
  chain: FlowChain,
  { sh, since, until, rows }: Pick<SheetRecord, "sh" | "since" | "until"> & { rows: readonly Row[] },
  { lots, shares }: CurrentOwners,
  date: number,
): Row | undefined {
  if (date < since || date >= until) return undefined;
  const owner = sh.share ? shares.get(sh.share.lane) : lots.get(sh.line);
  return rows.find(
    ({ r, key }) => key <= date && r.type === "owner" && !isNamed(r) && holderNode(chain, sh, r) === owner,
  );
}

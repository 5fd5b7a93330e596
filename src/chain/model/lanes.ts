/** Lots held in undivided shares: each share's own line of owners. */
import type {
  ChainDoc,
  ChainGraph,
  EventNode,
  EventRecord,
  GatheredShares,
  LineNode,
  PartSale,
  ShareLane,
  VestedOwner,
} from "../types";

export function shareLanes(graph: ChainGraph): void {
  throw new Error("not built yet");
}

/**
 * `before` may be left out or null. When given it needs both `key` and `seq`, the same pair by
 * which `evidenceReader` puts events in order.
 */
export function laneHolder(
  lane: ShareLane,
  before?: { key: number; seq: number } | null,
): VestedOwner & { event: EventNode } {
  throw new Error("not built yet");
}

/**
 * Takes a `key` without a `seq`, so a caller can't tell apart two events of one key here.
 */
export function lanesAt(line: LineNode, key: number): ShareLane[] {
  throw new Error("not built yet");
}

export function isTaking(event: EventRecord): boolean {
  throw new Error("not built yet");
}

export function conveysNoLand(event: EventRecord): boolean {
  throw new Error("not built yet");
}

/**
 * Takes the document and not the graph, so a caller needs no built chain.
 */
export function partSales(doc: ChainDoc): PartSale[] {
  throw new Error("not built yet");
}

export function gatheredShares(doc: ChainDoc): GatheredShares[] {
  throw new Error("not built yet");
}

import { known } from "../live";
import { listed } from "../lots/lotmodel";
import type { LotShape } from "../types";
import type { LotsLayer } from "./records";

export type Prefix = "m" | "l" | "lot";

/** A longer number can't be counted on from: one more may be the same number. */
const MOST_DIGITS = 15;

/**
 * Gives a change its new ids. They come after the highest in use, not into its gaps, and leave out those that a deed's
 * words name: what was deleted must not come back as something else.
 */
export function newIds(layer: LotsLayer, namedIds: () => ReadonlySet<string>): (prefix: Prefix) => string {
  const named = namedIds();
  const counts = new Map<Prefix, { taken: Set<string>; next: number }>();

  return function nextId(prefix) {
    const count = known(counts, prefix, () => {
      const taken = new Set(idsOf(layer, prefix));
      return { taken, next: 1 + highest(taken, prefix) };
    });
    while (count.taken.has(prefix + count.next) || named.has(prefix + count.next)) count.next++;
    return prefix + count.next++;
  };
}

function idsOf(layer: LotsLayer, prefix: Prefix): string[] {
  if (prefix === "lot") return listed(layer.lots).map(lotId);
  return listed<{ id: string }>(prefix === "m" ? layer.monuments : layer.lines).map(({ id }) => String(id));
}

function highest(ids: Iterable<string>, prefix: Prefix): number {
  let most = 0;
  for (const id of ids) {
    const digits = id.startsWith(prefix) ? id.slice(prefix.length) : "";
    if (digits.length <= MOST_DIGITS && /^\d+$/.test(digits)) most = Math.max(most, Number(digits));
  }
  return most;
}

/** Lots go by their lot of the chain of title; a file written by hand may call that by a number. */
export const lotId = ({ line }: LotShape) => String(line ?? "");

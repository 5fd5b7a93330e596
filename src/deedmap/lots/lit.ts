import type { MapState } from "../state";
import type { LotKind } from "../types";

export type Lit = Record<LotKind, ReadonlySet<string>> & {
  /** Lots lit from another window: they may have been part of a bigger one then. */
  inside: ReadonlySet<string>;
};

/** What of a layer is lit: from another window, under the pointer, or because its card is open. */
export function litIn({ lotHighlight, lotHover, lotCard }: MapState, layer: string): Lit {
  const lit = { monument: new Set<string>(), line: new Set<string>(), parcel: new Set<string>() };
  for (const id of lotHighlight?.ids ?? []) lit[lotHighlight!.kind].add(id);
  const inside = new Set(lit.parcel);
  for (const hit of [lotHover, lotCard]) if (hit?.layer === layer) lit[hit.kind].add(hit.id);
  return { ...lit, inside };
}

export const NOTHING_LIT: Lit = { monument: new Set(), line: new Set(), parcel: new Set(), inside: new Set() };

import { counted, isRecord, listOf, recordOf, together } from "../../src/base";

/** A map's layers. */
export interface Layers {
  /** By their ids. */
  names: ReadonlyMap<unknown, string>;
  /** How many of each of `DRAWN` are on them all. */
  drawn: readonly number[];
}

const DRAWN = ["monument", "line", "lot"];

export function layersOf(map: unknown): Layers {
  const layers = listOf(recordOf(map).layers).filter(isRecord);
  return {
    names: new Map(layers.map(({ id, name }) => [id, String(name || id).slice(0, 100)])),
    drawn: DRAWN.map((kind) => layers.reduce((sum, layer) => sum + listOf(layer[`${kind}s`]).length, 0)),
  };
}

/** What a save did to a map's layers, or else to what is drawn on them; none where there is as much as before. */
export function layersChanged(before: Layers, after: Layers): string | undefined {
  const removed = missingIn(after, before);
  const added = missingIn(before, after);
  if (removed && added) return `Removed ${removed} and added ${added}`;
  return removed ? `Removed ${removed}` : added && `Added ${added}`;
}

function missingIn(others: Layers, { names, drawn }: Layers): string | undefined {
  const [first, ...more] = [...names].filter(([id]) => !others.names.has(id)).map(([, name]) => name);
  if (first) return more.length ? `${more.length + 1} layers` : `the layer "${first}"`;
  const missing = drawn.map((count, at) => count - others.drawn[at]!);
  return together(missing.flatMap((count, at) => (count > 0 ? counted(count, DRAWN[at]!) : []))) || undefined;
}

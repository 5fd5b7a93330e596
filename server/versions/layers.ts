import { isRecord, listOf, recordOf } from "../../src/base";

/** A map's layers by their ids, each with its name. */
export type Layers = ReadonlyMap<unknown, string>;

export function layersOf(map: unknown): Layers {
  const layers = listOf(recordOf(map).layers).filter(isRecord);
  return new Map(layers.map(({ id, name }) => [id, String(name || id).slice(0, 100)]));
}

/** What a save did to a map's layers; none where they are the same ones. */
export function layersChanged(before: Layers, after: Layers): string | undefined {
  const removed = counted(missingIn(after, before));
  const added = counted(missingIn(before, after));
  if (removed && added) return `Removed ${removed} and added ${added}`;
  return removed ? `Removed ${removed}` : added && `Added ${added}`;
}

const missingIn = (others: Layers, layers: Layers): string[] =>
  [...layers].filter(([id]) => !others.has(id)).map(([, name]) => name);

const counted = ([first, ...more]: string[]): string | undefined =>
  more.length ? `${more.length + 1} layers` : first && `the layer "${first}"`;

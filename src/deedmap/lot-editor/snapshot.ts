import type { MapLayer } from "../types";

/** What a step does to one layer. */
export interface LayerChange {
  id: string;
  /** Of one that is taken off the map, its place in the list of layers. */
  row?: number;
  /** Those of its fields that the step may change, as text; null where the map didn't have it. */
  before: string | null;
  after: string | null;
}

const RECORDS = ["monuments", "lines", "lots"];

/** Its records are all that drawing changes: its name or its place may change between two steps. */
export const snapshot = (layer: MapLayer, fields: readonly string[] = RECORDS): string =>
  JSON.stringify(Object.fromEntries(fields.map((field) => [field, layer[field] ?? null])));

export const isAs = (layer: MapLayer, text: string): boolean => snapshot(layer, Object.keys(JSON.parse(text))) === text;

/** Gives the layer back what it held, in place. */
export function putIn(layer: MapLayer, text: string): MapLayer {
  Object.assign(layer, JSON.parse(text));
  for (const [field, value] of Object.entries(layer)) if (value === null) delete layer[field];
  return layer;
}

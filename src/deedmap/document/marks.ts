import { listed } from "../lots/lotmodel";
import type { MapDoc, MapMarks } from "../types";

/**
 * What a map held, as a short mark for each of its parts: its layers in their order, and its facts. It tells whose change
 * a part is as well as the map itself would, and hundreds of them can be kept.
 */
export const marksOf = ({ layers, ...facts }: MapDoc): MapMarks => [
  ...Object.entries(facts).flatMap(([name, fact]) => marked(factKey(name), fact)),
  ...listed(layers).flatMap((layer) => marked(layerKey(layer.id), layer)),
];

export const factKey = (name: string) => `fact ${name}`;
export const layerKey = (id: string) => `${LAYER}${id}`;
const LAYER = "layer ";

/** The map's layers in their order. */
export const layersIn = (marks: MapMarks): string[] => marks.map(([key]) => key).filter((key) => key.startsWith(LAYER));

/** Whether two maps hold the same. In which order their facts were written down doesn't count. */
export function isSame(one: MapMarks, other: MapMarks): boolean {
  if (one.length !== other.length || layersIn(one).join() !== layersIn(other).join()) return false;
  const marks = new Map(other);
  return one.every(([key, mark]) => marks.get(key) === mark);
}

/** What JSON leaves out isn't part of the map. */
function marked(key: string, part: unknown): MapMarks {
  const text = JSON.stringify(part);
  return text === undefined ? [] : [[key, markOf(text)]];
}

/** Two sums of 32 bits and the length: no two texts of a map will ever share them. */
function markOf(text: string): string {
  let [one, two] = [0x811c9dc5, 0x41c6ce57];
  for (let at = 0; at < text.length; at++) {
    const letter = text.charCodeAt(at);
    one = Math.imul(one ^ letter, 0x01000193);
    two = Math.imul(two ^ letter, 0x9e3779b1);
  }
  return [text.length, one >>> 0, two >>> 0].map((sum) => sum.toString(36)).join(".");
}

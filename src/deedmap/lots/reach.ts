import type { Feet, MapLayer } from "../types";
import { lotModel } from "./lotmodel";

/**
 * The points that a layer's picture reaches to, in its own feet. While lots are edited, lines that are no lot's yet are drawn
 * too. A line that only ties a lot's corner to a mark counts for nothing: that may lie miles off.
 */
export function lotsReach(layer: MapLayer, isEdited: boolean): Feet[] {
  const { lots, lines, monuments } = lotModel(layer);
  const outlines = lots.flatMap(({ ring }) => ring);
  if (lots.length && !isEdited) return outlines;
  const corners = new Set(lots.flatMap(({ corners }) => corners ?? []));
  const drawn = [...lines.values()];
  const [once, often] = [new Set<string>(), new Set<string>()];
  for (const end of drawn.flatMap(({ from, to }) => [from, to])) (once.has(end) ? often : once).add(end);
  const ties = (corner: string, mark: string) => corners.has(corner) && !corners.has(mark) && !often.has(mark);
  const own = drawn.filter(({ from, to }) => !ties(from, to) && !ties(to, from));
  const ends = new Set(own.flatMap(({ from, to }) => [from, to]));
  return [...outlines, ...[...monuments.values()].filter(({ id }) => ends.has(id)).map(({ at }) => at)];
}

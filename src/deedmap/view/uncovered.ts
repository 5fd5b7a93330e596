import type { Insets } from "../types";
import { meet, type Sight } from "./sight";

/**
 * The insets to fit something with: those given, unless a panel would lie over it there. Then the ones with the most room
 * of all that leave each panel at an edge of the map. `placed` is where it lies within those given.
 */
export function uncovered(
  given: Insets,
  panels: readonly Sight[],
  { w, h }: { w: number; h: number },
  placed: Sight,
): Insets {
  if (!panels.some((panel) => meet(panel, placed))) return given;
  let ways = [given];
  for (const panel of panels)
    ways = ways.flatMap((way) => [
      { ...way, top: Math.max(way.top, panel.y1) },
      { ...way, right: Math.max(way.right, w - panel.x0) },
      { ...way, bottom: Math.max(way.bottom, h - panel.y0) },
      { ...way, left: Math.max(way.left, panel.x1) },
    ]);
  const [wide, high] = [placed.x1 - placed.x0, placed.y1 - placed.y0];
  const room = ({ left, top, right, bottom }: Insets) => Math.min((w - left - right) / wide, (h - top - bottom) / high);
  return ways.reduce((best, way) => (room(way) > room(best) ? way : best));
}

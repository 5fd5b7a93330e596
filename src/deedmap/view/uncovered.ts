import type { Insets } from "../types";

/** In pixels of the map, from its upper left corner. */
export interface ScreenBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * The insets to fit something with: those given, unless a panel would lie over it there. Then the ones with the most room
 * of all that leave each panel at an edge of the map. `placed` is where it lies within those given.
 */
export function uncovered(
  given: Insets,
  panels: readonly ScreenBox[],
  { w, h }: { w: number; h: number },
  placed: ScreenBox,
): Insets {
  if (!panels.some((panel) => overlap(panel, placed))) return given;
  let ways = [given];
  for (const panel of panels)
    ways = ways.flatMap((way) => [
      { ...way, top: Math.max(way.top, panel.bottom) },
      { ...way, right: Math.max(way.right, w - panel.left) },
      { ...way, bottom: Math.max(way.bottom, h - panel.top) },
      { ...way, left: Math.max(way.left, panel.right) },
    ]);
  const [wide, high] = [placed.right - placed.left, placed.bottom - placed.top];
  const room = ({ left, top, right, bottom }: Insets) => Math.min((w - left - right) / wide, (h - top - bottom) / high);
  return ways.reduce((best, way) => (room(way) > room(best) ? way : best));
}

const overlap = (one: ScreenBox, other: ScreenBox): boolean =>
  one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;

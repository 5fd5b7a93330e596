import type { MapView, Placement } from "../../types";
import { boxOf, type Sight } from "../../view/sight";
import { mapToSheet } from "../../view/transform";
import { cornersOf } from "../frame";

/** A small pan must need no new picture. */
const MARGIN = 0.25;

/** The part of a sheet that the canvas shows, and some more on each side, in its own units from its top left; null where it shows none. */
export function rectInSight(
  { w = 0, h = 0 }: { w?: number; h?: number },
  placement: Placement,
  { e, n, k }: MapView,
  canvas: { w: number; h: number },
  margin = MARGIN,
): Sight | null {
  const [east, north] = [canvas.w / 2 / k, canvas.h / 2 / k];
  const corners = cornersOf([e - east, n - north, e + east, n + north]);
  const seen = boxOf([corners.map((at) => mapToSheet(placement, { w, h }, ...at))]);
  const [x0, x1] = within(seen.x0, seen.x1, w, margin);
  const [y0, y1] = within(seen.y0, seen.y1, h, margin);
  return x0 < x1 && y0 < y1 ? { x0, y0, x1, y1 } : null;
}

function within(least: number, greatest: number, most: number, margin: number): [number, number] {
  const more = margin * (greatest - least);
  return [Math.max(0, least - more), Math.min(most, greatest + more)];
}

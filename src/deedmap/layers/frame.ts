import type { LoadEntry } from "../state";
import type { Feet, MapLayer, Placement } from "../types";

/** A loaded file's extent in its layer's own feet. */
export type LayerFrame = readonly [west: number, south: number, east: number, north: number];

export function frameOf(
  { type }: MapLayer,
  { w = 0, h = 0, dxf, dd }: LoadEntry,
  { scale }: Placement,
): LayerFrame | null {
  if (type === "raster") {
    const half = (scale || 1) / 2;
    return [-w * half, -h * half, w * half, h * half];
  }
  if (type === "cad" && dxf?.bounds) {
    const size = scale || dxf.feetPerUnit || 1;
    const { x0, y0, x1, y1 } = dxf.bounds;
    return [x0 * size, y0 * size, x1 * size, y1 * size];
  }
  if (type === "descdraw" && dd?.bounds) return [dd.bounds.minE, dd.bounds.minN, dd.bounds.maxE, dd.bounds.maxN];
  return null;
}

/** Top left, top right, bottom right, bottom left. */
export const cornersOf = ([west, south, east, north]: LayerFrame): Feet[] => [
  [west, north],
  [east, north],
  [east, south],
  [west, south],
];

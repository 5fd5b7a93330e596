import type { Pixel } from "../types";

/** A part of the canvas, in its pixels. */
export interface Sight {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export const meet = (a: Sight, b: Sight) => a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1;

/** What these points reach over. */
export function boxOf(rings: readonly (readonly Pixel[])[]): Sight {
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity };
  for (const ring of rings)
    for (const [x, y] of ring) {
      if (x < box.x0) box.x0 = x;
      if (x > box.x1) box.x1 = x;
      if (y < box.y0) box.y0 = y;
      if (y > box.y1) box.y1 = y;
    }
  return box;
}

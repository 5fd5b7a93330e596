/** A part of the canvas, in its pixels. */
export interface Sight {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export const meet = (a: Sight, b: Sight) => a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1;

import type { Pixel } from "../types";

/** The even-odd rule: a point in a hole or in a crossing's second turn is outside. */
export function insidePoly(x: number, y: number, points: readonly Pixel[]): boolean {
  let inside = false;
  let [xj, yj] = points.at(-1) ?? [0, 0];
  for (const [xi, yi] of points) {
    if (yi > y !== yj > y && x < xi + ((xj - xi) * (y - yi)) / (yj - yi)) inside = !inside;
    [xj, yj] = [xi, yi];
  }
  return inside;
}

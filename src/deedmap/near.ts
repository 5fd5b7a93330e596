import type { Pixel } from "./types";

type Place = readonly number[];

/** As far as two places are apart, in feet or in pixels. */
export const distance = (a: Place, b: Place) => Math.hypot(a[0]! - b[0]!, a[1]! - b[1]!);

export const middle = (a: Place, b: Place): Pixel => [(a[0]! + b[0]!) / 2, (a[1]! + b[1]!) / 2];

export function distToSeg(x: number, y: number, a: Place, b: Place): number {
  const [dx, dy] = [b[0]! - a[0]!, b[1]! - a[1]!];
  const square = dx * dx + dy * dy;
  const along = square ? Math.min(1, Math.max(0, ((x - a[0]!) * dx + (y - a[1]!) * dy) / square)) : 0;
  return Math.hypot(x - a[0]! - along * dx, y - a[1]! - along * dy);
}

export interface Near<Feature> {
  feature: Feature;
  distance: number;
}

/** The nearest within reach, and the first of those that are as near. */
export function nearestOf<Feature>(
  features: Iterable<Feature>,
  reach: number,
  distanceTo: (feature: Feature) => number,
): Near<Feature> | null {
  let found: Near<Feature> | null = null;
  for (const feature of features) {
    const distance = distanceTo(feature);
    if (distance <= reach && (!found || distance < found.distance)) found = { feature, distance };
  }
  return found;
}

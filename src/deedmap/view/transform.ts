import type { Bounds, Feet, MapView, Pixel, Placement } from "../types";

/** A canvas transform: x' = a·x + c·y + e, y' = b·x + d·y + f. */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

type Place = Pick<Placement, "rotation"> & { e?: number; n?: number };
type Size = { w: number; h: number };

/** A layer's own feet to map feet. A positive rotation turns the layer clockwise. */
export function localToMap({ e = 0, n = 0, rotation = 0 }: Place, u: number, v: number): [e: number, n: number] {
  const turn = (rotation * Math.PI) / 180;
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  return [e + u * cos + v * sin, n - u * sin + v * cos];
}

export function mapToLocal({ e = 0, n = 0, rotation = 0 }: Place, E: number, N: number): [u: number, v: number] {
  const turn = (rotation * Math.PI) / 180;
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  return [(E - e) * cos - (N - n) * sin, (E - e) * sin + (N - n) * cos];
}

type Sheet = Place & { scale?: number };

/** A point of a placed sheet, counted from its top left corner, downwards. The placement is the sheet's middle. */
export function sheetToMap(placement: Sheet, { w, h }: Size, u: number, v: number): [e: number, n: number] {
  const scale = placement.scale || 1;
  return localToMap(placement, (u - w / 2) * scale, (h / 2 - v) * scale);
}

export function mapToSheet(placement: Sheet, { w, h }: Size, e: number, n: number): [u: number, v: number] {
  const scale = placement.scale || 1;
  const [u, v] = mapToLocal(placement, e, n);
  return [u / scale + w / 2, h / 2 - v / scale];
}

/** The smallest box in map feet around points of a layer's own; null around none. */
export function boundsOf(points: Iterable<Feet>, placement: Place): Bounds | null {
  const box = { minE: Infinity, minN: Infinity, maxE: -Infinity, maxN: -Infinity };
  for (const [u, v] of points) {
    const [e, n] = localToMap(placement, u, v);
    box.minE = Math.min(box.minE, e);
    box.minN = Math.min(box.minN, n);
    box.maxE = Math.max(box.maxE, e);
    box.maxN = Math.max(box.maxN, n);
  }
  return box.minE <= box.maxE ? box : null;
}

/** The transform that draws a layer's own feet, north up and counted from `origin`, on the canvas. */
export function layerMatrix(view: MapView, { w, h }: Size, placement: Place, [u, v]: Feet = [0, 0]): Matrix {
  const [e, n] = localToMap(placement, u, v);
  const turn = ((placement.rotation ?? 0) * Math.PI) / 180;
  const cos = Math.cos(turn) * view.k;
  const sin = Math.sin(turn) * view.k;
  return [cos, sin, sin, -cos, (e - view.e) * view.k + w / 2, h / 2 - (n - view.n) * view.k];
}

/** First `second`, then `first`, as the canvas joins its transforms. */
export const joined = (first: Matrix, second: Matrix): Matrix => {
  const [a, b, c, d, e, f] = first;
  const [p, q, r, s, x, y] = second;
  return [a * p + c * q, b * p + d * q, a * r + c * s, b * r + d * s, a * x + c * y + e, b * x + d * y + f];
};

export function inverse([a, b, c, d, e, f]: Matrix): Matrix {
  const size = a * d - b * c;
  return [d / size, -b / size, -c / size, a / size, (c * f - d * e) / size, (b * e - a * f) / size];
}

export const apply = ([a, b, c, d, e, f]: Matrix, x: number, y: number): Pixel => [
  a * x + c * y + e,
  b * x + d * y + f,
];

import type { Coordinates } from "./types";

export interface FitPair {
  /** A map point, already in grid units. */
  local: Coordinates;
  grid: Coordinates;
}

export interface Fit {
  /** Turns map azimuths clockwise, in degrees. */
  rotation: number;
  scale: number;
  center: FitPair;
  /** What each grid point has over its fitted place, in the order of the pairs. */
  residuals: Coordinates[];
  rms: number;
}

/** Lays map points onto their grid coordinates by least squares, every pair counting alike. */
export function fitPoints(pairs: readonly FitPair[], { scale: letScale = false } = {}): Fit {
  if (pairs.length < 2) throw new Error("Tie at least two points.");
  const center: FitPair = {
    local: middle(pairs.map(({ local }) => local)),
    grid: middle(pairs.map(({ grid }) => grid)),
  };
  const around = pairs.map(({ local, grid }) => [...less(local, center.local), ...less(grid, center.grid)] as const);
  const along = sum(around.map(([x, y, X, Y]) => x * X + y * Y));
  const across = sum(around.map(([x, y, X, Y]) => y * X - x * Y));
  const spread = sum(around.map(([x, y]) => x * x + y * y));
  if (spread === 0) throw new Error("The tied map points are all in the same place.");

  const r = Math.atan2(across, along);
  const c = letScale ? Math.hypot(along, across) / spread : 1;
  const residuals = around.map(
    ([x, y, X, Y]): Coordinates => [
      X - c * (x * Math.cos(r) + y * Math.sin(r)),
      Y - c * (-x * Math.sin(r) + y * Math.cos(r)),
    ],
  );
  const rms = Math.sqrt(sum(residuals.map(([dX, dY]) => dX * dX + dY * dY)) / pairs.length);
  return { rotation: (r * 180) / Math.PI, scale: c, center, residuals, rms };
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
const less = ([x, y]: Coordinates, [x0, y0]: Coordinates): Coordinates => [x - x0, y - y0];
const middle = (points: Coordinates[]): Coordinates => [
  sum(points.map(([x]) => x)) / points.length,
  sum(points.map(([, y]) => y)) / points.length,
];

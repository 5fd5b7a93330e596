import type { Nadcon5Table, ShiftGrid } from "./types";

/** Shifts that bend gently, like the real ones: what the interpolation must give back exactly, between nodes too. */
export const bentShift = (lon: number, lat: number) => ({
  dlat: 0.5 + 0.02 * (lat - 40) + 0.001 * (lon + 100) ** 2,
  dlon: -1.5 + 0.05 * (lon + 100) + 0.002 * (lat - 40) ** 2,
});

type Shift = (lon: number, lat: number) => { dlat: number; dlon: number };

export function shiftGrid(lon0: number, lat0: number, step: number, w: number, h: number, shift: Shift): ShiftGrid {
  const nodes = new DataView(new ArrayBuffer(w * h * 8));
  for (let row = 0; row < h; row++) {
    for (let column = 0; column < w; column++) {
      const { dlat, dlon } = shift(lon0 + column * step, lat0 - row * step);
      nodes.setFloat32((row * w + column) * 8, dlat, true);
      nodes.setFloat32((row * w + column) * 8 + 4, dlon, true);
    }
  }
  return { lon0, lat0, step, w, h, data: Buffer.from(nodes.buffer).toString("base64") };
}

/** Small stand-ins for the grids, laid out as the real ones: the second crosses the 180th meridian. */
export const GRIDS: Nadcon5Table = {
  conus: shiftGrid(-110, 50, 0.5, 41, 41, bentShift),
  alaska: shiftGrid(172, 60, 0.5, 41, 21, () => ({ dlat: -3, dlon: -9 })),
};

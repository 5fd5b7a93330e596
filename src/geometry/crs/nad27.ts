import { decodeBytes } from "../decode-bytes";
import type { Coordinates, Nadcon5Table, ShiftGrid } from "./types";

/** NAD83 less NAD27 at a place, in arc-seconds, longitude east positive. */
export interface Shift {
  dlat: number;
  dlon: number;
}

export interface DecodedGrid extends Omit<ShiftGrid, "data"> {
  name: string;
  /** Each node's latitude and longitude shift. */
  nodes: Float32Array;
}

class ShiftError extends Error {
  constructor(
    readonly code: "grids" | "outside",
    message: string,
  ) {
    super(message);
  }
}

export function decodeGrids(table: Nadcon5Table): DecodedGrid[] {
  return Object.entries(table).map(([name, { lon0, lat0, step, w, h, data }]: [string, ShiftGrid]) => {
    const view = decodeBytes(data);
    const nodes = Float32Array.from({ length: w * h * 2 }, (_, i) => view.getFloat32(i * 4, true));
    return { name, lon0, lat0, step, w, h, nodes };
  });
}

/** A NAD27 position on NAD83. */
export function from27(grids: readonly DecodedGrid[], lon: number, lat: number): Coordinates {
  const { dlat, dlon } = shiftAt(grids, lon, lat) ?? outside();
  return [lon + dlon / 3600, lat + dlat / 3600];
}

/** A NAD83 position on NAD27. The shift is known by NAD27 position, so the answer is closed in on. */
export function to27(grids: readonly DecodedGrid[], lon: number, lat: number): Coordinates {
  let x = lon;
  let y = lat;
  for (let pass = 0; pass < 6; pass++) {
    const { dlat, dlon } = shiftAt(grids, x, y) ?? shiftAtEdge(grids, x, y) ?? outside();
    const nextX = lon - dlon / 3600;
    const nextY = lat - dlat / 3600;
    if (nextX === x && nextY === y) break; // every further pass would give the same
    x = nextX;
    y = nextY;
  }
  return [x, y];
}

function outside(): never {
  throw new ShiftError("outside", "That place is outside NADCON5's NAD27 grids (the lower 48 and Alaska).");
}

function shiftAt(grids: readonly DecodedGrid[], lon: number, lat: number): Shift | null {
  for (const grid of grids) {
    const shift = shiftIn(grid, lon, lat);
    if (shift) return shift;
  }
  return null;
}

/** Biquadratic between the nine nodes around the nearest one, as NADCON5 itself does. */
function shiftIn({ lon0, lat0, step, w, h, nodes }: DecodedGrid, lon: number, lat: number): Shift | null {
  const x = eastOf(lon0, lon) / step;
  const y = (lat0 - lat) / step;
  if (!(y >= 0 && x <= w - 1 && y <= h - 1)) return null;
  const column = Math.min(Math.max(Math.floor(x + 0.5) - 1, 0), w - 3);
  const row = Math.min(Math.max(Math.floor(y + 0.5) - 1, 0), h - 3);
  const tx = x - column;
  const ty = y - row;
  const north = (row * w + column) * 2;
  const middle = north + w * 2;
  const south = middle + w * 2;
  const dlat = quadratic(ty, alongRow(nodes, north, tx), alongRow(nodes, middle, tx), alongRow(nodes, south, tx));
  const dlon = quadratic(
    ty,
    alongRow(nodes, north + 1, tx),
    alongRow(nodes, middle + 1, tx),
    alongRow(nodes, south + 1, tx),
  );
  return Math.abs(dlat) <= 1000 && Number.isFinite(dlon) ? { dlat, dlon } : null; // else the grid has no data here
}

function eastOf(west: number, lon: number): number {
  const degrees = lon - west;
  // The remainder costs more than the rest of a shift, and almost no place needs it.
  return degrees >= 0 && degrees < 360 ? degrees : ((degrees % 360) + 360) % 360;
}

const alongRow = (nodes: Float32Array, at: number, t: number) =>
  quadratic(t, nodes[at]!, nodes[at + 2]!, nodes[at + 4]!);

/** Through three values at 0, 1 and 2. */
const quadratic = (t: number, f0: number, f1: number, f2: number) =>
  f0 + t * (f1 - f0) + ((t * (t - 1)) / 2) * (f2 - 2 * f1 + f0);

const EDGE_MARGIN = 0.002; // degrees

/** A place just inside a grid on NAD27 may lie just outside it on NAD83. */
function shiftAtEdge(grids: readonly DecodedGrid[], lon: number, lat: number): Shift | null {
  for (const grid of grids) {
    const west = grid.lon0;
    const east = west + (grid.w - 1) * grid.step;
    const north = grid.lat0;
    const south = north - (grid.h - 1) * grid.step;
    const x = lon < west - 180 ? lon + 360 : lon > east + 180 ? lon - 360 : lon;
    const heldX = Math.min(Math.max(x, west), east);
    const heldY = Math.min(Math.max(lat, south), north);
    if (Math.abs(x - heldX) > EDGE_MARGIN || Math.abs(lat - heldY) > EDGE_MARGIN) continue;
    const shift = shiftIn(grid, heldX, heldY);
    if (shift) return shift;
  }
  return null;
}

/** Keeps the grids once they are fetched, and fetches them once for everybody who waits. */
export function createGridStore(fetchTable: () => Promise<Nadcon5Table | undefined>) {
  let table: Nadcon5Table | undefined;
  let decoded: DecodedGrid[] | undefined;
  let loading: Promise<boolean> | undefined;

  async function fetchOnce(): Promise<boolean> {
    try {
      table = await fetchTable();
      return table !== undefined;
    } catch {
      loading = undefined; // the network may be back at the next call
      return false;
    }
  }

  return {
    ready: () => table !== undefined,
    load(): Promise<boolean> {
      loading ??= fetchOnce();
      return loading;
    },
    grids(): DecodedGrid[] {
      if (!table) throw new ShiftError("grids", "NAD27 needs the NADCON5 grids, which aren't loaded yet.");
      decoded ??= decodeGrids(table);
      return decoded;
    },
  };
}

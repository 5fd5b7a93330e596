import { get, UNIT } from "./catalogue";
import { convergence, fromGrid, toGrid, toNad27, toNad83 } from "./convert";
import { flatEarth } from "./flat-earth";
import type { CoordinateSystem, Coordinates, Geo, GeoFrame, GeoPlacement } from "./types";

export const FOOT = 0.3048; // meters in a map foot, when the project doesn't say

/** The conversions of a placed map, or null for a map that isn't placed in a system known here. */
export function place(geo: Geo | GeoFrame | null | undefined, mPerFt?: number): GeoPlacement | null {
  if (!geo?.crs || !geo.anchor) return null;
  const system = get(geo.crs);
  if (!system) return null;
  return system.kind === "geographic"
    ? onTangentPlane(system, geo, mPerFt || FOOT)
    : onGrid(system, geo, mPerFt || FOOT);
}

function onGrid(system: CoordinateSystem, { anchor, units, rotation, scale }: GeoFrame, mPerFt: number): GeoPlacement {
  const { turn, turnBack } = turning(rotation);
  const size = (scale || 1) * (mPerFt / UNIT[units || "m"]); // grid units in a map foot
  const placement: GeoPlacement = {
    system,
    toGrid(e, n) {
      const [x, y] = turn(e - anchor.e, n - anchor.n);
      return [anchor.E + size * x, anchor.N + size * y];
    },
    toLocal(E, N) {
      const [x, y] = turnBack((E - anchor.E) / size, (N - anchor.N) / size);
      return [anchor.e + x, anchor.n + y];
    },
    toLonLat: (e, n) => fromGrid(system.id, ...placement.toGrid(e, n), units),
    toLocalLL: (lon, lat) => placement.toLocal(...toGrid(system.id, lon, lat, units)),
    trueNorth: (e, n) => convergence(system.id, ...placement.toLonLat(e, n)) - (rotation || 0),
  };
  return placement;
}

/** Longitude and latitude have no grid: the map lies on a plane that touches the earth at the anchor. */
function onTangentPlane(system: CoordinateSystem, { anchor, rotation, scale }: GeoFrame, mPerFt: number): GeoPlacement {
  const nad27 = "nad27" in system;
  const [lon0, lat0] = nad27 ? toNad83(anchor.E, anchor.N) : [anchor.E, anchor.N];
  const { turn, turnBack } = turning(rotation);
  const plane = flatEarth(lon0, lat0, mPerFt * (scale || 1));
  const placement: GeoPlacement = {
    system,
    toLonLat: (e, n) => plane.toLonLat(...turn(e - anchor.e, n - anchor.n)),
    toLocalLL(lon, lat) {
      const [x, y] = turnBack(...plane.toLocalLL(lon, lat));
      return [anchor.e + x, anchor.n + y];
    },
    toGrid(e, n) {
      const position = placement.toLonLat(e, n);
      return nad27 ? toNad27(...position) : position;
    },
    trueNorth: () => 0 - (rotation || 0),
    toLocal: (E, N) => placement.toLocalLL(...(nad27 ? toNad83(E, N) : ([E, N] satisfies Coordinates))),
  };
  return placement;
}

/** Map directions to the system's, clockwise by the rotation, and back. */
function turning(rotation = 0) {
  const r = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(r), Math.sin(r)];
  return {
    turn: (x: number, y: number): Coordinates => [x * cos + y * sin, -x * sin + y * cos],
    turnBack: (x: number, y: number): Coordinates => [x * cos - y * sin, x * sin + y * cos],
  };
}

import type { Coordinates, GeoPlacement } from "./types";

/** A plane that touches the earth at a point, as far as a map reaches. `size` is the meters in one of its units. */
export function flatEarth(lon0: number, lat0: number, size: number): Pick<GeoPlacement, "toLonLat" | "toLocalLL"> {
  const phi = (lat0 * Math.PI) / 180;
  const mLon = 111412.84 * Math.cos(phi) - 93.5 * Math.cos(3 * phi); // meters in a degree
  const mLat = 111132.92 - 559.82 * Math.cos(2 * phi) + 1.175 * Math.cos(4 * phi);
  return {
    toLonLat: (e, n): Coordinates => [lon0 + (e * size) / mLon, lat0 + (n * size) / mLat],
    toLocalLL: (lon, lat): Coordinates => [(shortWay(lon - lon0) * mLon) / size, ((lat - lat0) * mLat) / size],
  };
}

/** In the Aleutians, a point across the 180th meridian is near, not a whole turn away. */
const shortWay = (degrees: number): number => degrees - 360 * Math.sign(degrees) * Number(Math.abs(degrees) > 180);

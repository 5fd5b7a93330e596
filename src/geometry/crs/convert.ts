import proj4, { type Converter } from "proj4";
import { get, UNIT } from "./catalogue";
import { createGridStore, from27, to27 } from "./nad27";
import { loadNadcon5 } from "./tables";
import type { CombinedScale, CoordinateSystem, Coordinates, GridUnit } from "./types";

interface Conversion {
  /** None for longitude and latitude: they need no projection. */
  projection: Converter | null;
  nad27: boolean;
}

// Making a converter reads two definitions; a map's every point asks for the same one.
const conversions = new Map<string, Conversion>();
const nadcon5 = createGridStore(loadNadcon5);

export const loadGrids = (): Promise<boolean> => nadcon5.load();
export const gridsReady = (): boolean => nadcon5.ready();
export const needsGrids = (id: string): boolean => isNad27(get(id));

const isNad27 = (system: CoordinateSystem | null) => system !== null && "nad27" in system;

export const toNad27 = (lon: number, lat: number): Coordinates => to27(nadcon5.grids(), lon, lat);
export const toNad83 = (lon: number, lat: number): Coordinates => from27(nadcon5.grids(), lon, lat);

/** A NAD83 position in a system's coordinates. NAD83 and WGS84 are taken as one datum. */
export function toGrid(id: string, lon: number, lat: number, unit?: GridUnit): Coordinates {
  const { projection, nad27 } = conversionFor(id);
  const position: Coordinates = nad27 ? toNad27(lon, lat) : [lon, lat];
  if (!projection) return position;
  const grid = projection.forward(position);
  const meters = UNIT[unit || "m"];
  grid[0] /= meters; // in place: a map converts its points by the million
  grid[1] /= meters;
  return grid;
}

/** A system's coordinates as a NAD83 position. */
export function fromGrid(id: string, E: number, N: number, unit?: GridUnit): Coordinates {
  const { projection, nad27 } = conversionFor(id);
  const meters = UNIT[unit || "m"];
  const [lon, lat] = projection ? projection.inverse([E * meters, N * meters]) : [E, N];
  return nad27 ? toNad83(lon, lat) : [lon, lat];
}

function conversionFor(id: string): Conversion {
  const known = conversions.get(id) ?? makeConversion(id);
  if (!known) throw new Error(`Unknown coordinate system ${id}`);
  return known;
}

function makeConversion(id: string): Conversion | null {
  const system = get(id);
  if (!system) return null;
  const nad27 = isNad27(system);
  const source = nad27 ? "+proj=longlat +ellps=clrk66 +no_defs" : "+proj=longlat +datum=NAD83 +no_defs";
  const conversion = { nad27, projection: system.kind === "geographic" ? null : proj4(source, system.proj4) };
  conversions.set(id, conversion);
  return conversion;
}

const GRS80 = { a: 6378137, f: 1 / 298.257222101 };
const CLARKE_1866 = { a: 6378206.4, f: (6378206.4 - 6356583.8) / 6378206.4 };
const SMALL_STEP = 0.0001; // degrees, about 10 m

/** The grid azimuth of true north at a NAD83 position, in degrees. */
export function convergence(id: string, lon: number, lat: number): number {
  const at = projectedAround(id, lon, lat);
  if (!at) return 0;
  const [x, y] = at.project(0, 0);
  const [x2, y2] = at.project(0, SMALL_STEP);
  return (Math.atan2(x2 - x, y2 - y) * 180) / Math.PI;
}

/** Grid distance over distance on the ellipsoid at a NAD83 position. */
export function pointScale(id: string, lon: number, lat: number): number {
  const at = projectedAround(id, lon, lat);
  if (!at) return 1;
  const [x, y] = at.project(0, 0);
  const [x2, y2] = at.project(SMALL_STEP, 0);
  const { a, f } = at.nad27 ? CLARKE_1866 : GRS80;
  const phi = (at.lat * Math.PI) / 180;
  const nu = a / Math.sqrt(1 - f * (2 - f) * Math.sin(phi) ** 2);
  return Math.hypot(x2 - x, y2 - y) / (nu * Math.cos(phi) * ((SMALL_STEP * Math.PI) / 180));
}

/** The projection near a position, on the system's own datum; none for longitude and latitude. */
function projectedAround(id: string, lon: number, lat: number) {
  const { projection, nad27 } = conversions.get(id) ?? makeConversion(id) ?? {};
  if (!projection) return null;
  const [x, y] = nad27 ? toNad27(lon, lat) : [lon, lat];
  const project = (east: number, north: number): Coordinates => projection.forward([x + east, y + north]);
  return { lat: y, nad27, project };
}

/** Distance on the ellipsoid over distance at a height above it, in meters. */
export function elevationFactor(lat: number, h: number): number {
  const e2 = GRS80.f * (2 - GRS80.f);
  const w = 1 - e2 * Math.sin((lat * Math.PI) / 180) ** 2;
  const meridian = (GRS80.a * (1 - e2)) / w ** 1.5;
  const primeVertical = GRS80.a / Math.sqrt(w);
  const R = Math.sqrt(meridian * primeVertical);
  return R / (R + h);
}

/** Takes distances measured on the ground to the grid. Elevation and geoid height are in meters. */
export function combinedScale(id: string, lon: number, lat: number, elevation?: number, geoid?: number): CombinedScale {
  const k = pointScale(id, lon, lat);
  const ef = elevationFactor(lat, (Number(elevation) || 0) + (Number(geoid) || 0));
  return { k, ef, csf: k * ef };
}

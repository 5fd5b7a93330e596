/*
 * Proposes coordinate systems for a place from whatever is known of it: position, state, county or
 * only some of these. Candidates are gathered from the strongest evidence to the weakest, and a
 * system found twice keeps its first place. The box helpers let longitudes be compared across the
 * 180th meridian.
 */
import { list } from "./catalogue";
import type { Box, CoordinateSystem, LowDistortion, StatePlane83 } from "./types";

/** What is known of a place. */
export interface Locality {
  lon?: number | null;
  lat?: number | null;
  /** The state's postal code. */
  st?: string | null;
  county?: string | null;
}

/** The systems that fit a place, best first. */
export function suggest({ lon, lat, st, county }: Locality): string[] {
  const state = st?.toUpperCase();
  // Without a state every system stays in. With one, systems that carry no `st` drop out.
  const systems = list().filter((system) => !state || ("st" in system && system.st === state));
  const zones = systems.filter((system) => system.kind === "spcs83");
  const local = systems.filter((system) => system.kind === "ldp");
  const named = countyName(county);
  // An unknown county is the empty string and must match nothing.
  const hasCounty = ({ counties }: CoordinateSystem & { counties: string[] }) =>
    named !== "" && counties.some((name) => name.toLowerCase() === named);
  const hasPoint = isNumber(lon) && isNumber(lat);

  const found: CoordinateSystem[] = [...zones.filter(hasCounty)];
  // Zones whose box holds the point follow the county's, nearest axis first. The state's remaining
  // zones come after them.
  if (hasPoint) found.push(...nearestAxis(zones, lon, lat));
  if (state) found.push(...zones);
  found.push(...local.filter(hasCounty));
  if (hasPoint) found.push(...smallest(local, lon, lat).slice(0, 2));
  const ids = found.map(({ id }) => id);
  if (isNumber(lon)) ids.push(`utm:nad83:${utmZone(lon)}`);
  // A set keeps the order of first insertion, so the ranking survives.
  return [...new Set(ids)];
}

const isNumber = (value: unknown): value is number => Number.isFinite(value);

/**
 * "Penobscot County" becomes "penobscot", to be compared with the lower-cased names.
 */
const countyName = (county?: string | null) =>
  (county ?? "")
    .toLowerCase()
    .replace(/\s(county|parish|borough)\s*$/, "")
    .trim();

/**
 * -69 gives floor(111 / 6) + 1 = 19. Longitude 180 would give 61 and is held at 60.
 */
export const utmZone = (lon: number): number => Math.min(60, Math.max(1, Math.floor((lon + 180) / 6) + 1));

function nearestAxis(zones: StatePlane83[], lon: number, lat: number): StatePlane83[] {
  const around = zones.filter(({ bbox }) => holds(bbox, lon, lat));
  return sortedBy(around, (zone) => axisDistance(zone, lon, lat));
}

function smallest(systems: LowDistortion[], lon: number, lat: number): LowDistortion[] {
  const around = systems.filter(({ bbox }) => holds(bbox, lon, lat));
  // Square degrees, which serve only for ranking.
  return sortedBy(around, ({ bbox }) => {
    const [west, south, east, north] = unrolled(bbox);
    return (east - west) * (north - south);
  });
}

const sortedBy = <T>(items: T[], size: (item: T) => number): T[] =>
  items
    .map((item) => ({ item, size: size(item) }))
    .sort((a, b) => a.size - b.size)
    .map(({ item }) => item);

function holds(bbox: Box, lon: number, lat: number): boolean {
  const [west, south, east, north] = unrolled(bbox);
  const x = besideBox(bbox, lon);
  return x >= west && x <= east && lat >= south && lat <= north;
}

/** A box as one stretch of longitudes: one that crosses the 180th meridian ends beyond 180. */
export const unrolled = ([west, south, east, north]: Box): Box => [west, south, west > east ? east + 360 : east, north];

/** A longitude counted as `unrolled` counts the box's. */
export const besideBox = ([west, , east]: Box, lon: number): number => (west > east && lon < 0 ? lon + 360 : lon);

/** How far a point lies from a zone's axis, for the zone's size: where two zones overlap, the smaller fits better. */
function axisDistance({ proj4, bbox }: StatePlane83, lon: number, lat: number): number {
  const [west, south, east, north] = unrolled(bbox);
  const x = besideBox(bbox, lon);
  const lat1 = parameter(proj4, "lat_1");
  const lon0 = parameter(proj4, "lon_0");
  if (proj4.includes("+proj=lcc") && lat1 !== null) {
    // Halfway between the two standard parallels, or the single one where `lat_2` is missing.
    const axis = (lat1 + (parameter(proj4, "lat_2") ?? lat1)) / 2;
    return Math.abs(lat - axis) / Math.max(0.1, north - south);
  }
  if (proj4.includes("+proj=tmerc") && lon0 !== null) return Math.abs(lon - lon0) / Math.max(0.1, east - west);
  // Any other projection is ranked by the distance from the middle of its box. The floor of 0.1
  // keeps a very small box from dividing by almost nothing.
  const off = Math.hypot(x - (west + east) / 2, lat - (south + north) / 2);
  return off / Math.max(0.1, Math.hypot(east - west, north - south));
}

function parameter(proj4: string, name: string): number | null {
  // Finds 44.5 in "+lat_1=44.5"; null means that the parameter isn't there, which differs from
  // zero.
  const found = proj4.match(new RegExp(`\\+${name}=(-?[\\d.]+)`));
  return found ? Number(found[1]) : null;
}

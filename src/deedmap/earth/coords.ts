import { atRest } from "../../base";
import { flatEarth, loadCorvaneCRS, loadedCRS } from "../../geometry";
import type { CoordinateSystems, GeoPlacement, PlacedGeo } from "../../geometry/types";
import type { MapContext } from "../context";
import { ftM } from "../format";
import type { Coords } from "../parts";
import type { Feet, GeoRecord } from "../types";

// A placed map needs the systems' code, and a NAD27 one shift grids: both are loaded once, for every map on the page.
const redraws = new Set<() => void>();
let askedAt = Number.NEGATIVE_INFINITY;
const ASK_AGAIN_MS = 30_000;

export function create(map: MapContext) {
  redraws.add(() => {
    map.draw();
    map.inspector.render();
    map.lotEditor?.followLocation();
  });

  void atRest().then(() => load(""));

  async function ready(): Promise<boolean> {
    const crs = map.st.doc?.geo?.crs;
    if (!crs || (await systemsFor(crs))) return true;
    map.deps.toast(
      `${whyNot()}, which couldn't be loaded here: the map is placed by its origin's latitude and longitude for now.`,
      true,
    );
    return false;
  }

  return { ready } satisfies Coords;
}

/** A map in its coordinate system, with all that is known of the systems. */
export interface Placed extends GeoPlacement {
  crs: CoordinateSystems;
  /** The point that the location is tied to, in map feet. The map's origin may lie hundreds of miles off. */
  land: Feet;
}

/** Null for a map in no coordinate system, or in none that works yet: then its origin must do. */
export function placement(geo: GeoRecord | null | undefined, foot = ftM()): Placed | null {
  if (!geo?.crs) return null;
  const crs = usable(geo.crs);
  if (!crs) {
    // Painting asks on every frame.
    if (performance.now() - askedAt >= ASK_AGAIN_MS) void load(geo.crs);
    return null;
  }
  const placed = onEarth(() => crs.place(geo as PlacedGeo, foot)); // what this catalogue refuses still has its origin
  return placed && { ...placed, crs, land: [geo.anchor!.e, geo.anchor!.n] }; // null without an anchor
}

/** Null for a point so far off that a projection can't undo it. */
export function onEarth<Found>(find: () => Found): Found | null {
  try {
    return find();
  } catch {
    return null;
  }
}

/** For the moment until the systems' code is here: what would then jump to its place isn't drawn yet. */
export function isOnItsWay(geo: GeoRecord): boolean {
  return !!geo.crs && !loadedCRS() && !placement(geo);
}

function usable(id: string): CoordinateSystems | null {
  const crs = loadedCRS();
  return crs?.needsGrids(id) && !crs.gridsReady() ? null : crs;
}

/** The coordinate systems, once positions can be worked out in this one; null where what it needs can't be loaded. */
export const systemsFor = (id: string): CoordinateSystems | Promise<CoordinateSystems | null> => usable(id) ?? load(id);

/** What it takes to move a map from one location to the other. Rejects where that can't be fetched. */
export async function systemsBetween(one?: GeoRecord, other?: GeoRecord): Promise<CoordinateSystems | null> {
  const ids = [one, other].flatMap((geo) => geo?.crs ?? []);
  if (!ids.length || JSON.stringify(one) === JSON.stringify(other)) return null;
  await Promise.all(ids.map(systemsFor)); // a copy may have no NAD27 grids
  return loadCorvaneCRS();
}

/** What a system that isn't ready lacks, as the beginning of a sentence. */
export const whyNot = (): string =>
  loadedCRS() ? "NAD27 needs NADCON5's grids" : "Coordinate systems need their tables";

/** For every map on the page: those that waited are drawn again. */
async function load(id: string): Promise<CoordinateSystems | null> {
  askedAt = Number.POSITIVE_INFINITY; // until it's known how this load ends
  const lacking = loadCorvaneCRS().then(async (crs) => (usable(id) || (await crs.loadGrids()) ? crs : null));
  const loaded = await lacking.catch(() => null);
  askedAt = performance.now();
  if (loaded) for (const redraw of redraws) redraw();
  return loaded;
}

/** A map that is known by its origin alone lies flat about it. */
const earthOf = (geo: GeoRecord, foot: number) => placement(geo, foot) ?? flatEarth(geo.lon, geo.lat, foot);

export function localToGeo(geo: GeoRecord, e: number, n: number, foot = ftM()): { lat: number; lon: number } {
  const [lon, lat] = earthOf(geo, foot).toLonLat(e, n);
  return { lat, lon };
}

export function geoToLocal(geo: GeoRecord, lat: number, lon: number, foot = ftM()): { e: number; n: number } {
  const [e, n] = earthOf(geo, foot).toLocalLL(lon, lat);
  return { e, n };
}

import type { CoordinateSystems } from "./systems";

/**
 * Coordinate systems: which there are, conversions between them, and placing a map in one. The zones' tables and the
 * projections weigh as much as a third of the page, so they come after it. Host pages and the console find them in these two
 * objects, once they are here; all else gets them from `loadCorvaneCRS`, or from whoever has them.
 */
export const CorvaneCRS = {};
export const CorvaneCRSData = {};

let here: CoordinateSystems | null = null;

/** For what is shown at once, with or without them. */
export const loadedCRS = (): CoordinateSystems | null => here;

/** Rejects where the code can't be fetched. Called again, it tries again. */
export async function loadCorvaneCRS(): Promise<CoordinateSystems> {
  if (here) return here;
  const { data, systems } = await import("./systems");
  Object.defineProperties(CorvaneCRSData, Object.getOwnPropertyDescriptors(data)); // read when first asked
  here = Object.assign(CorvaneCRS, systems);
  return here;
}

/** Every system's .prj text in meters, by id. Only shapefile exports need it. */
export async function loadCorvaneCRSPrj(): Promise<Record<string, string>> {
  const { default: texts } = await import("../data/prj.json");
  return texts;
}

import type { data, systems } from "./systems";

/**
 * Coordinate systems: which there are, conversions between them, and placing a map in one. The zones' tables and the
 * projections weigh as much as a third of the page, so they come after it: until `loadCorvaneCRS` has resolved, these two
 * objects are empty.
 */
export const CorvaneCRS = {} as typeof systems;
export const CorvaneCRSData = {} as typeof data;

export const hasCorvaneCRS = (): boolean => "place" in CorvaneCRS;

/** Rejects where the code can't be fetched. Called again, it tries again. */
export async function loadCorvaneCRS(): Promise<void> {
  if (hasCorvaneCRS()) return;
  const { data, systems } = await import("./systems");
  Object.defineProperties(CorvaneCRSData, Object.getOwnPropertyDescriptors(data)); // read when first asked
  Object.assign(CorvaneCRS, systems);
}

/** Every system's .prj text in meters, by id. Only shapefile exports need it. */
export async function loadCorvaneCRSPrj(): Promise<Record<string, string>> {
  const { default: texts } = await import("../data/prj.json");
  return texts;
}

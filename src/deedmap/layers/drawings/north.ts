import type { MapContext } from "../../context";
import { trueNorth } from "../../earth/north";
import type { Feet, MapLayer } from "../../types";
import { localToMap } from "../../view/transform";

/** The middle of a deed drawing in map feet; null while it lies nowhere. */
export function middleOf(map: MapContext, layer: MapLayer): Feet | null {
  const at = map.placing.placementOf(layer);
  const bounds = map.st.cache.get(layer.id)?.dd?.bounds;
  if (!at) return null;
  const { minE, minN, maxE, maxN } = bounds ?? { minE: 0, minN: 0, maxE: 0, maxN: 0 };
  return localToMap(at, (minE + maxE) / 2, (minN + maxN) / 2);
}

/**
 * Draws a deed's compass bearings by true north, where the map's own is another. How far they lie apart is kept with the
 * layer: a map that is placed anew must not turn a drawing under the lots that were traced from it.
 */
export function turnToNorth(map: MapContext, layer: MapLayer): void {
  const turn = northFor(map, layer) ?? layer.true_north;
  if (turn) layer.true_north = turn;
  else delete layer.true_north;
  const entry = map.st.cache.get(layer.id);
  if (entry?.solve) entry.dd = entry.solve(layer);
}

/**
 * How far true north lies clockwise of the map's own where a drawing is; null while that can't be told. How the layer itself is
 * turned is its user's choice.
 */
export function northFor(map: MapContext, layer: MapLayer): number | null {
  const { geo } = map.st.doc!;
  const { e, n } = geo?.anchor ?? { e: 0, n: 0 };
  return trueNorth(geo, { at: middleOf(map, layer) ?? [e, n] });
}

import type { MapContext } from "../context";
import { type LayerChange, snapshot } from "../lot-editor/snapshot";
import type { MapLayer } from "../types";
import { nameOf } from "./layer";

/** Where a layer lies, and how that was found. */
const PLACE = ["placement", "locked", "placed_by", "suggested_placement", "calibration", "tie"];

const noting = new WeakSet<MapContext>();

/**
 * Asked for before layers are moved or taken off the map: Undo takes that back, with whatever else moves by the same press,
 * as the lots do that are tied to a sheet.
 */
export function noteStep(map: MapContext, verb: "Position" | "Unlock" | "Remove", layer: MapLayer): void {
  if (noting.has(map)) return;
  noting.add(map);
  const { doc } = map.st;
  const before = doc!.layers.map((layer, row) => ({ layer, row, place: snapshot(layer, PLACE) }));
  queueMicrotask(() => {
    noting.delete(map);
    const changes = before.flatMap(({ layer, row, place }): LayerChange[] => {
      const { id } = layer;
      if (!doc!.layers.includes(layer)) return [{ id, row, before: snapshot(layer, Object.keys(layer)), after: null }];
      const now = snapshot(layer, PLACE);
      return now === place ? [] : [{ id, before: place, after: now }];
    });
    if (changes.length) map.lotEditor?.recordLayers(`${verb} ${nameOf(layer)}`, changes);
  });
}

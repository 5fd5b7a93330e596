import { recordOf } from "../../../base";
import { changed } from "../../calibrate/card/record";
import type { MapLayer, Placement } from "../../types";
import { rounded, significant } from "./rounding";

/**
 * Puts a layer where a hand wants it. What was measured of a sheet's size or turn is so no more once a hand gave it another:
 * `how` says so in words, also of a sheet that nobody measured.
 */
export function putByHand(layer: MapLayer, { e, n, rotation = 0, scale }: Placement, how?: string): void {
  const { size_method, feet_per_unit, rotation_method, north_bearing } = recordOf(layer.calibration);
  const before = { scale: feet_per_unit, rotation: 0, ...layer.suggested_placement, ...layer.placement };
  const isSized = !!how || (!!(size_method ?? feet_per_unit) && scale !== before.scale);
  const isTurned = !!(rotation_method || north_bearing !== undefined) && rotation !== before.rotation;
  if (isSized || isTurned) {
    const methods = { ...(isSized && { size_method: "rough" }), ...(isTurned && { rotation_method: "rough" }) };
    const note = how ?? `${isSized ? "sized" : "turned"} by eye as it was positioned`;
    const patch = { ...methods, method: "manual", ambiguous: true, ambiguous_note: note };
    Object.assign(layer, changed(layer, { e, n, rotation, scale }, patch, new Date().toISOString()));
    return;
  }
  layer.placement = { ...layer.placement, e: rounded(e), n: rounded(n), rotation: rounded(rotation) };
  if (layer.type !== "descdraw") layer.placement.scale = significant(scale!);
}

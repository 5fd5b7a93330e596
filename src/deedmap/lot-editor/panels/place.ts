import { CorvaneUnits } from "../../../geometry";
import { placement } from "../../earth/coords";
import { isNear, milesOff } from "../../earth/points/cad-grid";
import type { Feet, GeoRecord, Placement } from "../../types";
import { localToMap, mapToLocal } from "../../view/transform";

/** A layer's places as people read and type them. */
interface PlaceNumbers {
  unit: "ft" | "m" | "ch";
  /** East and north of a place in the layer's own feet. */
  of(at: Feet): Feet;
  /** The place, in the layer's own feet, that has these numbers. */
  at(numbers: Feet): Feet;
  /** Why a place isn't moved there; null where it can be. */
  problem(from: Feet, to: Feet): string | null;
}

/** The numbers that stand under the map's pointer: the coordinate system's where the map is placed in one, else the map's own. */
export function placeNumbers(geo: GeoRecord | undefined, place: Partial<Placement>): PlaceNumbers {
  const placed = placement(geo);
  const grid = placed?.system.kind === "geographic" ? null : placed;
  const size = CorvaneUnits.toUnit(1);
  const { toGrid, toLocal } = grid ?? {
    toGrid: (e: number, n: number): Feet => [e * size, n * size],
    toLocal: (east: number, north: number): Feet => [east / size, north / size],
  };
  const isFar = (at: Feet) => !!grid && !isNear(grid, localToMap(place, ...at));
  return {
    unit: grid ? unitOf(geo!) : CorvaneUnits.typedUnit(),
    of: (at) => toGrid(...localToMap(place, ...at)),
    at: (numbers) => mapToLocal(place, ...toLocal(...numbers)),
    problem: (from, to) =>
      // What lies far off already may come back one number at a time.
      grid && isFar(to) && !isFar(from)
        ? `In ${grid.crs.short(grid.system.id)} that lies ${Math.round(milesOff(grid, localToMap(place, ...to)))} miles from the map. Nothing was moved.`
        : null,
  };
}

const unitOf = ({ units = "m" }: GeoRecord) => (units === "m" ? "m" : "ft");

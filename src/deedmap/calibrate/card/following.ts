import type { MapLayer, Placement } from "../../types";
import { isTied } from "../tie";
import type { SheetMap } from "../types";
import type { MovedLots } from "./state";

/** Lots tied to a sheet go where it goes. A change that is taken back gives them back too. */
export interface Followers {
  /** Those that the change moved, once it is made. */
  moved(): MovedLots[];
}

const partsOf = ({ placement, tie }: MapLayer) => ({ placement, tie });
const textOf = (layer: MapLayer) => JSON.stringify(partsOf(layer));

/** To be asked for before the change. */
export function followers(deedmap: SheetMap, sheet: MapLayer): Followers {
  const tied = (deedmap.doc?.layers ?? []).filter((layer) => isTied(layer, sheet));
  const before = tied.map((layer) => ({ text: textOf(layer), parts: structuredClone(partsOf(layer)) }));
  return {
    moved: () =>
      tied.flatMap((layer, i) => {
        const after = textOf(layer);
        return after === before[i]!.text ? [] : [{ id: layer.id, before: before[i]!.parts, after }];
      }),
  };
}

/** Takes back what a change did to lots. Those that somebody changed since stay. */
export function takeBack(deedmap: SheetMap, lots: readonly MovedLots[], sheetIsBack: () => boolean): boolean {
  const layers = deedmap.doc?.layers ?? [];
  const same = lots.filter(({ id, after }) => layers.some((layer) => layer.id === id && textOf(layer) === after));
  if (!sheetIsBack()) return false; // where it still has a place, they follow it there
  for (const { id, before } of same) deedmap.updateLayer(id, before);
  return true;
}

/** Where a sheet lies, and how that was found. */
export const stateOf = ({ placement, calibration, locked }: MapLayer): string =>
  JSON.stringify([placement, calibration, locked]);

/** To what is saved of a placement. */
export const isSamePlace = (a: Placement, b: Placement): boolean =>
  Math.abs(a.e - b.e) < 1e-6 &&
  Math.abs(a.n - b.n) < 1e-6 &&
  Math.abs((a.rotation ?? 0) - (b.rotation ?? 0)) < 1e-6 &&
  Math.abs((a.scale || 1) / (b.scale || 1) - 1) < 1e-9;

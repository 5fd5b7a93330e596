import { known } from "../../live";
import type { Feet, MapLayer } from "../../types";
import { localToMap } from "../../view/transform";
import { isPlaced, listed } from "../lotmodel";

/** One parcel of a town's or county's GIS, in map feet. */
export interface GisParcel {
  id: string;
  ring: Feet[];
}

interface Kept {
  monuments: unknown;
  count: number;
  place: string;
  parcels: GisParcel[];
}

// Kept with the layer's record, which a map that is opened or reloaded has anew.
const kept = new WeakMap<MapLayer, Kept>();

/** The same list until the layer is moved or its monuments change in number. */
export function gisParcels(layer: MapLayer): readonly GisParcel[] {
  const { monuments, placement } = layer;
  const count = monuments?.length ?? 0;
  const place = `${placement?.e} ${placement?.n} ${placement?.rotation}`;
  const known = kept.get(layer);
  if (known && known.monuments === monuments && known.count === count && known.place === place) return known.parcels;
  const parcels = parcelsOf(layer);
  kept.set(layer, { monuments, count, place, parcels });
  return parcels;
}

const CORNER = /^g(\d+)_(\d+)$/;

/** The monuments' ids say which corner of which parcel each is; a name may end in the parcel's own id. */
function parcelsOf({ monuments, placement }: MapLayer): GisParcel[] {
  const found = new Map<number, { id: string; corners: { vertex: number; at: Feet }[] }>();
  for (const monument of listed(monuments)) {
    const [, parcel, vertex] = (isPlaced(monument) && CORNER.exec(monument.id)) || [];
    if (!parcel) continue;
    const corner = { vertex: Number(vertex), at: localToMap(placement ?? {}, ...monument.at) };
    const begun = () => ({ id: ownId(monument.name) || `parcel ${parcel}`, corners: [] });
    known(found, Number(parcel), begun).corners.push(corner);
  }
  return [...found.values()]
    .filter(({ corners }) => corners.length >= 3)
    .map(({ id, corners }) => ({ id, ring: corners.sort((a, b) => a.vertex - b.vertex).map(({ at }) => at) }));
}

const ownId = (name = "") => /\(([^()]*)\)\s*$/.exec(name)?.[1];

import type { BoundaryLine, MapLayer, Monument } from "../../src/deedmap/types";
import { chanceFrom } from "./random";

export type Ring = [e: number, n: number][];

/** A town's parcels as its GIS has them, block beside block: of four to seven corners, 120 feet or so across. */
export function townParcels(count: number, seed = 1): Ring[] {
  const chance = chanceFrom(seed);
  const across = Math.ceil(Math.sqrt(count));
  const stake = Array.from({ length: (across + 1) ** 2 }, (_, i): [number, number] => [
    PARCEL_FT * (i % (across + 1)) + chance.number(30),
    PARCEL_FT * Math.floor(i / (across + 1)) + chance.number(30),
  ]);
  return Array.from({ length: count }, (_, i) => {
    const at = i + Math.floor(i / across);
    const [sw, se, ne, nw] = [at, at + 1, at + across + 2, at + across + 1].map((place) => stake[place]!) as Ring;
    const bends = Array.from({ length: chance.whole(4) }, (_, bend, part = (bend + 1) / 5): Ring[number] => [
      sw![0] + (se![0] - sw![0]) * part,
      sw![1] + (se![1] - sw![1]) * part + chance.number(4),
    ]);
    return [sw!, ...bends, se!, ne!, nw!];
  });
}

export const PARCEL_FT = 120;

/** The parcels as a map keeps them: a point for each corner, and the lines between. */
export function gisLayer(parcels: readonly Ring[]): MapLayer {
  const monuments: Monument[] = [];
  const lines: BoundaryLine[] = [];
  for (const [parcel, ring] of parcels.entries()) {
    for (const [corner, at] of ring.entries()) {
      const id = `g${parcel}_${corner}`;
      monuments.push({ id, name: `Corner ${corner + 1} (${parcel})`, at });
      lines.push({ id: `e${parcel}_${corner}`, from: id, to: `g${parcel}_${(corner + 1) % ring.length}` });
    }
  }
  return { id: "gis", type: "lots", source: "gis", name: "Town parcels", visible: true, monuments, lines };
}

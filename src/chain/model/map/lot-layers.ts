import type { Fields, MapDoc } from "../../types";
import { records } from "../text";

export function lotLayers(deedmap: MapDoc | null | undefined): Fields[] {
  return records(deedmap?.layers).filter((layer) => layer.type === "lots");
}

/** The town's parcels and survey marks: no deed describes their lines. */
const REFERENCE = ["gis", "ngs"];

export function jobLots(deedmap: MapDoc | null | undefined): Fields[] {
  return lotLayers(deedmap).filter(({ source }) => !REFERENCE.includes(source as string));
}

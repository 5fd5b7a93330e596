/// <reference types="vite/client" />
import zones from "../data/zones.json?raw";
import type { LowDistortion, Nadcon5Table, StatePlane27, StatePlane83 } from "./types";

type Row<System> = Omit<System, "kind" | "name" | "nad27">;

export interface ZoneTable {
  /** The version of PROJ that the table came from. */
  proj: string;
  /** `area` describes where a zone is used; nothing reads it. */
  spcs83: (Row<StatePlane83> & { area: string })[];
  spcs27: Row<StatePlane27>[];
  ldp: Row<LowDistortion>[];
}

let parsed: ZoneTable | undefined;

function table(): ZoneTable {
  parsed ??= JSON.parse(zones) as ZoneTable;
  return parsed;
}

const KEYS = ["proj", "spcs83", "spcs27", "ldp"] as const;

/** Read when first asked: a page that never places a map only carries the text. */
export const CorvaneCRSData = Object.defineProperties(
  {} as ZoneTable,
  Object.fromEntries(KEYS.map((key) => [key, { get: () => table()[key], enumerable: true }])),
);

/** The NAD27 grids, made by scripts/geodata.mjs; a copy built without it has none. */
export async function loadNadcon5(): Promise<Nadcon5Table | undefined> {
  const [load] = Object.values(import.meta.glob<Nadcon5Table>("../data/generated/nadcon5.json", { import: "default" }));
  return load?.();
}

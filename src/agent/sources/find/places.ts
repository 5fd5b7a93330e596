// The places files lie beside the page. They say where land records are kept, and are only read.
import { fetchFile } from "../../../base";

export interface PlacesIndex {
  states: [code: string, name: string, hasDeeds?: unknown, hasMaps?: unknown][];
}

/** Identifiers and references are text: they are matched with the lists' values. */
export type County = [id: string, name: string, deeds?: string | null, maps?: string[]];
export type Town = [
  id: string,
  short: string,
  name: string,
  county: string,
  deeds?: string | null,
  maps?: string | null,
];

/** Who keeps the records: "municipal" each town, "state" one office for all; anything else each county. */
export interface Places {
  code: string;
  name: string;
  counties: County[];
  places: Town[];
  deeds_level?: string;
  tax_map_level?: string;
  offices: Record<string, Office>;
}

export interface Office {
  name: string;
  url?: string;
  login?: string;
  playbook?: string;
  status?: string;
  verified_at?: string;
}

const files = new Map<string, unknown>();

/** Read once for the page's life, and at once where it was read; one that fails is read again at its next use. */
export function placesFile<T>(name: string): T | Promise<T> {
  if (files.has(name)) return files.get(name) as T | Promise<T>;
  const reading = read(name);
  files.set(name, reading);
  reading.then(
    (file) => files.set(name, file),
    () => files.delete(name),
  );
  return reading as Promise<T>;
}

/** Null where it can't be had. */
export function placesIndex(): PlacesIndex | Promise<PlacesIndex | null> {
  const index = placesFile<PlacesIndex>("index");
  return index instanceof Promise ? index.catch(() => null) : index;
}

async function read(name: string): Promise<unknown> {
  const answer = await fetchFile(`places/${encodeURIComponent(name)}.json`);
  if (!answer.ok) throw new Error(`The list of places isn't here (${answer.status}).`);
  return answer.json();
}

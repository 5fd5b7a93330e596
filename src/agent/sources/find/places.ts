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

const files = new Map<string, Promise<unknown>>();

/** Read once for the page's life; one that fails is read again at its next use. */
export function placesFile<T>(name: string): Promise<T> {
  const known = files.get(name);
  if (known) return known as Promise<T>;
  const reading = read(name);
  files.set(name, reading);
  reading.catch(() => files.delete(name));
  return reading as Promise<T>;
}

async function read(name: string): Promise<unknown> {
  const answer = await fetchFile(`places/${encodeURIComponent(name)}.json`);
  if (!answer.ok) throw new Error(`The list of places isn't here (${answer.status}).`);
  return answer.json();
}

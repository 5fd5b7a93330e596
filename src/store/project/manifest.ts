import { isRecord, type Json } from "./json";
import type { Manifest } from "./types";

/** The version of the project file format that this program writes. */
export const FORMAT = "0.1";
/** A project file of a higher major version opens read-only. */
export const MAJOR = 0;

/** Why a document or source of the chain isn't in the package. */
export const OUTSIDE = "outside this project and the deed library, so it was left out";

export interface Format {
  major: number;
  minor: number;
}

export function formatOf(version: unknown): Format | null {
  const numbers = /^(\d+)\.(\d+)/.exec(typeof version === "string" || typeof version === "number" ? `${version}` : "");
  return numbers && { major: Number(numbers[1]), minor: Number(numbers[2]) };
}

type Facts = Pick<Manifest, "title" | "job" | "created" | "map" | "chain" | "files" | "missing" | "exported">;

/**
 * The manifest of a package. A project that was packed before keeps what its last manifest held, in its order: a newer
 * version's fields must come through this one.
 */
export function manifestOf(earlier: unknown, facts: Facts, app: unknown): Manifest {
  const base: Json = isRecord(earlier) ? earlier : {};
  const { title, job, created, map, chain, files, missing } = facts;
  const manifest = {
    ...base,
    corvane_project: neverLowered(base.corvane_project),
    title,
    job,
    created,
    app: app ?? base.app ?? { name: "Corvane" },
    map,
    chain,
    files,
    missing,
  } as Manifest;
  if (facts.exported) manifest.exported = facts.exported;
  else delete manifest.exported; // opened from an export and packed again, it is an ordinary project
  return manifest;
}

function neverLowered(version: unknown): string {
  const theirs = formatOf(version);
  const ours = formatOf(FORMAT)!;
  const isNewer = theirs && (theirs.major > ours.major || (theirs.major === ours.major && theirs.minor > ours.minor));
  return isNewer ? String(version) : FORMAT;
}

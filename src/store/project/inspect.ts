import { depth, isRecord, isText, jsonOf } from "./json";
import { formatOf, MAJOR } from "./manifest";
import { safeName } from "./paths";
import type { Manifest, ProjectFileInfo, ZipEntry } from "./types";
import { entryData, zipRead } from "./zip-read";

const DEEPEST_MANIFEST = 64;

/** What a project file says of itself, its `project.json` compressed or not. Nothing is written. */
export async function inspectAsync(bytes: Uint8Array): Promise<ProjectFileInfo> {
  const entries = zipRead(bytes);
  const packed = manifestIn(entries);
  // A damaged manifest leaves the package without one: its map still tells what it is.
  const manifest = packed && packed.method !== 0 ? await entryData(packed).catch(() => undefined) : undefined;
  return infoOf(entries, manifest);
}

/** The same at once, for a manifest that is stored uncompressed or was read before. */
export const inspect = (bytes: Uint8Array, manifestBytes?: Uint8Array): ProjectFileInfo =>
  infoOf(zipRead(bytes), manifestBytes);

const manifestIn = (entries: readonly ZipEntry[]) => entries.find(({ name }) => name === "project.json");

function infoOf(entries: ZipEntry[], manifestBytes?: Uint8Array): ProjectFileInfo {
  const packed = manifestIn(entries);
  const parsed = jsonOf(manifestBytes ?? (packed?.method === 0 ? packed.raw : undefined));
  if (depth(parsed, DEEPEST_MANIFEST)) {
    throw new Error("This file's project.json is damaged (nested too deeply), so nothing was opened.");
  }
  const manifest = isRecord(parsed) ? (parsed as Partial<Manifest>) : null;
  const first = entries.find(({ name }) => /^deedmaps\/[^/]+\/[^/]*\.deedmap$/.test(name));
  const map = safeName(manifest?.map) ? manifest.map : first?.name;
  if (!map) throw new Error("This file has no Corvane map in it.");
  const job = map.split("/")[1] ?? "";
  return {
    manifest,
    entries,
    job,
    map,
    title: isText(manifest?.title) ? manifest.title : job,
    created: manifest?.created,
    files: entries.length,
    newer: (formatOf(manifest?.corvane_project)?.major ?? 0) > MAJOR,
    missing: Array.isArray(manifest?.missing) ? manifest.missing : [],
  };
}

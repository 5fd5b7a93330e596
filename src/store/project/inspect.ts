import { bytesOf, depth, isRecord, isText, jsonOf } from "./json";
import { formatOf, MAJOR } from "./manifest";
import { safeName } from "./paths";
import type { Manifest, ProjectFileInfo, ZipEntry } from "./types";
import { entryData, zipRead, zipReadFile } from "./zip-read";

const DEEPEST_MANIFEST = 64;

/** What a project file says of itself, its `project.json` compressed or not. Nothing is written. */
export async function inspectAsync(bytes: Uint8Array): Promise<ProjectFileInfo> {
  return read(zipRead(bytes));
}

/** The same of a file, of which no more is read, or of one that is held. */
export const inspectFile = async (file: Uint8Array | Blob): Promise<ProjectFileInfo<Uint8Array | Blob>> =>
  read(file instanceof Blob ? await zipReadFile(file) : zipRead(file));

async function read<Data extends Uint8Array | Blob>(entries: ZipEntry<Data>[]): Promise<ProjectFileInfo<Data>> {
  const packed = manifestIn(entries);
  // A damaged manifest leaves the package without one: its map still tells what it is.
  const manifest = packed && (packed.method === 0 ? bytesOf(packed.raw) : entryData(packed).catch(() => undefined));
  return infoOf(entries, await manifest);
}

/** The same at once, for a manifest that is stored uncompressed or was read before. */
export function inspect(bytes: Uint8Array, manifestBytes?: Uint8Array): ProjectFileInfo {
  const entries = zipRead(bytes);
  const packed = manifestIn(entries);
  return infoOf(entries, manifestBytes ?? (packed?.method === 0 ? packed.raw : undefined));
}

const manifestIn = <Entry extends { name: string }>(entries: readonly Entry[]): Entry | undefined =>
  entries.find(({ name }) => name === "project.json");

function infoOf<Data>(entries: ZipEntry<Data>[], manifestBytes: Uint8Array | undefined): ProjectFileInfo<Data> {
  const parsed = jsonOf(manifestBytes);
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

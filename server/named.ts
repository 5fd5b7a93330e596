import type { Stats } from "node:fs";
import * as fs from "node:fs/promises";
import { join, relative } from "node:path";
import { promisify } from "node:util";
import { gunzip, gzip } from "node:zlib";
import { listOf, recordOf } from "../src/base";
import { type Disk, readWhole } from "./disk";
import { isContent, readFresh } from "./versions/contents";

const LENGTH = 64; // of a fingerprint
const IS_HEX = Array.from({ length: 256 }, (_, code) => /[0-9a-f]/.test(String.fromCharCode(code)));
const RECORD = /\.(chain|deedmap|json)$/i;

/**
 * What was found in a project's records lies with its versions, so that years of them aren't read again each time. It is
 * packed with a checksum: a document that a damaged list leaves out could be removed.
 */
const FOUND = join(".versions", "named");
const pack = promisify(gzip);
const unpack = promisify(gunzip);

export interface Named {
  fingerprints: ReadonlySet<string>;
  /** False when some of the records couldn't be read. */
  isWhole: boolean;
}

/** The library's documents that a project names, or named in an earlier version: all of that can come back. */
export async function namedIn(disk: Disk, project: string, signal?: AbortSignal): Promise<Named> {
  const found = recordOf(await unpacked(join(project, FOUND)));
  const known = new Set(listOf(found.read));
  const fingerprints = new Set(listOf(found.fingerprints).map(String));
  const before = known.size;
  let read: string[];
  let isWhole: boolean;
  let last: number;
  // Whoever saves meanwhile may have put what a map named where it was looked for already: until nothing is new.
  do {
    last = known.size;
    read = [];
    isWhole = await eachRecord(project, async (file, { size, ctimeMs }) => {
      const state = `${relative(project, file)} ${size} ${ctimeMs}`;
      if (!known.has(state)) {
        signal?.throwIfAborted();
        addFrom(await bytesOf(file), fingerprints);
        known.add(state);
      }
      read.push(state);
    });
  } while (known.size > last);
  if (known.size > before) {
    const list = await pack(JSON.stringify({ read, fingerprints: [...fingerprints] }));
    await disk.put(join(project, FOUND), list).catch(() => {}); // without it the records are read again
  }
  return { fingerprints, isWhole };
}

/**
 * Each 64 letters are looked at from their end, so that most are passed over: a busy project has thousands of copies of its
 * chain, and going through all their letters took a minute.
 */
function addFrom(bytes: Buffer, fingerprints: Set<string>): void {
  for (let end = LENGTH; end <= bytes.length; end += LENGTH) {
    const start = end - LENGTH;
    let at = end - 1;
    while (at >= start && IS_HEX[bytes[at]!]) at--;
    if (at < start) fingerprints.add(bytes.toString("latin1", start, end));
    else end = at + 1;
  }
}

const unpacked = async (file: string): Promise<unknown> => {
  try {
    return JSON.parse(String(await unpack(await fs.readFile(file))));
  } catch {
    return null;
  }
};

/** False when something there couldn't be read. */
async function eachRecord(path: string, read: (file: string, stats: Stats) => Promise<void>): Promise<boolean> {
  try {
    const stats = await fs.lstat(path);
    if (stats.isDirectory()) {
      let isWhole = true;
      for (const name of await fs.readdir(path)) isWhole = (await eachRecord(join(path, name), read)) && isWhole;
      return isWhole;
    }
    if (stats.isFile() && (RECORD.test(path) || isContent(path))) await read(path, stats);
    return true;
  } catch {
    return false;
  }
}

const bytesOf = (path: string): Promise<Buffer> => (isContent(path) ? readFresh(path) : readWhole(path));

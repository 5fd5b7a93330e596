import * as fs from "node:fs/promises";
import { join } from "node:path";
import { joinPath, nameOf } from "../src/base";
import { isBelow, LIBRARY, PROJECTS, type Request } from "../src/store/serving";
import { DELETED, type Disk, makeFolders, readWhole } from "./disk";
import { type Named, namedIn } from "./named";

// The library's documents are shared: one goes for good with the last project that names it. Which of them lost a
// project waits as an empty file of the document's fingerprint, so that a server that was stopped goes on where it was.
export const LEAVING = join(DELETED, ".documents");

/** Whoever adds a document has sent it before anything names it, and a large project file takes its time. */
const MAY_BE_ADDED_MS = 60 * 60_000;

export interface Swept {
  /** How many documents went, and their bytes. */
  documents: number;
  freed: number;
  /** Nobody can tell whether these are used: some project's files couldn't be read. */
  unsure: number;
  /** These came so lately that somebody may be adding them, or nobody has looked for them yet. */
  later: number;
}

/**
 * A project's folder is about to go: whatever it names in the library may go too. Resolves to what a full disk has no
 * room to note before the folder is gone.
 */
export async function leaveLibrary(disk: Disk, folder: string): Promise<string[]> {
  const { fingerprints } = await namedIn(disk, folder);
  return noteLeaving(disk, [...fingerprints]);
}

export async function noteLeaving(disk: Disk, fingerprints: string[]): Promise<string[]> {
  const leaving = join(disk.root, LEAVING);
  const left = [...fingerprints];
  try {
    if (left.length) await makeFolders(leaving);
    for (; left.length; left.pop()) await fs.writeFile(join(leaving, left.at(-1)!), "");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOSPC") throw error;
  }
  return left;
}

/**
 * Removes what waits and no project names any more, deleted projects that could come back included. Once `signal` says so, all
 * of it is left for later.
 */
export async function sweepLibrary(disk: Disk, signal: AbortSignal): Promise<Swept> {
  const lately = Date.now() - MAY_BE_ADDED_MS; // by now: a project that is read first may name more before the last is read
  const swept: Swept = { documents: 0, freed: 0, unsure: 0, later: 0 };
  const leaving = join(disk.root, LEAVING);
  const waiting = new Set(await fs.readdir(leaving).catch(() => []));
  if (!waiting.size) return swept;
  const stay = (fingerprint: string) => fs.rm(join(leaving, fingerprint), { force: true });

  const used = new Set<string>();
  let isCertain = true;
  for await (const { fingerprints, isWhole } of projectsIn(disk, signal)) {
    if (signal.aborted) return { ...swept, later: waiting.size };
    for (const fingerprint of waiting) if (fingerprints.has(fingerprint)) used.add(fingerprint);
    isCertain &&= isWhole;
  }
  for (const fingerprint of used) {
    waiting.delete(fingerprint);
    await stay(fingerprint);
  }

  const library = join(disk.root, nameOf(LIBRARY));
  const files = await fs.readdir(library).catch(() => []);
  for (const fingerprint of waiting) {
    if (signal.aborted) return { ...swept, later: waiting.size };
    // With the transcriptions that lie beside a document.
    const own = files.filter((name) => name.startsWith(`${fingerprint}.`)).map((name) => join(library, name));
    // Whoever sends it again just now is told that it is here, or writes it anew.
    await disk.inTurn(async () => {
      const stats = await Promise.all(own.map((file) => fs.lstat(file).catch(() => ({ mtimeMs: 0, size: 0 }))));
      if (stats.some(({ mtimeMs }) => mtimeMs > lately)) swept.later += 1;
      else if (own.length && !isCertain) swept.unsure += 1;
      else {
        for (const file of own) await fs.rm(file, { force: true });
        await stay(fingerprint);
        if (own.length) swept.documents += 1;
        swept.freed += stats.reduce((sum, { size }) => sum + size, 0);
      }
    });
  }
  return swept;
}

/** Somebody sends a document that is here already: it is about to be named again. */
export async function keepDocument(disk: Disk, { query }: Request): Promise<void> {
  const path = joinPath("/", query.get("path") ?? "");
  const file = isBelow(LIBRARY, path) ? await disk.find(path) : null;
  if (!file) return;
  const now = new Date();
  await fs
    .utimes(file.disk, now, now)
    .catch(async () => disk.put(file.disk, await readWhole(file.disk))) // another account's, as where a library was copied in
    .catch(() => {}); // it went in this moment, and is written anew
}

/**
 * Each once. One that is deleted or restored meanwhile is met where it stands then, perhaps in another's place: both are looked
 * at until none is new.
 */
async function* projectsIn(disk: Disk, signal: AbortSignal): AsyncGenerator<Named> {
  const met = new Set<string>();
  let before: number;
  do {
    before = met.size;
    for (const home of [DELETED, nameOf(PROJECTS)]) {
      const names = await fs.readdir(join(disk.root, home)).catch(() => null);
      if (!names) yield { fingerprints: new Set(), isWhole: false };
      for (const project of (names ?? []).map((name) => join(disk.root, home, name))) {
        const folder = await fs.lstat(project, { bigint: true }).catch(() => null);
        const known = `${project} ${folder?.ino}`;
        if (met.has(known)) continue;
        met.add(known);
        yield await namedIn(disk, project, signal);
      }
    }
  } while (met.size > before);
}

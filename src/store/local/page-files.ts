import { folderOf, nextTurn } from "../../base";
import { allows, type FileStore, nothingBeside, type Over } from "../routes/files";
import { isBelow, LIBRARY, mediaType } from "../routes/paths";
import { linkOf } from "./file-links";
import * as objectStore from "./object-store";
import { asStored, type FileRecord, nextTime, recordOf } from "./records";

/**
 * The files kept in the page: in its object store, or in memory where a private window or a setting of the browser
 * keeps that shut.
 */
export const pageFiles: FileStore = {
  async find(path) {
    const record = (await keepsFiles()) ? await objectStore.find(path) : memory.get(path);
    return record ? asStored(record) : null;
  },
  async under(folder) {
    const inside = folder === "/" ? "" : folder;
    const records = (await keepsFiles()) ? await objectStore.under(inside) : memoryUnder(inside);
    return records.map(asStored);
  },
  paths: async (folder) =>
    (await keepsFiles()) ? objectStore.paths(folder) : memoryUnder(folder).map(({ path }) => path),
  async write(path, given, over, { beside } = {}) {
    const bytes = typeof given === "string" ? await blobOf(given, path) : await detached(given);
    const record = await ((await keepsFiles()) ? objectStore.write : writeMemory)(path, bytes, over, beside);
    return record && asStored(record);
  },
  async makeFolder(folder, contents) {
    if (await keepsFiles()) return objectStore.makeFolder(folder, contents);
    if (memoryUnder(folder).length > 0) return false;
    for (const [path, bytes] of contents) writeMemory(path, bytes, "nothing");
    return true;
  },
  async removeFolder(folder) {
    if (await keepsFiles()) await objectStore.removeFolder(folder);
    else for (const { path } of memoryUnder(folder)) memory.delete(path);
    return undefined;
  },
  link: linkOf,
};

/** For the lists of projects and of maps. What years of work leave beside them takes seconds, and saves wait for it. */
export const listedFiles: FileStore = {
  ...pageFiles,
  async under(folder) {
    if (!(await keepsFiles())) return pageFiles.under(folder);
    return (await objectStore.some(folder === "/" ? "" : folder, listed)).map(asStored);
  },
};

/** No map lies among the documents. Of a chain's revisions, each kept whole, the last tells when its project was changed. */
function listed(paths: string[]): (path: string) => boolean {
  const last = new Map<string, number>();
  const revisionOf = (path: string) => Number(/\.history\/(\d+)\.chain$/.exec(path)?.[1] ?? 0);
  for (const path of paths) last.set(folderOf(path), Math.max(last.get(folderOf(path)) ?? 0, revisionOf(path)));
  const isNeeded = (path: string) => !revisionOf(path) || revisionOf(path) === last.get(folderOf(path));
  return (path) => !isBelow(LIBRARY, path) && isNeeded(path);
}

/** Made with its file's media type, a blob needn't be copied to get it. */
async function blobOf(text: string, path: string): Promise<Blob> {
  await nextTurn(); // a large chain's takes as long as writing it did
  return new Blob([text], { type: mediaType(path) });
}

/** A file that somebody picked only points at the disk, where it may be moved or changed the next minute. */
const detached = async (bytes: Blob): Promise<Blob> =>
  bytes instanceof File ? new Blob([await bytes.arrayBuffer()], { type: bytes.type }) : bytes;

let keeps: Promise<boolean> | null = null;

/** Whether the page's own files outlive it. Found out once: a page that began in memory stays there. */
export function keepsFiles(): Promise<boolean> {
  keeps ??= Promise.resolve()
    .then(objectStore.openDatabase)
    .then(
      () => true,
      () => false,
    );
  return keeps;
}

const memory = new Map<string, FileRecord>();
let writes = 0;

export const memoryWrites = (): number => writes;
/** What the start itself writes is nobody's work. */
export const countFromNow = (): void => void (writes = 0);
export const emptyMemory = (): void => memory.clear();

const memoryUnder = (folder: string): FileRecord[] =>
  [...memory.values()].filter(({ path }) => path.startsWith(`${folder}/`)).sort((a, b) => (a.path < b.path ? -1 : 1));

function writeMemory(path: string, bytes: Blob, over: Over, beside?: string): FileRecord | null {
  if (beside && !memory.has(beside)) throw nothingBeside();
  const stored = memory.get(path);
  if (!allows(over, stored?.modified)) return null;
  const record = recordOf(path, bytes, nextTime(stored?.modified));
  memory.set(path, record);
  writes += 1;
  return record;
}

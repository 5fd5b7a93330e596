import { folderOf, nameOf } from "../../base";
import { freeJob } from "./folder-names";
import type { UnpackStorage } from "./unpack";

export interface Write {
  path: string;
  bytes: Uint8Array;
}

/**
 * Writes the files, the maps last. Should any write fail, none of them stays: without its map nobody would find the half
 * that fills the store. With `replace`, what the folder held comes back.
 */
export async function putInPlace(
  storage: UnpackStorage,
  dir: string,
  writes: readonly Write[],
  replace: boolean,
): Promise<void> {
  const canUndo = storage.list && storage.remove;
  const before = replace && canUndo ? await copyOf(storage, await storage.list!(dir)) : [];
  const kept = before.length > 0 ? await takeAway(storage, dir, before) : null;
  try {
    await writeAll(storage, dir, writes);
  } catch (error) {
    if (kept) await kept.putBack(error);
    else if (canUndo) await clear(storage, dir);
    throw error;
  }
  await kept?.forget();
}

/** Takes away what was written of a new project. What can't go is written over. */
const clear = (storage: UnpackStorage, dir: string): Promise<void> => storage.remove!(dir).catch(() => {});

/** A project is listed by its map, the newest one where there are several: cut short, half a project is none. */
async function writeAll(storage: UnpackStorage, dir: string, writes: readonly Write[]): Promise<void> {
  const turn = ({ path }: Write) =>
    path === `${dir}/${nameOf(dir)}.deedmap` ? 2 : folderOf(path) === dir && path.endsWith(".deedmap") ? 1 : 0;
  const inTurn = [...writes].sort((a, b) => turn(a) - turn(b));
  for (const { path, bytes } of inTurn) await storage.write(path, bytes);
}

async function copyOf(storage: UnpackStorage, files: readonly { path: string }[]): Promise<Write[]> {
  const copies: Write[] = [];
  for (const { path } of files) {
    const bytes = (await storage.read(path)) ?? (await storage.read(path)); // a server may have been busy
    if (!bytes) {
      const why = `"${nameOf(path)}" in the project that is here can't be read, so it couldn't be kept safe.`;
      throw new Error(`${why} Nothing was replaced.`);
    }
    copies.push({ path, bytes });
  }
  return copies;
}

interface Kept {
  putBack(cause: unknown): Promise<void>;
  forget(): Promise<void>;
}

/**
 * Empties the folder. At every moment until the new project stands, the old one is whole in the store: the page may be
 * closed half-way, and takes its memory along.
 */
async function takeAway(storage: UnpackStorage, dir: string, before: readonly Write[]): Promise<Kept> {
  if (storage.setAside) {
    const bringBack = await storage.setAside(dir);
    return {
      putBack: (cause) => bringBack().catch(() => writeBack(storage, dir, before, cause, "among the deleted projects")),
      forget: async () => {},
    };
  }
  const copy = await copyBeside(storage, dir, before);
  const forget = () => storage.remove!(copy).catch(() => {}); // one copy too many does no harm
  try {
    await storage.remove!(dir);
  } catch (error) {
    await forget();
    throw error;
  }
  return {
    async putBack(cause) {
      await writeBack(storage, dir, before, cause, `in the project "${nameOf(copy)}"`);
      await forget();
    },
    forget,
  };
}

async function writeBack(
  storage: UnpackStorage,
  dir: string,
  before: readonly Write[],
  cause: unknown,
  where: string,
): Promise<void> {
  await clear(storage, dir);
  try {
    await writeAll(storage, dir, before);
  } catch {
    const why = cause instanceof Error ? cause.message : String(cause);
    throw new Error(`${why} The project that was here couldn't be put back in its place: it is whole ${where}.`, {
      cause,
    });
  }
}

async function copyBeside(storage: UnpackStorage, dir: string, files: readonly Write[]): Promise<string> {
  const projects = folderOf(dir);
  const isTaken = async (name: string) => (await storage.list!(`${projects}/${name}`)).length > 0;
  const copy = `${projects}/${await freeJob(`${nameOf(dir)}-replaced`, isTaken)}`;
  const copies = files.map(({ path, bytes }) => ({ path: copy + path.slice(dir.length), bytes }));
  try {
    await writeAll(storage, copy, copies);
  } catch (error) {
    await storage.remove!(copy).catch(() => {}); // the project itself is untouched
    throw error;
  }
  return copy;
}

import { nameOf } from "./paths";
import type { UnpackStorage } from "./unpack";

export interface Write {
  path: string;
  bytes: Uint8Array;
}

/** Writes the files in their order. With `replace`, what the folder held comes back should any write fail. */
export async function putInPlace(
  storage: UnpackStorage,
  dir: string,
  writes: readonly Write[],
  replace: boolean,
): Promise<void> {
  const canUndo = replace && storage.list && storage.remove;
  const before = canUndo ? await copyOf(storage, await storage.list!(dir)) : null;
  if (before) await storage.remove!(dir);
  try {
    for (const { path, bytes } of writes) await storage.write(path, bytes);
  } catch (error) {
    if (before) await putBack(storage, dir, before, error);
    throw error;
  }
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

async function putBack(storage: UnpackStorage, dir: string, before: readonly Write[], cause: unknown): Promise<void> {
  const lost: string[] = [];
  await storage.remove!(dir).catch(() => {}); // what stays of the new project is written over
  for (const { path, bytes } of before) {
    await storage.write(path, bytes).catch(() => lost.push(nameOf(path)));
  }
  if (!lost.length) return;
  const why = cause instanceof Error ? cause.message : String(cause);
  const names = lost.slice(0, 5).join(", ") + (lost.length > 5 ? ` and ${lost.length - 5} more` : "");
  throw new Error(`${why} The project that was here couldn't be put back whole either: ${names} can't be written.`, {
    cause,
  });
}

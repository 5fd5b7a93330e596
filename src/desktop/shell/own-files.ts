import { chmod, mkdir, open, rename, rm, statfs } from "node:fs/promises";
import { join } from "node:path";
import { onceFree } from "../../base";
import type { Host } from "../types";

const FOLDER = 0o700;
const FILE = 0o600;
const KEPT = ["device.key", "update-state.json"];

export type OwnFiles = ReturnType<typeof createOwnFiles>;

/** The profile's own files: nobody else on this computer may read them. */
export function createOwnFiles(folder: string, { platform, pid }: Pick<Host, "platform" | "pid">) {
  const hasModes = platform !== "win32"; // there a profile lies in the user's own folder

  /** Makes the profile folder, if it is missing, and makes it the owner's alone. */
  async function ownFolder(): Promise<void> {
    await mkdir(folder, { recursive: true, mode: FOLDER });
    if (!hasModes) return;
    await chmod(folder, FOLDER).catch(({ code }) =>
      console.error(`Corvane: the profile folder couldn't be made owner-only: ${code}`),
    );
  }

  /** Puts right what an older version wrote. */
  async function ownAll(): Promise<void> {
    await ownFolder().catch(({ code }) => console.error(`Corvane: the profile folder couldn't be made: ${code}`));
    if (!hasModes) return;
    for (const name of KEPT) await chmod(join(folder, name), FILE).catch(() => {}); // it may not be there yet
  }

  /** Replaces a file in one step, so that it is never half written. Throws what the file system throws. */
  async function writeOwn(name: string, data: string | Uint8Array): Promise<void> {
    await ownFolder();
    const half = join(folder, `${name}.${pid}.tmp`);
    await rm(half, { force: true });
    const file = await open(half, "wx", FILE);
    try {
      await file.writeFile(data);
      if (hasModes) await file.chmod(FILE);
      await file.sync();
    } finally {
      await file.close();
    }
    await onceFree(() => rename(half, join(folder, name)));
  }

  async function freeSpace(): Promise<number> {
    const { bavail, bsize } = await statfs(folder);
    return bavail * bsize;
  }

  return { folder, ownFolder, ownAll, writeOwn, freeSpace };
}

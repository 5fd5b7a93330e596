import * as fs from "node:fs/promises";
import { join } from "node:path";
import { nameOf } from "../src/base";
import { LIBRARY, PROJECTS } from "../src/store/serving";
import { DELETED, type Disk, entriesOf } from "./disk";

/** How full the server's disk is, and with what. */
export async function storage(disk: Disk) {
  const { blocks, bavail, bsize } = await fs.statfs(disk.root);
  return {
    total: blocks * bsize,
    free: bavail * bsize,
    projects: await sizeOf(join(disk.root, nameOf(PROJECTS))),
    documents: await sizeOf(join(disk.root, nameOf(LIBRARY))),
    deleted: await sizeOf(join(disk.root, DELETED)),
  };
}

export async function sizeOf(folder: string): Promise<number> {
  const entries = await entriesOf(folder).catch(() => []);
  const sizes = entries.map(({ name, stats }) => (stats.isDirectory() ? sizeOf(join(folder, name)) : stats.size));
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

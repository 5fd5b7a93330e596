import * as fs from "node:fs/promises";
import { join } from "node:path";
import { nameOf } from "../src/base";
import { LIBRARY, PROJECTS } from "../src/store/serving";
import { DELETED, type Disk } from "./disk";
import { entriesOf } from "./entries";
import { holdsRevisions, sumOfRevisions } from "./revisions";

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
  const sizes = entries.map(async ({ name, stats }) => {
    const inside = join(folder, name);
    if (!stats.isDirectory()) return stats.size;
    if (!holdsRevisions(name)) return sizeOf(inside);
    return sumOfRevisions(inside, stats).then(
      ({ size }) => size,
      () => 0,
    );
  });
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

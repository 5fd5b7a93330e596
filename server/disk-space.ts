import * as fs from "node:fs/promises";
import { join } from "node:path";
import { nameOf } from "../src/base";
import { LIBRARY, PROJECTS } from "../src/store/serving";
import { DELETED, type Disk } from "./disk";
import { entriesOf } from "./entries";
import { holdsRevisions, sumOfRevisions } from "./revisions";

/** By disk, what is added up next. */
const next = new WeakMap<Disk, ReturnType<typeof spaceOf>>();

/**
 * How full the server's disk is, and with what. After years of work that takes a while, so it is added up once at a time:
 * all who ask meanwhile share the next sum, which has every change that was made before they asked.
 */
export function storage(disk: Disk): ReturnType<typeof spaceOf> {
  const begin = () => {
    next.delete(disk);
    return spaceOf(disk);
  };
  const sum = next.get(disk) ?? disk.inTurnOf("storage", begin);
  next.set(disk, sum);
  return sum;
}

async function spaceOf(disk: Disk) {
  const { blocks, bavail, bsize } = await fs.statfs(disk.root);
  return {
    total: blocks * bsize,
    free: bavail * bsize,
    projects: await sizeOf(join(disk.root, nameOf(PROJECTS))),
    documents: await sizeOf(join(disk.root, nameOf(LIBRARY))),
    deleted: await sizeOf(join(disk.root, DELETED)),
  };
}

/** One folder after the other, so that others read and save in between. */
export async function sizeOf(folder: string): Promise<number> {
  let sum = 0;
  for (const { name, stats } of await entriesOf(folder).catch(() => [])) {
    const inside = join(folder, name);
    if (!stats.isDirectory()) sum += stats.size;
    else if (!holdsRevisions(name)) sum += await sizeOf(inside);
    else sum += (await sumOfRevisions(inside, stats).catch(() => ({ size: 0 }))).size;
  }
  return sum;
}

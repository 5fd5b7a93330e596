import type { Stats } from "node:fs";
import { entriesOf } from "./entries";

/** How a list of files has them. */
export type Revisions = "each" | "summed" | "none";

type Sum = Pick<Stats, "size" | "mtimeMs" | "ctimeMs">;

/** Whether a folder of this name holds what a chain was at each of its revisions. */
export const holdsRevisions = (name: string): boolean => name.endsWith(".chain.history");

/** Some disks tell no two changes of a folder apart that fall into one moment. */
const MOMENT_MS = 3000;

/** By folder, and by when a copy last came into it. */
const known = new Map<string, { at: number; read: number; sum: Promise<Sum> }>();
let last: Promise<unknown> = Promise.resolve();

/**
 * A chain's revisions as one file. Every change adds one, so after a few years a firm has a hundred thousand: looked at
 * anew for each list of projects, they held up everybody's reading and saving for seconds.
 */
export function sumOfRevisions(folder: string, { mtimeMs: at }: Stats): Promise<Sum> {
  const before = known.get(folder);
  if (before?.at === at && before.read > at + MOMENT_MS) return before.sum;
  const sum = last.then(() => sumIn(folder)); // one folder at a time, so that others read in between
  known.set(folder, { at, read: Date.now(), sum });
  last = sum.catch(() => known.delete(folder));
  return sum;
}

async function sumIn(folder: string): Promise<Sum> {
  const sum = { size: 0, mtimeMs: 0, ctimeMs: 0 };
  for (const { stats } of await entriesOf(folder)) {
    sum.size += stats.size;
    sum.mtimeMs = Math.max(sum.mtimeMs, stats.mtimeMs);
    sum.ctimeMs = Math.max(sum.ctimeMs, stats.ctimeMs);
  }
  return sum;
}

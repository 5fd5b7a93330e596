import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { nameOf } from "../src/base";
import {
  PROJECTS,
  readRecord,
  SAMPLE_CHAIN,
  SAMPLE_MAP,
  STARTER_FILES,
  STARTER_FOLDER,
  STARTER_NAME,
  starterDocuments,
} from "../src/store/serving";
import { hasDeleted } from "./deleted";
import type { Disk } from "./disk";

/** Gives a new folder the starter job. Where a project is, or ever was deleted, the folder is the owner's own. */
export async function seedStarterJob(disk: Disk, samples: string): Promise<void> {
  if ((await disk.under(PROJECTS, "none")).length > 0 || (await hasDeleted(disk))) return;
  const files = await Promise.all(
    STARTER_FILES.map(async (path) => [path, await sample(join(samples, STARTER_NAME, nameOf(path)))] as const),
  );
  if (files.some(([, bytes]) => !bytes)) return;
  const job = new Map(files as [string, Blob][]);
  const recordOf = (path: string) => readRecord(job.get(path)!);
  for (const path of starterDocuments(await recordOf(SAMPLE_CHAIN), await recordOf(SAMPLE_MAP))) {
    const bytes = await sample(join(samples, "library", nameOf(path)));
    if (bytes) await disk.write(path, bytes, "nothing");
  }
  // The job comes last and whole: until it stands, the next start begins again.
  await disk.makeFolder(STARTER_FOLDER, job);
}

const sample = (path: string): Promise<Blob | null> =>
  readFile(path).then(
    (bytes) => new Blob([bytes]),
    () => null,
  );

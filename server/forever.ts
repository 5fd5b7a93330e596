import * as fs from "node:fs/promises";
import { join } from "node:path";
import { PROJECTS, type Request } from "../src/store/serving";
import { mapsIn, namesOf, notThere, sizeOf, splitName } from "./deleted";
import { DELETED, type Disk } from "./disk";
import { leaveLibrary, sweepLibrary } from "./library";
import { forgetReports } from "./reports";
import type { UserSaves } from "./user-saves";

/**
 * Projects that are being deleted for good lie here until nothing of theirs is left anywhere, so that a server that was
 * stopped meanwhile goes on with them when it starts again.
 */
const GOING = ".forever";

/** One deletion at a time: what one project leaves in the library mustn't be looked for while another goes. */
const inTurn = <T>(disk: Disk, change: () => Promise<T>): Promise<T> => disk.inTurnOf(GOING, change);

export const deleteForever = (disk: Disk, saves: UserSaves, { query }: Request) =>
  inTurn(disk, async () => {
    const isAll = query.get("all") === "1";
    const chosen = isAll ? await namesOf(disk) : [query.get("name") ?? ""];
    const gone: Gone[] = [];
    for (const name of chosen) if (await takeAway(disk, name)) gone.push(await remove(disk, saves, name));
    if (gone.length === 0 && !isAll) throw notThere();
    const library = await sweepLibrary(disk);
    const sum = (count: (one: Gone) => number) => gone.reduce((total, one) => total + count(one), 0);
    return {
      deleted: gone.length,
      freed: sum(({ freed }) => freed) + library.freed,
      maps: gone.flatMap(({ maps }) => maps),
      removed: { documents: library.documents, reports_waiting: sum(({ reports }) => reports) },
      left: { documents: library.unsure },
      unfinished: library.later > 0,
    };
  });

/** What a server that was stopped had begun to delete for good. */
export const finishForever = (disk: Disk, saves: UserSaves): Promise<void> =>
  inTurn(disk, async () => {
    for (const name of await fs.readdir(join(disk.root, GOING)).catch(() => []))
      await remove(disk, saves, name).catch((error) => console.error("Corvane:", error)); // the others go
    await sweepLibrary(disk);
  });

/** In one step, so that a project is either still there to be restored, whole, or gone. */
const takeAway = (disk: Disk, name: string): Promise<boolean> =>
  disk.inTurn(async () => {
    if (!(await namesOf(disk)).includes(name)) return false;
    await disk.move(join(disk.root, DELETED, name), join(disk.root, GOING, name));
    return true;
  });

interface Gone {
  maps: string[];
  reports: number;
  freed: number;
}

/** Its folder goes last: until then all of this can be done again. */
async function remove(disk: Disk, saves: UserSaves, name: string): Promise<Gone> {
  const folder = join(disk.root, GOING, name);
  const [when, job] = splitName(name);
  const dir = `${PROJECTS}/${job}`;
  const maps = (await mapsIn(folder)).map((file) => `${dir}/${file}`);
  const freed = await sizeOf(folder);
  await leaveLibrary(disk, folder);
  const reports = await forgetReports(disk, dir, when);
  const others = await waitingNames(disk, job);
  for (const file of await fs.readdir(folder)) if (!others.has(file)) await saves.forget(`${dir}/${file}`);
  await fs.rm(folder, { recursive: true });
  return { maps, reports, freed };
}

/** What lies in the other deleted projects that had this folder: any of them may come back. */
async function waitingNames(disk: Disk, job: string): Promise<Set<string>> {
  const others = (await namesOf(disk)).filter((name) => splitName(name)[1] === job);
  const names = await Promise.all(others.map((name) => fs.readdir(join(disk.root, DELETED, name)).catch(() => [])));
  return new Set(names.flat());
}

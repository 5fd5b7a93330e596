import * as fs from "node:fs/promises";
import { join } from "node:path";
import { pause } from "../src/base";
import { PROJECTS, type Request } from "../src/store/serving";
import { mapsIn, namesOf, notThere, splitName } from "./deleted";
import { DELETED, type Disk, makeFolders } from "./disk";
import { sizeOf } from "./disk-space";
import { LEAVING, leaveLibrary, noteLeaving, type Swept, sweepLibrary } from "./library";
import { forgetReports } from "./reports";
import type { UserSaves } from "./user-saves";

/**
 * Projects that are being deleted for good lie here until nothing of theirs is left anywhere, so that a server that was
 * stopped meanwhile goes on with them when it starts again.
 */
const GOING = ".forever";
/** Whoever deletes is answered by then, though years of records may have to be read: what is left to remove goes after that. */
const ANSWER_MS = 10_000;

/** One deletion at a time: what one project leaves in the library mustn't be looked for while another goes. */
const inTurn = <T>(disk: Disk, change: () => Promise<T>): Promise<T> => disk.inTurnOf(GOING, change);

/** Where nothing was ever deleted these folders are made ahead: a full disk has no room for them when it is needed. */
export async function readyToDelete(disk: Disk): Promise<void> {
  if ((await disk.under(PROJECTS, "none")).length === 0) return; // a new folder may still get the starter job
  for (const folder of [LEAVING, GOING]) await makeFolders(join(disk.root, folder));
}

export async function deleteForever(disk: Disk, saves: UserSaves, { query }: Request) {
  const isAll = query.get("all") === "1";
  const gone: Gone[] = [];
  for (const name of isAll ? await namesOf(disk) : [query.get("name") ?? ""]) {
    const one = await takeAway(disk, name);
    if (one) gone.push(one);
  }
  if (gone.length === 0 && !isAll) throw notThere();
  const finishing = finishForever(disk, saves).catch((error) => console.error("Corvane:", error));
  const late = pause(ANSWER_MS).then(() => ({ documents: 0, freed: 0, unsure: 0, later: 1, goesOn: true }));
  const library = await Promise.race([finishing, late]);
  const unfinished = !library || library.later > 0 || (await goingIn(disk)).length > 0;
  const sum = (count: (one: Gone) => number) => gone.reduce((total, one) => total + count(one), 0);
  return {
    deleted: gone.length,
    freed: sum(({ freed }) => freed) + (library?.freed ?? 0),
    maps: gone.flatMap(({ maps }) => maps),
    removed: { documents: library?.documents ?? 0, reports_waiting: sum(({ reports }) => reports) },
    left: { documents: library?.unsure ?? 0 },
    unfinished,
    going_on: unfinished && !!library?.goesOn, // else the rest waits for the next deletion or start
  };
}

let newest = new AbortController();

/**
 * Removes what is being deleted, also what a server that was stopped had begun with, and then what nobody needs any more in
 * the library. That is looked through for the newest deletion alone: the next one waits for no other's.
 */
export function finishForever(disk: Disk, saves: UserSaves): Promise<Swept & { goesOn: boolean }> {
  newest.abort();
  newest = new AbortController();
  const { signal } = newest;
  return inTurn(disk, async () => {
    await finish(disk, saves);
    const swept = await sweepLibrary(disk, signal);
    return { ...swept, goesOn: signal.aborted };
  });
}

const goingIn = (disk: Disk): Promise<string[]> => fs.readdir(join(disk.root, GOING)).catch(() => []);

/** Removes whatever is going. What the server may not remove keeps no other project from it, and is tried again. */
async function finish(disk: Disk, saves: UserSaves): Promise<void> {
  for (const name of await goingIn(disk)) {
    const one = chosen.get(name) ?? { name, maps: [], reports: 0, freed: 0 };
    chosen.delete(name);
    await remove(disk, saves, one).catch((error) => console.error("Corvane:", error));
  }
}

/** What people have just deleted, by name. Whoever's turn is first removes it all, and each is told what went of theirs. */
const chosen = new Map<string, Gone>();

/** In one step, so that a project is either still there to be restored, whole, or gone. */
const takeAway = (disk: Disk, name: string): Promise<Gone | null> =>
  disk.inTurn(async () => {
    if (!(await namesOf(disk)).includes(name)) return null;
    const folder = join(disk.root, DELETED, name);
    const maps = (await mapsIn(folder).catch(() => [])).map((file) => `${folderFor(name)}/${file}`);
    const gone = { name, maps, reports: 0, freed: 0 };
    chosen.set(name, gone);
    await disk.move(folder, join(disk.root, GOING, name));
    return gone;
  });

/** Where a deleted project lay. */
const folderFor = (name: string): string => `${PROJECTS}/${splitName(name)[1]}`;

interface Gone {
  name: string;
  maps: string[];
  reports: number;
  freed: number;
}

/** Its folder goes last: until then all of this can be done again. `gone` is told what went, as far as it comes. */
async function remove(disk: Disk, saves: UserSaves, gone: Gone): Promise<void> {
  const folder = join(disk.root, GOING, gone.name);
  const [when, job] = splitName(gone.name);
  const dir = folderFor(gone.name);
  const unnoted = await leaveLibrary(disk, folder);
  gone.reports = await forgetReports(disk, dir, when);
  const others = await waitingNames(disk, job);
  for (const file of await fs.readdir(folder)) if (!others.has(file)) await saves.forget(`${dir}/${file}`);
  const size = await sizeOf(folder);
  try {
    await fs.rm(folder, { recursive: true });
  } finally {
    await noteLeaving(disk, unnoted);
    gone.freed = size - (await sizeOf(folder));
  }
}

/** What lies in the other deleted projects that had this folder: any of them may come back. */
async function waitingNames(disk: Disk, job: string): Promise<Set<string>> {
  const others = (await namesOf(disk)).filter((name) => splitName(name)[1] === job);
  const names = await Promise.all(others.map((name) => fs.readdir(join(disk.root, DELETED, name)).catch(() => [])));
  return new Set(names.flat());
}

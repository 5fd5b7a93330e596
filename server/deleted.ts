import * as fs from "node:fs/promises";
import { join } from "node:path";
import { nameOf } from "../src/base";
import {
  bodyOf,
  isProjectFolder,
  names,
  noProject,
  PROJECTS,
  projectOf,
  Refusal,
  type Request,
  readRecord,
} from "../src/store/serving";
import { DELETED, type Disk, readWhole, textIn } from "./disk";
import { sizeOf } from "./disk-space";
import { entriesOf } from "./entries";
import { goneMeanwhile } from "./projects";
import type { UserSaves } from "./user-saves";

/** "Delete" moves a project aside, and gives the name it waits under; only Delete Forever removes it. */
export const setAside = (disk: Disk, project: string): Promise<string> =>
  disk.inTurnOf(project, () =>
    disk.inTurn(async () => {
      const folder = disk.whereIs(project);
      const name = fitting(`${Date.now()}-${nameOf(project)}`);
      if (!(await fs.lstat(folder).catch(goneMeanwhile))) throw noProject();
      await disk.move(folder, join(disk.root, DELETED, name));
      return name;
    }),
  );

/** As much of a name as a disk takes: 255 bytes. */
function fitting(name: string): string {
  const letters = [...name];
  while (Buffer.byteLength(letters.join("")) > 255) letters.pop();
  return letters.join("");
}

export const hasDeleted = async (disk: Disk): Promise<boolean> =>
  !!(await fs.lstat(join(disk.root, DELETED)).catch(() => null));

interface Deleted {
  name: string;
  title: string;
  size: number;
  deleted: number;
}

export async function listDeleted(disk: Disk): Promise<{ deleted: Deleted[]; forever: string }> {
  const entries = (await namesOf(disk)).map(async (name) => {
    const folder = join(disk.root, DELETED, name);
    const [when, job] = splitName(name);
    const maps = await mapsIn(folder).catch(goneMeanwhile);
    return maps && { name, title: await titleIn(folder, job, maps), size: await sizeOf(folder), deleted: when };
  });
  const deleted = (await Promise.all(entries)).filter((entry) => entry !== null);
  return { deleted: deleted.sort((a, b) => b.deleted - a.deleted), forever: "everything" };
}

/** Where a document went that somebody still has open; null where its project wasn't deleted. */
export async function whereDeleted(disk: Disk, path: string): Promise<string | null> {
  const project = projectOf(path);
  if (!isProjectFolder(project) || (await fs.lstat(disk.whereIs(project)).catch(() => null))) return null;
  const names = (await namesOf(disk)).filter((name) => splitName(name)[1] === nameOf(project));
  const newest = names.sort((one, other) => splitName(other)[0] - splitName(one)[0])[0];
  if (!newest) return null;
  const folder = join(disk.root, DELETED, newest);
  if (!(await fs.lstat(join(folder, path.slice(project.length))).catch(() => null))) return null;
  const title = await titleIn(folder, nameOf(project), await mapsIn(folder));
  return `"${title}" was deleted. In another tab, restore it from the deleted projects (File › Projects…), then go on here.`;
}

export async function namesOf(disk: Disk): Promise<string[]> {
  const entries = await entriesOf(join(disk.root, DELETED)).catch(() => []);
  return entries.filter(({ name, stats }) => stats.isDirectory() && /^\d+-./.test(name)).map(({ name }) => name);
}

export function splitName(name: string): [when: number, job: string] {
  const dash = name.indexOf("-");
  return [Number(name.slice(0, dash)), name.slice(dash + 1)];
}

export async function mapsIn(folder: string): Promise<string[]> {
  const entries = await entriesOf(folder);
  return entries.filter(({ name, stats }) => stats.isFile() && name.endsWith(".deedmap")).map(({ name }) => name);
}

async function titleIn(folder: string, job: string, maps: string[]): Promise<string> {
  const map = maps.find((name) => name === `${job}.deedmap`) ?? maps[0];
  if (!map) return job;
  const text = async () => textIn(await readWhole(join(folder, map)));
  const { title } = (await readRecord({ text })) || {};
  return (typeof title === "string" && title) || job;
}

export async function restore(disk: Disk, saves: UserSaves, request: Request) {
  const { name } = bodyOf(request);
  if (typeof name !== "string") throw notThere();
  const [, job] = splitName(name);
  for (const free of names(job)) {
    const dir = `${PROJECTS}/${free}`;
    const isBack = await disk.inTurnOf(dir, () =>
      disk.inTurn(async () => {
        if (!(await namesOf(disk)).includes(name)) throw notThere();
        if (await fs.lstat(disk.whereIs(dir)).catch(() => null)) return false;
        const folder = join(disk.root, DELETED, name);
        // First, since a full disk may refuse it: then the project isn't back, as its owner is told.
        await saves.follow(`${PROJECTS}/${job}`, dir, await fs.readdir(folder));
        await disk.move(folder, disk.whereIs(dir));
        return true;
      }),
    );
    if (isBack) return { ok: true, dir };
  }
}

export const notThere = (): Refusal => new Refusal(404, "That deleted project doesn't exist.");

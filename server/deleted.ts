import { createHash } from "node:crypto";
import * as fs from "node:fs/promises";
import { join } from "node:path";
import { joinPath, nameOf } from "../src/base";
import {
  bodyOf,
  isProjectFolder,
  LIBRARY,
  names,
  noProject,
  type Place,
  PROJECTS,
  projectsIn,
  Refusal,
  type Request,
  readRecord,
} from "../src/store/serving";
import { DELETED, type Disk, readWhole, textIn } from "./disk";
import { leaveLibrary, sweepLibrary } from "./library";
import type { Outlines } from "./outlines";
import { forgetReports } from "./reports";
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

export const hasDeleted = (disk: Disk): Promise<boolean> =>
  fs.lstat(join(disk.root, DELETED)).then(
    () => true,
    () => false,
  );

interface Listed {
  disk: Disk;
  outlines: Outlines;
}

/** The projects, with what only a server tells: their size, and an id that tells a folder from a later one. */
export async function projects({ disk, outlines }: Listed, place: Place) {
  const listed = (await projectsIn(place, outlines)).map(async (project) => {
    const fid = await folderId(disk, project.dir).catch(goneMeanwhile);
    return fid && { ...project, busy: false, fid, id: idOf(project.dir) };
  });
  return { projects: (await Promise.all(listed)).filter(Boolean) };
}

/** What a link to a project names it by: "#project=" and this. */
const idOf = (dir: string): string => `pr_${createHash("sha256").update(dir).digest("hex").slice(0, 10)}`;

export async function projectById({ outlines }: Listed, { query }: Request, place: Place) {
  const found = (await projectsIn(place, outlines)).find(({ dir }) => idOf(dir) === query.get("id"));
  if (!found) throw new Refusal(404, "That project isn't on this server.");
  return { map: found.map, dir: found.dir };
}

/** What somebody deletes while a list is made is left out of it. */
function goneMeanwhile(error: NodeJS.ErrnoException): null {
  if (error.code === "ENOENT") return null;
  throw error;
}

async function folderId(disk: Disk, dir: string): Promise<string> {
  const { ino } = await fs.lstat(join(disk.root, nameOf(PROJECTS), nameOf(dir)), { bigint: true });
  return String(ino);
}

/** Refuses to delete when another project has taken the folder's name since it was listed. */
export async function checkFolder(disk: Disk, { query }: Request): Promise<void> {
  const dir = joinPath("/", query.get("dir") ?? "");
  const fid = query.get("fid");
  if (!fid || !isProjectFolder(dir)) return;
  const now = await folderId(disk, dir).catch(() => null);
  if (now !== fid) throw noProject();
}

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

async function namesOf(disk: Disk): Promise<string[]> {
  const entries = await fs.readdir(join(disk.root, DELETED), { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isDirectory() && /^\d+-./.test(entry.name)).map(({ name }) => name);
}

function splitName(name: string): [when: number, job: string] {
  const dash = name.indexOf("-");
  return [Number(name.slice(0, dash)), name.slice(dash + 1)];
}

async function mapsIn(folder: string): Promise<string[]> {
  const entries = await fs.readdir(folder, { withFileTypes: true });
  return entries.filter((entry) => entry.isFile() && entry.name.endsWith(".deedmap")).map(({ name }) => name);
}

async function titleIn(folder: string, job: string, maps: string[]): Promise<string> {
  const map = maps.find((name) => name === `${job}.deedmap`) ?? maps[0];
  if (!map) return job;
  const text = async () => textIn(await readWhole(join(folder, map)));
  const { title } = (await readRecord({ text })) || {};
  return (typeof title === "string" && title) || job;
}

export async function deleteForever(disk: Disk, saves: UserSaves, { query }: Request) {
  const name = query.get("name");
  const chosen = query.get("all") === "1" ? await namesOf(disk) : [name ?? ""];
  let deleted = 0;
  let freed = 0;
  let reports = 0;
  const maps: string[] = [];
  for (const name of chosen) {
    const folder = await takeAway(disk, name);
    if (!folder) continue;
    const [when, job] = splitName(name);
    maps.push(...(await mapsIn(folder)).map((file) => `${PROJECTS}/${job}/${file}`));
    reports += await forgetReports(disk, `${PROJECTS}/${job}`, when);
    freed += await sizeOf(folder);
    deleted += 1;
    await leaveLibrary(disk, folder);
    const others = await waitingNames(disk, job);
    for (const file of await fs.readdir(folder))
      if (!others.has(file)) await saves.forget(`${PROJECTS}/${job}/${file}`);
    await fs.rm(folder, { recursive: true });
  }
  if (deleted === 0 && query.get("all") !== "1") throw notThere();
  const library = await sweepLibrary(disk);
  return {
    deleted,
    freed: freed + library.freed,
    maps,
    removed: { documents: library.documents, reports_waiting: reports },
    left: { documents: library.unsure },
    unfinished: library.later > 0,
  };
}

/** What lies in the other deleted projects that had this folder: any of them may come back. */
async function waitingNames(disk: Disk, job: string): Promise<Set<string>> {
  const others = (await namesOf(disk)).filter((name) => splitName(name)[1] === job);
  const names = await Promise.all(others.map((name) => fs.readdir(join(disk.root, DELETED, name)).catch(() => [])));
  return new Set(names.flat());
}

/** In one step, so that a project is either still there to be restored, whole, or gone. */
const takeAway = (disk: Disk, name: string): Promise<string | null> =>
  disk.inTurn(async () =>
    (await namesOf(disk)).includes(name) ? disk.takeAway(join(disk.root, DELETED, name)) : null,
  );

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
        await disk.move(join(disk.root, DELETED, name), disk.whereIs(dir));
        await saves.follow(`${PROJECTS}/${job}`, dir);
        return true;
      }),
    );
    if (isBack) return { ok: true, dir };
  }
}

const notThere = (): Refusal => new Refusal(404, "That deleted project doesn't exist.");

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

async function sizeOf(folder: string): Promise<number> {
  const entries = await fs.readdir(folder, { withFileTypes: true }).catch(() => []);
  const sizes = entries.map((entry) => {
    const path = join(folder, entry.name);
    return entry.isDirectory()
      ? sizeOf(path)
      : fs.lstat(path).then(
          ({ size }) => size,
          () => 0,
        );
  });
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

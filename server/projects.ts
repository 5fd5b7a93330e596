import { createHash } from "node:crypto";
import * as fs from "node:fs/promises";
import { join } from "node:path";
import { joinPath, nameOf } from "../src/base";
import {
  isProjectFolder,
  noProject,
  type Place,
  PROJECTS,
  projectsIn,
  Refusal,
  type Request,
} from "../src/store/serving";
import type { Disk } from "./disk";
import type { Outlines } from "./outlines";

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
export function goneMeanwhile(error: NodeJS.ErrnoException): null {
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

import { PROJECT_RECORDS as RECORDS } from "../routes/paths";
import type { ProjectStorage } from "../types";
import { jsonOf } from "./json";
import { isBelow } from "./paths";

export interface FolderFile {
  /** Below the project's folder; for a carried file, its package path. */
  name: string;
  path: string;
  modified: number;
}

export interface ProjectFolder {
  files: FolderFile[];
  /** What a newer version's package held that this version doesn't use: it goes out again as it came. */
  carried: FolderFile[];
  /** The last package's manifest and view, or undefined. */
  manifest: unknown;
  view: unknown;
}

export async function readFolder(storage: ProjectStorage, folder: string): Promise<ProjectFolder> {
  const found: ProjectFolder = { files: [], carried: [], manifest: undefined, view: undefined };
  for (const { path, modified } of await storage.list(folder)) {
    if (!isBelow(folder, path)) continue;
    const name = path.slice(folder.length + 1);
    if (name === `${RECORDS}/project.json`) found.manifest = jsonOf(await storage.read(path));
    else if (name === `${RECORDS}/view.json`) found.view = jsonOf(await storage.read(path));
    else if (isBelow(`${RECORDS}/extra`, name)) {
      found.carried.push({ name: name.slice(RECORDS.length + "/extra/".length), path, modified });
    } else if (!name.split("/").some((part) => part.startsWith("."))) {
      found.files.push({ name, path, modified });
    }
  }
  return found;
}

import { isRecord, recordOf } from "../../base";
import { tried } from "../tried";

/** A file that the store wrote. Its size and time tell whether anybody has touched it since. */
export interface Kept {
  /** The key of the project whose folder it is in. */
  project: string;
  ext: string;
  dir: string;
  file: string;
  size: number;
  mtime: number;
}

export interface Project {
  folder: string;
  /** The maps that show its chain. */
  maps: string[];
  shas: string[];
}

export interface Index {
  /** By SHA-256: a copy in the folder of each project that links the document. */
  files: Map<string, Kept[]>;
  projects: Map<string, Project>;
}

export const textOf = ({ files, projects }: Index): string =>
  JSON.stringify({ v: 1, files: Object.fromEntries(files), projects: Object.fromEntries(projects) });

export function indexFrom(text: string): Index {
  // What a broken one told of stays where it is, as the user's own files.
  const { files, projects } = recordOf(tried(() => JSON.parse(text)));
  const entries = <T>(given: unknown, isOne: (value: unknown) => boolean) =>
    new Map(Object.entries(recordOf(given)).filter((entry): entry is [string, T & {}] => isOne(entry[1])));
  return { files: entries<Kept[]>(files, Array.isArray), projects: entries<Project>(projects, isRecord) };
}

import { finderAmong, isRecord } from "../../base";
import type { FileInfo, ListedFile } from "../types";
import { projectOf } from "./paths";

/** A file as a store holds it. */
export interface StoredFile extends ListedFile {
  bytes(): Promise<Blob>;
  text(): Promise<string>;
}

/** What a save may write over: anything, nothing, or only the file as it was at this modified time. */
export type Over = "anything" | "nothing" | number;

/** `stored` is the modified time of the file that stands there, if one does. */
export const allows = (over: Over, stored: number | undefined): boolean =>
  over === "anything" || (over === "nothing" ? stored === undefined : over === stored);

export interface WriteMore {
  /** What the text says, for a store that looks into it: reading a large chain back takes longer than writing it. */
  doc?: unknown;
  /** Written only while this file is there. What comes late must not make a deleted project's folder anew. */
  beside?: string;
}

export const nothingBeside = (): Refusal => new Refusal(404, "That project isn't there any more.");

/** What the storage routes need of whatever keeps the files: the page's object store, or a folder on a server. */
export interface FileStore {
  find(path: string): Promise<StoredFile | null>;
  /** Every file under the folder, at any depth, ordered by path. */
  under(folder: string): Promise<StoredFile[]>;
  /** Where they lie, which takes a tenth of the time. Hidden ones may be left out. */
  paths(folder: string): Promise<string[]>;
  /**
   * Writes the file whole, or not at all. Null when what stands there isn't what `over` allows: the look and the
   * write are one step, so that of two saves on one modified time only one is kept.
   */
  write(path: string, content: Blob | string, over: Over, more?: WriteMore): Promise<StoredFile | null>;
  /** Makes a new folder with these files, all or none. False when the folder is there already. */
  makeFolder(folder: string, files: ReadonlyMap<string, Blob>): Promise<boolean>;
  /** Resolves to the name it is kept under, where the store keeps what is removed. */
  removeFolder(folder: string): Promise<string | undefined>;
  link(file: StoredFile): Promise<FileInfo>;
}

/**
 * The store for one request, which finds a project's files as a Mac would: made there, a map and a chain may name them with
 * an accent written another way. Each project is listed once at most.
 */
export function asMacFinds(files: FileStore): FileStore {
  const finders = new Map<string, Promise<(path: string) => string | undefined>>();
  const finderIn = async (project: string) => finderAmong(await files.paths(project));
  return {
    ...files,
    async find(path) {
      const there = await files.find(path);
      const project = projectOf(path);
      if (there || !project || path.includes("/.")) return there;
      const finder = finders.get(project) ?? finderIn(project);
      finders.set(project, finder);
      const near = (await finder)(path);
      return near ? files.find(near) : null;
    },
  };
}

/** A request that a route can't grant, in the words its caller reads. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly more: Record<string, unknown> = {},
  ) {
    super(message);
  }
}

export const newestFirst = (a: { modified: number }, b: { modified: number }): number => b.modified - a.modified;

export type Fields = Record<string, unknown>;

export const recordsIn = (list: unknown): Fields[] => (Array.isArray(list) ? list.filter(isRecord) : []);

/** The JSON object in a file, or null when it can't be read as one. */
export async function readRecord(file: Pick<StoredFile, "text"> | null): Promise<Fields | null> {
  try {
    const value: unknown = file && JSON.parse(await file.text());
    return isRecord(value) ? value : null;
  } catch {
    return null; // a damaged file is shown as unreadable, and never keeps the others from being listed
  }
}

export const textOfJSON = (doc: unknown): string => `${JSON.stringify(doc, null, 2)}\n`;

export const asJSON = (doc: unknown): Blob => new Blob([textOfJSON(doc)]);

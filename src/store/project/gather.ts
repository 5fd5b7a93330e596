import { fileKey, finderAmong, nameOf } from "../../base";
import type { ProjectStorage } from "../types";
import type { ProjectFolder } from "./folder";
import { bytesOf } from "./json";
import { OUTSIDE } from "./manifest";
import { forWindows, isBelow, isHomeFolder, normPath } from "./paths";
import type { MissingFile, PackedFile, Role } from "./types";

const OTHER_PROJECT = "in another project's folder";
const OUTSIDE_RECEIVED = "outside the project, which came from a .corvane file";

export interface AddOptions {
  /** Nothing is listed when the file can't be had. */
  optional?: boolean;
  /** The name that a copy from outside the project takes, when it is free. */
  as?: string;
}

/** The files that a package will hold, brought together from the project's folder, the library and elsewhere. */
export interface Gathering {
  storage: ProjectStorage;
  /** The project's folder in the store, and in the package. */
  folder: string;
  jobFolder: string;
  files: Map<string, PackedFile>;
  missing: MissingFile[];
  /** Reads a document of the library that is about to be brought in. */
  readAhead(path: string): Promise<void>;
  /** Brings a referenced file in, and gives its package path. */
  add(path: string, role: Role, ref: string, options?: AddOptions): Promise<string | null>;
  addMissing(path: string, role: Role, ref: string, reason?: string | null): void;
  /** Puts a file from elsewhere into the package. */
  copyIn(path: string, packagePath: string, file: Omit<PackedFile, "path" | "from">): void;
  /** Why a file may not be read, if so. */
  keptOut(path: string): string | null;
  /** The same for what the chain cites, which may lie only in the project and the library, links followed. */
  chainOut(path: string): Promise<string | null>;
  packagePathOf(path: string): string | null;
  fileAt(packagePath: string): Promise<Blob | null>;
  read(packagePath: string): Promise<Uint8Array | null>;
}

/**
 * Begins with the folder's own files. Each gets a name that every system takes, and that none takes for another's: on a Mac
 * and on Windows "Plan.pdf" would be written over by "plan.pdf".
 */
export function startGathering(
  storage: ProjectStorage,
  folder: string,
  jobFolder: string,
  found: ProjectFolder,
): Gathering {
  const received = found.manifest !== undefined; // in somebody's project file: its references aren't trusted outside it
  const root = storage.root.replace(/\/+$/, "");
  const library = `${root}/library`;
  const files = new Map<string, PackedFile>();
  const missing: MissingFile[] = [];
  const listed = new Set<string>();
  const notThere = new Set<string>(); // every revision of a chain cites them again
  const ahead = new Map<string, Blob | null>();
  const copies = new Map<string, string>();
  const taken = new Set<string>();
  const isTaken = (place: string) => taken.has(fileKey(place));
  const places = new Map<string, string>();
  for (const { name, path, modified } of found.files) {
    const place = freeName(`${jobFolder}/${forWindows(name)}`, isTaken);
    put(place, { path, role: "file", modified });
    places.set(path, place);
  }
  const find = finderAmong(places.keys());
  let homes: Promise<string[]> | undefined;

  const isOurs = (path: string) => isBelow(folder, path) || isBelow(library, path);

  function keptOut(path: string): string | null {
    if (isOurs(path)) return null;
    if (isBelow(`${root}/deedmaps`, path)) return OTHER_PROJECT;
    return received ? OUTSIDE_RECEIVED : null;
  }

  async function chainOut(path: string): Promise<string | null> {
    if (!isOurs(path)) return OUTSIDE;
    const real = await realPath(path);
    if (!real) return null; // there is no such file, or no links in this store
    homes ??= Promise.all([folder, library].map(async (home) => (await realPath(home)) || home));
    return (await homes).some((home) => isBelow(home, real)) ? null : OUTSIDE;
  }

  async function realPath(path: string): Promise<string> {
    try {
      return ((await storage.realpath?.(path)) ?? "").replaceAll("\\", "/");
    } catch {
      return "";
    }
  }

  function packagePathOf(path: string): string | null {
    const whole = normPath("/", path);
    const own = find(whole);
    if (own) return places.get(own)!;
    if (isBelow(folder, whole)) return jobFolder + whole.slice(folder.length);
    if (isBelow(library, whole)) return whole.slice(root.length + 1);
    return copies.get(whole) ?? null;
  }

  async function fileAt(packagePath: string): Promise<Blob | null> {
    const packed = files.get(packagePath);
    if (!packed) return null;
    packed.file ??= (await fileIn(storage, packed.path)) ?? undefined;
    return packed.file ?? null;
  }

  async function read(packagePath: string): Promise<Uint8Array | null> {
    const file = await fileAt(packagePath);
    return file && bytesOf(file);
  }

  function addMissing(path: string, role: Role, ref: string, reason?: string | null): void {
    const shown = !reason ? path : isHomeFolder(path) ? "" : nameOf(path);
    const once = JSON.stringify(reason ? [shown, ref] : [shown]);
    if (listed.has(once)) return;
    listed.add(JSON.stringify([shown])).add(JSON.stringify([shown, ref]));
    missing.push(reason ? { path: shown, role, ref, reason, whole: path } : { path: shown, role, ref });
  }

  function put(place: string, file: PackedFile): void {
    files.set(place, file);
    taken.add(fileKey(place));
  }

  function copyIn(path: string, packagePath: string, file: Omit<PackedFile, "path" | "from">): void {
    put(packagePath, { path, from: path, ...file });
    copies.set(path, packagePath);
  }

  async function readAhead(path: string): Promise<void> {
    if (!isBelow(library, path) || ahead.has(path) || files.has(packagePathOf(path)!)) return;
    ahead.set(path, null);
    if (!(await chainOut(path))) ahead.set(path, await fileIn(storage, path));
  }

  async function add(path: string, role: Role, ref: string, options: AddOptions = {}): Promise<string | null> {
    const place = packagePathOf(path);
    const there = place && files.get(place);
    if (there) {
      if (there.role === "file") there.role = role;
      return place;
    }
    const reason = keptOut(path);
    const isGone = notThere.has(path) || (isBelow(folder, path) && !path.includes("/.")); // all that is there was listed
    const file = reason || isGone ? null : await (ahead.has(path) ? ahead.get(path) : fileIn(storage, path));
    if (!file) {
      if (!reason) notThere.add(path);
      if (!options.optional) addMissing(path, role, ref, reason);
      return null;
    }
    if (place) {
      put(place, { path, file, role });
      return place;
    }
    const copy = freeName(`${jobFolder}/linked/${forWindows(options.as ?? nameOf(path))}`, isTaken);
    copyIn(path, copy, { file, role });
    return copy;
  }

  return {
    storage,
    folder,
    jobFolder,
    files,
    missing,
    readAhead,
    add,
    addMissing,
    copyIn,
    keptOut,
    chainOut,
    packagePathOf,
    fileAt,
    read,
  };
}

/** A file of the store, also of one that knows bytes alone. */
export async function fileIn(storage: Pick<ProjectStorage, "read" | "file">, path: string): Promise<Blob | null> {
  if (storage.file) return storage.file(path);
  const bytes = await storage.read(path);
  return bytes && new Blob([bytes as BlobPart]);
}

/** "plan.pdf", "plan-2.pdf", "plan-3.pdf"… */
export function freeName(path: string, isTaken: (path: string) => boolean): string {
  const dot = path.lastIndexOf(".");
  const end = dot > path.lastIndexOf("/") ? dot : path.length;
  let free = path;
  for (let n = 2; isTaken(free); n++) free = `${path.slice(0, end)}-${n}${path.slice(end)}`;
  return free;
}

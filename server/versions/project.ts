import { randomUUID } from "node:crypto";
import { lstat, mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import { extensionOf, listOf, recordOf } from "../../src/base";
import { noProject, readRecord } from "../../src/store/serving";
import { type Disk, type DiskFile, readWhole, textIn } from "../disk";
import { contentsIn } from "./contents";
import { append, newest, type Version } from "./log";

/** Hidden in the project's own folder, where its versions go along when it is moved, deleted and restored. */
const VERSIONS = ".versions";

/** What a version is made of, where it isn't a change past this server. */
interface Why {
  revert?: Version["revert"];
  /** What was just written, which needn't be read back. */
  saved?: { path: string; bytes: Buffer; doc: unknown };
}

/** One project's documents, and the record of what they held. Whoever changes them waits for its turn. */
export function projectAt(disk: Disk, dir: string) {
  const folder = disk.whereIs(dir);
  const log = join(folder, VERSIONS);
  const contents = contentsIn(join(log, "contents"), disk.put);

  /** The project's maps and chains. What lies deeper is copies and scans, which nobody writes over. */
  async function documents(): Promise<DiskFile[]> {
    const inside = await readdir(folder).catch((error) => {
      throw error.code === "ENOENT" ? noProject() : error;
    });
    const names = inside.filter((name) => ["deedmap", "chain"].includes(extensionOf(name)));
    const found = await Promise.all(names.map((name) => disk.find(`${dir}/${name}`)));
    return found.filter((file) => file !== null);
  }

  /** Also makes a version of what was changed past this server, or saved just before it was killed. */
  async function upToDate(): Promise<Version | null> {
    const head = await newest(log);
    const files = await documents();
    return files.every((file) => isIn(head, file)) ? head : record(head, files);
  }

  async function record(head: Version | null, found: DiskFile[], { revert, saved }: Why = {}): Promise<Version> {
    await makeFolder(log);
    await makeFolder(join(log, "contents"));
    const files: Version["files"] = {};
    let what: Pick<Version, "kind" | "summary" | "who"> = { kind: "map", who: { by: "user" } };
    for (const file of found) {
      const { name, modified, size } = file;
      const known = head?.files[name];
      if (isIn(head, file)) files[name] = known!;
      else {
        const { bytes, doc } =
          saved?.path === file.path ? saved : { bytes: await readWhole(file.disk), doc: undefined };
        files[name] = { sha: await contents.keep(bytes, known?.sha), modified, size };
        if (extensionOf(name) === "chain") {
          what = { kind: "save", ...lastRevision(doc ?? (await readRecord({ text: async () => textIn(bytes) }))) };
        }
      }
    }
    if (revert) what = { kind: "revert", summary: `Went back to version ${revert.to}`, who: { by: "user" } };
    const version: Version = {
      n: (head?.n ?? 0) + 1,
      id: randomUUID(),
      at: new Date().toISOString(),
      ...what,
      ...(revert && { revert }),
      files,
    };
    await append(log, version);
    return version;
  }

  /** What a version's documents held, by their names: all of them, or none. */
  async function read({ files }: Version): Promise<[name: string, bytes: Buffer<ArrayBuffer>][]> {
    const held: [string, Buffer<ArrayBuffer>][] = [];
    for (const [name, { sha }] of Object.entries(files)) held.push([name, await contents.read(sha)]);
    return held;
  }

  async function putBack(version: Version): Promise<void> {
    for (const [name, bytes] of await read(version)) await disk.write(`${dir}/${name}`, bytes, "anything");
  }

  /** What is about to be written over can be had again, also where its version was damaged. */
  async function keepDocuments(): Promise<void> {
    for (const file of await documents()) await contents.keep(await readWhole(file.disk));
  }

  return { log, contents, documents, upToDate, record, read, putBack, keepDocuments };
}

export const isIn = (version: Version | null, { name, modified, size }: DiskFile): boolean => {
  const known = version?.files[name];
  return known?.modified === modified && known.size === size;
};

/** A chain says itself what its last change was, and whose. */
function lastRevision(chain: unknown): Pick<Version, "summary" | "who"> {
  const { summary, by } = recordOf(listOf(recordOf(chain).revisions).at(-1));
  return {
    summary: typeof summary === "string" ? summary.slice(0, 300) : undefined,
    who: { by: typeof by === "string" && by ? by.slice(0, 100) : "user" },
  };
}

/** Only this one: what a project's versions would lie in is gone when somebody has just deleted it. */
async function makeFolder(folder: string): Promise<void> {
  await mkdir(folder).catch(async (error) => {
    if (error.code !== "EEXIST" || !(await lstat(folder)).isDirectory()) throw error;
  });
}

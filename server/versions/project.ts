import { randomUUID } from "node:crypto";
import { lstat, mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import { extensionOf, listOf, recordOf } from "../../src/base";
import { readRecord } from "../../src/store/serving";
import type { Disk, DiskFile } from "../disk";
import { contentsIn } from "./contents";
import { append, newest, type Version } from "./log";

/** Hidden in the project's own folder, where its versions go along when it is moved, deleted and restored. */
const VERSIONS = ".versions";

/** One project's documents, and the record of what they held. Whoever changes them waits for its turn. */
export function projectAt(disk: Disk, dir: string) {
  const folder = disk.whereIs(dir);
  const log = join(folder, VERSIONS);
  const contents = contentsIn(join(log, "contents"), disk.put);

  /** The project's maps and chains. What lies deeper is copies and scans, which nobody writes over. */
  async function documents(): Promise<DiskFile[]> {
    const names = (await readdir(folder)).filter((name) => ["deedmap", "chain"].includes(extensionOf(name)));
    const found = await Promise.all(names.map((name) => disk.find(`${dir}/${name}`)));
    return found.filter((file) => file !== null);
  }

  /** Also makes a version of what was changed past this server, or saved just before it was killed. */
  async function upToDate(): Promise<Version | null> {
    const head = await newest(log);
    const files = await documents();
    return files.every((file) => isIn(head, file)) ? head : record(head, files);
  }

  async function record(head: Version | null, found: DiskFile[], revert?: Version["revert"]): Promise<Version> {
    await makeFolder(log);
    await makeFolder(join(log, "contents"));
    const files: Version["files"] = {};
    let what: Pick<Version, "kind" | "summary"> = { kind: "map" };
    for (const file of found) {
      const { name, modified, size } = file;
      const known = head?.files[name];
      if (isIn(head, file)) files[name] = known!;
      else {
        const bytes = Buffer.from(await (await file.bytes()).arrayBuffer());
        files[name] = { sha: await contents.keep(bytes, known?.sha), modified, size };
        if (extensionOf(name) === "chain") what = { kind: "save", summary: await lastRevision(file) };
      }
    }
    if (revert) what = { kind: "revert", summary: `Went back to version ${revert.to}` };
    const version: Version = {
      n: (head?.n ?? 0) + 1,
      id: randomUUID(),
      at: new Date().toISOString(),
      ...what,
      who: { by: "user" },
      ...(revert && { revert }),
      files,
    };
    await append(log, version);
    return version;
  }

  async function putBack({ files }: Version): Promise<void> {
    for (const [name, { sha }] of Object.entries(files)) {
      const bytes = (await contents.read(sha)) as Buffer<ArrayBuffer>;
      await disk.write(`${dir}/${name}`, new Blob([bytes]), "anything");
    }
  }

  return { log, contents, documents, upToDate, record, putBack };
}

export const isIn = (version: Version | null, { name, modified, size }: DiskFile): boolean => {
  const known = version?.files[name];
  return known?.modified === modified && known.size === size;
};

/** A chain says itself what its last change was. */
async function lastRevision(chain: DiskFile): Promise<string | undefined> {
  const { summary } = recordOf(listOf((await readRecord(chain))?.revisions).at(-1));
  return typeof summary === "string" ? summary.slice(0, 300) : undefined;
}

/** Only this one: what a project's versions would lie in is gone when somebody has just deleted it. */
async function makeFolder(folder: string): Promise<void> {
  await mkdir(folder).catch(async (error) => {
    if (error.code !== "EEXIST" || !(await lstat(folder)).isDirectory()) throw error;
  });
}

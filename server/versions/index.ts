import { readdir, readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { extensionOf, folderOf } from "../../src/base";
import { allows, type Over, PROJECTS, projectOf, Refusal, readRecord, type WriteMore } from "../../src/store/serving";
import { type Disk, type DiskFile, textIn } from "../disk";
import { between, newest, type Version } from "./log";
import { cannotKeep, isIn, projectAt } from "./project";

export type { Version } from "./log";

/** Every state that a project's maps and chains had, and the way back to it. */
export interface Versions {
  /** Writes a project's map or chain, and makes a version of what was saved. */
  write(path: string, content: Blob | string, over: Over, more?: WriteMore): Promise<DiskFile | null>;
  /** The version that a file belongs to; null while the file is ahead of the record. */
  of(file: DiskFile): Promise<Version | null>;
  newest(dir: string): Promise<Version | null>;
  /** From the first to the last, oldest first. */
  between(dir: string, first: number, last: number): Promise<Version[]>;
  read(dir: string, sha: string): Promise<Buffer<ArrayBuffer>>;
  /** Makes a version the newest again, unless somebody has saved since `basedOn`: then null. */
  goBack(dir: string, to: number, basedOn: number | null): Promise<Version | null>;
}

/** Names the version that a project is going back to, and the newest one then, until all of it is written. */
const GOING_BACK = "going-back";

export const isVersioned = (path: string): boolean =>
  folderOf(path) === projectOf(path) && ["deedmap", "chain"].includes(extensionOf(path));

/** `beforeSave` hears of each save that a page makes, while it still may fail. */
export async function versionsOn(
  disk: Disk,
  beforeSave: (stored: DiskFile, doc: unknown) => Promise<void>,
): Promise<Versions> {
  const logOf = (dir: string) => projectAt(disk, dir).log;

  async function write(path: string, content: Blob | string, over: Over, more?: WriteMore): Promise<DiskFile | null> {
    const project = projectAt(disk, projectOf(path));
    const stored = await disk.find(path);
    if (!stored || !allows(over, stored.modified)) return disk.write(path, content, over, more);
    const head = await project.upToDate();
    const now = isIn(head, stored) ? null : await disk.find(path);
    if (now?.modified === stored.modified) throw cannotKeep(stored); // not a change that came in between
    if (over === "anything") return disk.write(path, content, over, more); // a file of many, as when a project file is opened
    const bytes = typeof content === "string" ? Buffer.from(content) : Buffer.from(await content.arrayBuffer());
    const doc = more?.doc ?? (await readRecord({ text: async () => textIn(bytes) }));
    await beforeSave(stored, doc);
    const file = await disk.write(path, bytes, over, more);
    // The save stands by now. Should this fail, the next save makes its version.
    if (file)
      await project.record(head, { saved: { file, bytes, doc } }).catch((error) => console.error("Corvane:", error));
    return file;
  }

  async function goBack(dir: string, to: number, basedOn: number | null): Promise<Version | null> {
    const project = projectAt(disk, dir);
    const head = await project.upToDate();
    if (head && basedOn !== null && head.n !== basedOn) return null;
    const [version] = await between(project.log, to, to);
    if (!head || !version) throw new Refusal(404, `This project has no version ${to}.`);
    await project.read(version).catch(() => {
      throw new Refusal(410, `What version ${to} held can't be read any more, so nothing was changed.`);
    });
    await project.keepDocuments(version);
    await disk.put(join(project.log, GOING_BACK), Buffer.from(`${to} ${head.n}`));
    return putBack(dir, head, version);
  }

  async function putBack(dir: string, head: Version, version: Version): Promise<Version> {
    const project = projectAt(disk, dir);
    const to = version.n;
    try {
      await project.putBack(version);
      const aside = head.n > to && { set_aside: [to + 1, head.n] as [number, number] };
      return (await project.record(head, { revert: { to, ...aside } }))!;
    } catch (error) {
      await project.putBack(head); // half of one and half of the other is no project
      throw error;
    } finally {
      // Also where it failed: left there, it would take later work back when the server starts again.
      await arrived(project.log);
    }
  }

  // Tried again while another program looks at it, which Node.js only does with "recursive".
  const arrived = (log: string) => rm(join(log, GOING_BACK), { force: true, recursive: true, maxRetries: 6 });

  /** A server killed on the way back left some documents of one version and some of the other. */
  async function finishGoingBack(dir: string): Promise<void> {
    const { log } = projectAt(disk, dir);
    const mark = await readFile(join(log, GOING_BACK), "utf8").catch(() => "");
    if (!mark) return;
    const [to = 0, from] = mark.split(" ").map(Number);
    const head = await newest(log);
    const [version] = await between(log, to, to);
    if (version && head && head.n === from) await putBack(dir, head, version);
    else await arrived(log); // with a version more it was there already, and others may have worked on
  }

  for (const name of await readdir(disk.whereIs(PROJECTS)).catch(() => []))
    await finishGoingBack(`${PROJECTS}/${name}`).catch((error) => console.error("Corvane:", error)); // the others open

  return {
    write: (path, content, over, more) => disk.inTurnOf(projectOf(path), () => write(path, content, over, more)),
    of: async (file) => {
      const head = await newest(logOf(projectOf(file.path)));
      return isIn(head, file) ? head : null;
    },
    newest: (dir) => disk.inTurnOf(dir, projectAt(disk, dir).upToDate),
    between: (dir, first, last) => between(logOf(dir), first, last),
    read: (dir, sha) => projectAt(disk, dir).contents.read(sha),
    goBack: (dir, to, basedOn) => disk.inTurnOf(dir, () => goBack(dir, to, basedOn)),
  };
}

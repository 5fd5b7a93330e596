import { createHash, randomUUID } from "node:crypto";
import { mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { extensionOf, isRecord, listOf, recordOf } from "../src/base";
import { loadChainEditing } from "../src/chain";
import type { ChainDoc, EventRecord, Fields } from "../src/chain/types";
import { noteHash, noteKey, PROJECTS, readRecord } from "../src/store/serving";
import { namesOf, splitName } from "./deleted";
import { DELETED, type Disk, type DiskFile, readWhole, rename, textIn } from "./disk";

const Chain = await loadChainEditing(); // it also knows whose marks are the user's

/**
 * What the people at the page saved of each chain. Others write the chain's file too, so its word that a mark or a note
 * is the user's proves nothing: it is theirs when it came with a save from the page.
 */
export interface UserSaves {
  /** Notes what a save brings that the stored chain hadn't. */
  note(stored: DiskFile, chain: unknown): Promise<void>;
  /** What a page is told of a chain's notes and marks. */
  about(file: DiskFile, chain: unknown): Promise<Fields>;
  /** The chain with the marks on exceptions that are said to be the user's, and of which there is no record, as claims. */
  believed(path: string, chain: ChainDoc): Promise<ChainDoc>;
  /** A project with these files is about to come back, perhaps under another name. */
  follow(from: string, to: string, files: readonly string[]): Promise<void>;
  /** A chain is gone for good, unless another has taken its place. */
  forget(path: string): Promise<void>;
}

interface Saves {
  v: number;
  notes: Record<string, true>;
  revs: number[];
  marks: string[];
}

/** The form of the record. Marks of another form count again once they are made anew. */
const FORM = 4;

export async function userSavesOn(disk: Disk, elsewhere?: string): Promise<UserSaves> {
  const folder = elsewhere ?? join(disk.root, ".saves");
  await mkdir(folder, { recursive: true });
  const named = (chain: string) => join(folder, `${createHash("sha256").update(chain).digest("hex")}.json`);
  // Several servers may keep their records in one folder, and their chains have the same paths.
  const owner = elsewhere ? await ownName(disk) : "";
  /**
   * Each record lies here twice: under the chain's path within the projects' folder, where it is found again when that
   * was moved or restored elsewhere, and under the whole path, where the agent's tools on this machine look for it.
   */
  const placesOf = (path: string) => [named(owner + path), named(disk.whereIs(path))];

  /** What either place has: earlier versions of this server know the second alone. */
  async function read(path: string): Promise<Saves> {
    const [own, other] = await Promise.all(placesOf(path).map(savesIn));
    return withMore(own!, other!);
  }

  /** Whole, or not at all. */
  async function put(file: string, text: string): Promise<void> {
    await writeFile(`${file}.new`, text, { flush: true });
    await rename(`${file}.new`, file);
    await disk.settle(`${file}.new`, file);
  }

  async function write(path: string, saves: Saves): Promise<void> {
    for (const file of placesOf(path)) await put(file, JSON.stringify(saves));
  }

  /** Both places have all of it before the folder is moved again. */
  async function fillBoth(path: string): Promise<void> {
    const files = placesOf(path);
    const texts = await Promise.all(files.map((file) => readWhole(file).then(textIn, () => null)));
    if (texts[0] === texts[1]) return;
    const only = texts.includes(null) && (texts[0] ?? texts[1]); // as it is, whatever its form
    if (only) for (const file of files) await put(file, only);
    else await write(path, await read(path));
  }

  if ((await readdir(folder)).length > 0)
    for (const path of await chainsOn(disk)) await fillBoth(path).catch((error) => console.error("Corvane:", error)); // it is still read from either place

  return {
    async note(stored, chain) {
      if (extensionOf(stored.name) !== "chain") return;
      const [before, after] = [await claimsOf(stored), claimsIn(chain)];
      const saves = await read(stored.path);
      const isBack = isReturn(chain);
      const revs = newIn(after.revs, before.revs);
      const notes = isBack ? [] : newIn(after.notes, before.notes);
      const stood = new Map(before.marks.map(({ on, digest }) => [on, digest]));
      const isNew = ({ on, digest, isMadeAgain }: Mark) => {
        if (isMadeAgain && revs.length) return true;
        const was = stood.get(on);
        // A deed that is corrected has other digests: the marks on it stay whose they were.
        return was === undefined || (was !== digest && saves.marks.includes(was));
      };
      const marks = isBack ? [] : after.marks.filter(isNew).map(({ digest }) => digest);
      if (notes.length + revs.length + marks.length === 0) return;
      const lines = Object.fromEntries(notes.map((line) => [line, true as const]));
      await write(stored.path, withMore(saves, { v: FORM, notes: lines, revs, marks }));
    },

    async about(file, chain) {
      const saves = await read(file.path);
      const { notes, exceptions } = await claimsOf(file, chain);
      const isMine = (line: string) => Object.hasOwn(saves.notes, line);
      return {
        notes_mine: notes.filter(isMine),
        notes_unrecorded: notes.filter((line) => !isMine(line)),
        marks_unrecorded: exceptions.filter(({ digest }) => !saves.marks.includes(digest)).length,
        marks_record: String(FORM),
      };
    },

    async believed(path, chain) {
      const { marks } = await read(path);
      const asBelieved = (event: Fields, entry: Fields) => {
        if (entry.none_by !== "user" || marks.includes(markOn(event, entry).digest)) return entry;
        const { none: claimed, none_by: _, ...unmarked } = entry;
        return { ...unmarked, claimed };
      };
      const events = records(chain.events).map((event) => ({
        ...event,
        exceptions: records(event.exceptions).map((entry) => asBelieved(event, entry)),
      }));
      return { ...chain, events: events as unknown as EventRecord[] };
    },

    async follow(from, to, files) {
      if (from === to) return;
      for (const name of files) {
        if (extensionOf(name) !== "chain") continue;
        // Another project that had this name may still come back to it, and needs what was recorded of its own.
        const saves = await read(`${from}/${name}`);
        if (saves.revs.length + saves.marks.length + Object.keys(saves.notes).length === 0) continue;
        await write(`${to}/${name}`, withMore(await read(`${to}/${name}`), saves));
      }
    },

    async forget(path) {
      if (await disk.find(path)) return;
      for (const file of placesOf(path)) await rm(file, { force: true });
    },
  };
}

/** A name that the projects' folder keeps wherever it is moved. */
async function ownName(disk: Disk): Promise<string> {
  const file = join(disk.root, ".name");
  const name = await readFile(file, "utf8").catch(() => "");
  if (name) return name;
  const made = randomUUID();
  await disk.put(file, Buffer.from(made));
  return made;
}

async function savesIn(file: string): Promise<Saves> {
  const { v, notes, revs, marks } = recordOf(parsed(await readWhole(file).then(textIn, () => "null")));
  const isOurs = v === FORM;
  return {
    v: FORM,
    notes: isOurs ? (recordOf(notes) as Saves["notes"]) : {},
    revs: listOf(revs).map(Number),
    marks: isOurs ? listOf(marks).map(String) : [],
  };
}

const withMore = (saves: Saves, more: Saves): Saves => ({
  v: FORM,
  notes: { ...saves.notes, ...more.notes },
  revs: [...new Set([...saves.revs, ...more.revs])],
  marks: [...new Set([...saves.marks, ...more.marks])],
});

/** The projects' chains, by the paths that they have or, deleted, had: any of them may come back. */
async function chainsOn(disk: Disk): Promise<string[]> {
  const projects = (await readdir(disk.whereIs(PROJECTS)).catch(() => [])).map((name) => [
    name,
    disk.whereIs(`${PROJECTS}/${name}`),
  ]);
  const deleted = (await namesOf(disk)).map((name) => [splitName(name)[1], join(disk.root, DELETED, name)]);
  const inside = [...projects, ...deleted].map(async ([job, folder]) => {
    const names = await readdir(folder!).catch(() => []);
    return names.filter((name) => extensionOf(name) === "chain").map((name) => `${PROJECTS}/${job}/${name}`);
  });
  return (await Promise.all(inside)).flat();
}

/** Undo, Redo and going back bring others' words along. What of them is the user's was noted when it was made. */
const isReturn = (chain: unknown): boolean =>
  ["undo", "redo"].includes(String(records(recordOf(chain).revisions).at(-1)?.op));

interface Mark {
  /** What it stands on, whatever else is corrected in the deed. */
  on: string;
  digest: string;
  /** The save's own change says that it marked this, perhaps in the same words as it was marked before. */
  isMadeAgain?: boolean;
}

const markOf = (event: Fields, kind: string, ...parts: unknown[]): Mark => ({
  on: JSON.stringify([event.id, kind, ...parts]),
  digest: Chain.userMarkDigest(kind, [Chain.deedIdentity(event as EventRecord), ...parts]),
});

const markOn = (event: Fields, { words, none }: Fields): Mark => markOf(event, "none", words, none);

/** Of the chains last read: whoever saves one has read it, and a large one takes a while to read. */
const known = new Map<string, { changed: number; claims: ReturnType<typeof claimsIn> }>();
const MOST_KNOWN = 20;

async function claimsOf(file: DiskFile, chain?: unknown): Promise<ReturnType<typeof claimsIn>> {
  const { disk, changed } = file;
  const last = known.get(disk);
  if (last?.changed === changed) return last.claims;
  const claims = claimsIn(chain ?? (await readRecord(file)));
  known.delete(disk);
  known.set(disk, { changed, claims });
  if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!);
  return claims;
}

/** What a chain says is the user's: note lines, revisions, and marks, those on exceptions also apart. */
function claimsIn(chain: unknown) {
  const { events, revisions } = recordOf(chain);
  const notes: string[] = [];
  const exceptions: Mark[] = [];
  const placings: Mark[] = [];
  const last = records(revisions).at(-1) ?? {};
  for (const event of records(events)) {
    const { id, line, note_by: writers, placed } = event;
    if (isRecord(writers) && typeof event.notes === "string") {
      const lines = event.notes.split("\n").filter((text) => text.trim() && writers[noteKey(text)] === "user");
      notes.push(...lines.map((text) => `${id}|${noteKey(text)}|${noteHash(text)}`));
    }
    if (isRecord(placed) && placed.basis === "user") {
      placings.push(markOf(event, "placed", line, String(placed.quote ?? "").trim()));
    }
    const own = records(event.exceptions).filter(({ none_by }) => none_by === "user");
    exceptions.push(...own.map((entry) => ({ ...markOn(event, entry), isMadeAgain: isNamedIn(last, event, entry) })));
  }
  const revs = records(revisions).flatMap(({ rev, by }) => (by === "user" ? [Number(rev)] : []));
  return { notes, revs, exceptions, marks: [...exceptions, ...placings] };
}

/** A mark made again for the same reason leaves the deed as it was: the change's own words alone tell of it. */
function isNamedIn({ op, summary }: Fields, { id }: Fields, { words, none }: Fields): boolean {
  const said = op === "not-exception" ? String(summary) : "";
  const clause = `"${String(words).slice(0, 80)}" as no exception`;
  if (said === `You marked ${id}'s ${clause}: ${none}`) return true;
  const deeds = / in \d+ deeds \((.*?)\): /.exec(said)?.[1] ?? "";
  return (
    said.startsWith(`You marked ${clause}`) && said.endsWith(`: ${none}`) && deeds.split(", ").includes(String(id))
  );
}

function newIn<T>(claims: readonly T[], before: readonly T[]): T[] {
  const known = new Set(before);
  return claims.filter((claim) => !known.has(claim));
}

const records = (value: unknown): Fields[] => listOf(value).filter(isRecord) as Fields[];

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

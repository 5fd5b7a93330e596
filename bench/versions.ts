/** A firm's saves of one long chain on the firm's server: the room that its versions take, and listing a page of them. */
import { mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openDisk } from "../server/disk";
import { versionsOn } from "../server/versions";
import { madeUpChain } from "./made/chain";
import { race, tell, tellWithin } from "./shared/figures";

const SAVES = 1000; // the rest of the year takes as much room for each
const DIR = "/outbox/deedmaps/job";

const root = mkdtempSync(join(tmpdir(), "corvane-bench-"));
const unused = async () => Promise.reject(new Error("nothing here asks for this"));
const disk = await openDisk(root, unused, unused);
const versions = await versionsOn(disk, async () => {});
const file = join(root, "deedmaps/job/job.chain");

const chain = madeUpChain({ instruments: 830 });
const { events, revisions } = chain;
const bytes = () => new Blob([`${JSON.stringify(chain, null, 2)}\n`]);
let stored = (await disk.write(`${DIR}/job.chain`, bytes(), "nothing"))!;
let copies = 0;

function change(save: number): Blob {
  const event = events[(save * 977) % events.length]!;
  event.notes = `${event.notes ?? ""}\nRead again for save ${save}.`.slice(-400);
  const summary = `Notes of ${event.id} changed`;
  revisions!.push({ rev: revisions!.length + 1, at: "2026-01-01T12:00:00Z", by: "user", op: "amend", summary });
  return bytes();
}

async function save(save: number): Promise<void> {
  stored = (await versions.write(stored.path, change(save), stored.modified))!;
  copies += stored.size;
}

for (let n = 1; n < SAVES; n++) await save(n);
const kept = join(root, "deedmaps/job/.versions");
const sizes = readdirSync(kept, { recursive: true }).map((name) => statSync(join(kept, String(name))).blocks * 512);
const taken = sizes.reduce((sum, size) => sum + size, 0);
const each = `${(copies / SAVES / 2 ** 20).toFixed(1)} MB`;
tellWithin(`Room of ${SAVES.toLocaleString("en")} versions of ${each}, of copies'`, (100 * taken) / copies, 10, "%");

const read = async () => JSON.parse(await readFile(file, "utf8"));
const list = () => versions.between(DIR, SAVES - 199, SAVES);
tell("Listing a page of 200 versions", await race(list, read), "reading the chain", 1);
const plain = () => disk.write(`${DIR}/copy.txt`, change(SAVES), "anything");
tell("A save with its version", await race(() => save(SAVES), plain), "without", 6);
let n = 0;
const old = async () => versions.read(DIR, (await versions.between(DIR, ++n * 49, n * 49))[0]!.files["job.chain"]!.sha);
tell("Reading an old version", await race(old, read), "reading the chain", 20);
rmSync(root, { recursive: true });

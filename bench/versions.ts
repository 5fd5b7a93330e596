/** A year's saves of one long chain on the firm's server: the room that its versions take, and listing a page of them. */
import { mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openDisk } from "../server/disk";
import { versionsOn } from "../server/versions";
import { madeUpChain } from "./made/chain";
import { race, tell, tellWithin, timeOf } from "./shared/figures";

const SAVES = 5000;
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

async function saveAll(): Promise<void> {
  for (let save = 1; save <= SAVES; save++) {
    const event = events[(save * 977) % events.length]!;
    event.notes = `${event.notes ?? ""}\nRead again for save ${save}.`.slice(-400);
    const summary = `Notes of ${event.id} changed`;
    revisions!.push({ rev: revisions!.length + 1, at: "2026-01-01T12:00:00Z", by: "user", op: "amend", summary });
    stored = (await versions.write(stored.path, bytes(), stored.modified))!;
    copies += stored.size;
  }
}

const all = await timeOf(saveAll);
const kept = join(root, "deedmaps/job/.versions");
const taken = readdirSync(kept, { recursive: true }).reduce(
  (sum, name) => sum + statSync(join(kept, String(name))).blocks * 512,
  0,
);
const each = `${(copies / SAVES / 2 ** 20).toFixed(1)} MB`;
tellWithin(
  `Room of ${SAVES.toLocaleString("en")} versions of ${each}, of their copies'`,
  (100 * taken) / copies,
  10,
  "%",
);
tellWithin("One save, its version included", all / SAVES, 250);

const list = () => versions.between(DIR, SAVES - 198, SAVES + 1);
const read = async () => JSON.parse(await readFile(file, "utf8"));
tell("Listing a page of 200 versions", await race(list, read), "reading the chain", 1);
const oldest = await timeOf(async () =>
  versions.read(DIR, (await versions.between(DIR, 40, 40))[0]!.files["job.chain"]!.sha),
);
tellWithin("Reading an old version", oldest, 1000);
rmSync(root, { recursive: true });

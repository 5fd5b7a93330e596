/** A firm's largest jobs are mostly scans: how much memory they take while their files are listed and saved. */
import { CorvaneProject } from "../src/store";
import { zipOf } from "../src/workspace/projects/files/dialog";
import { projectFiles } from "../src/workspace/projects/files/list";
import { MAP, madeUpProject } from "./made/project";
import { tellWithin } from "./shared/figures";
import { watchMemory } from "./shared/memory";

const [FILES, BYTES] = [2500, 200_000];
const SIZE = (FILES * BYTES) / 1_000_000;

const memory = watchMemory();
const made = madeUpProject({ files: FILES, bytes: BYTES, instruments: FILES });
const store = {
  ...made,
  list: async (dir: string) => (await made.list(dir)).map((file) => ({ ...file, size: BYTES })),
  /** Every answer of a store is new memory. */
  read: async (path: string) => memory.look((await made.read(path))?.slice() ?? null),
};

memory.taken();
const files = memory.look(await projectFiles(store, MAP));
tellWithin(`${SIZE} MB in ${files.length} scans listed: memory`, memory.taken(), 100, "MB");
const all = memory.look(await zipOf(store, files));
tellWithin("All of them saved as one ZIP: memory", memory.taken(), 1.2 * SIZE, "MB");
// Each document is read once, to see that it is there, and stays until it is written.
const { bytes } = memory.look(await CorvaneProject.pack(store, MAP));
tellWithin("The project saved as one file: memory", memory.taken(), 2 * SIZE, "MB");
if (Math.min(all.length, bytes.length) < SIZE * 900_000) throw new Error("Not every scan was saved.");

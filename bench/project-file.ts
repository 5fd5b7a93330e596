/** Project files: packed, opened, and exported for a client without what is private. */
import { zipSync } from "fflate";
import { loadCorvaneProject } from "../src/store";
import { MAP, madeUpProject, type ProjectSize } from "./made/project";
import { race, tell, tellWithin, timeOf } from "./shared/figures";
import { watchMemory } from "./shared/memory";

const CorvaneProject = await loadCorvaneProject();

/**
 * A million bytes, not 2 to the 20th.
 */
const MB = 1_000_000;

// Against fflate, which makes no fingerprints.
const entries = Array.from({ length: 65 }, (_, i) => ({ name: `scan ${i}.pdf`, data: new Uint8Array(MB).fill(i) }));
const files = Object.fromEntries(entries.map(({ name, data }) => [name, data]));
/**
 * Level 0 has fflate store the bytes without deflating them, which leaves mostly copying and
 * checksums to time.
 */
const zipping = await race(
  () => CorvaneProject.zipWrite(entries),
  () => zipSync(files, { level: 0 }),
);
tell("zipWrite of 65 MB", zipping, "fflate", 1);
const scans = madeUpProject({ files: 65, bytes: MB });
const packing = await race(
  () => CorvaneProject.packFile(scans, MAP),
  () => zipSync(files, { level: 0 }),
);
tell("The same packed, with its fingerprints", packing, "fflate", 1);

// A package of 300 MB is held once; whatever else it takes must be little.
const large = madeUpProject({ files: 3000, bytes: 100_000 });
const memory = watchMemory();
let packed = new Blob();
/**
 * Passes each read through the memory watch while the store's other methods stay as they are.
 */
const read = async (path: string) => memory.look(large.read(path));
const packMs = await timeOf(async () => {
  // Kept outside the timed function, because the package is opened again below.
  packed = (await CorvaneProject.packFile({ ...large, read }, MAP)).file;
});
tellWithin(`300 MB in 3,000 files packed in ${packMs.toFixed(0)} ms: memory`, memory.taken(), 400, "MB");
/**
 * A store that lists nothing and drops what is written to it, so that opening is not charged for
 * keeping the files.
 */
const nowhere = { ...large, list: async () => [], write: (_: string) => memory.look(Promise.resolve()) };
const openMs = await timeOf(() => CorvaneProject.unpack(nowhere, packed));
tellWithin(`The same opened in ${openMs.toFixed(0)} ms: memory`, memory.taken(), 100, "MB");

/**
 * The project is made before the function is handed back, so making it stays out of the race.
 */
const finishing = (size: ProjectSize) => {
  const project = madeUpProject(size);
  return () => CorvaneProject.packFile(project, MAP, { finished: true });
};
/**
 * Files and instruments both double. Work that grows in step gives a ratio near 2 and passes the
 * limit of 2.5; work that grows by the square would give about 4.
 */
const exporting = await race(
  finishing({ files: 3000, bytes: 2000, instruments: 3000 }),
  finishing({ files: 1500, bytes: 2000, instruments: 1500 }),
);
tell("A finished export: 3,000 files, a chain of 5 MB", exporting, "of half as much", 2.5);

const scrub = CorvaneProject.exportScrubber(["Howe Farm"]);
for (const piece of ["/a", "a-1", "x.x@", "7"]) {
  // Repeat drops the fraction of a count: "a-1" fits 333,333 times into a megabyte, for 999,999
  // characters.
  const [one, two] = [1, 2].map((megabytes) => piece.repeat((megabytes * MB) / piece.length));
  const scrubbing = await race(
    () => scrub(two),
    () => scrub(one),
    3,
  );
  tell(`2 MB of ${JSON.stringify(piece)} scrubbed`, scrubbing, "1 MB", 2.5);
}

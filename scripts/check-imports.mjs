// Who may import from whom: a folder of src/ only from those above it, everybody only through the folders' doors, and no
// files in a circle, where the order of loading would decide what is there.
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";
import { fileURLToPath } from "node:url";

const HOUSE = [
  ...["base", "chain", "geometry", "store", "frame", "deedmap"],
  ...["views", "editing", "agent", "workspace", "page"],
].map((name) => `src/${name}`);
const PURE = HOUSE.slice(0, 3);

/** What stands apart from the house, and what it shares with it beside anybody's types. */
const APART = {
  "src/desktop": PURE,
  server: [...PURE, "src/store"],
  samples: [...PURE, "src/store"],
};

/** Seams inside a folder: what lies in the first must not know the second. */
const SEAMS = [
  ["src/chain/model", "src/chain/ops"],
  ["src/geometry/deeds", "src/geometry/descdraw"],
  ["src/deedmap/lot-editor", "src/deedmap/context"],
  ["src/deedmap/calibrate", "src/deedmap/context"],
  ["src/workspace/console", "src/workspace"],
];

/**
 * A folder's doors. The store has one more, for what runs without a page, the agent one for what comes after it, and the geometry
 * two for what is fetched when a deed is read and drawn.
 */
const DOORS =
  /^src\/\w+(\/index|\/types)?$|^src\/(store\/serving|agent\/replies|geometry\/deeds|geometry\/descdraw\/solve)$/;

const ROOT = resolve(dirname(fileURLToPath(import.meta.url)), "..");
const files = ["src", "server", "samples"].flatMap(sources);
const faults = [...files.flatMap(faultsIn), ...circles()];
for (const fault of faults) console.error(fault);
if (faults.length) process.exitCode = 1;

/** The code in a folder; tests and their helpers may reach anywhere. */
function sources(folder) {
  const inside = readdirSync(join(ROOT, folder), { recursive: true }).map((name) => pathOf(join(ROOT, folder, name)));
  return inside.filter((path) => path.endsWith(".ts") && !/\.(test|fixture)\.ts$/.test(path));
}

function faultsIn(file) {
  const text = readFileSync(join(ROOT, file), "utf8");
  return [...text.matchAll(/(?:from|import)\s*\(?\s*"(\.[^"]*)"/g)].flatMap(([, written]) => {
    const target = pathOf(resolve(ROOT, dirname(file), written)).replace(/\.ts$/, "");
    const fault = faultOf(file, target);
    return fault ? [`${file} imports ${target}: ${fault}`] : [];
  });
}

/** One sentence for each circle of files that load each other. Types load nothing. */
function circles() {
  const loads = new Map(files.map((file) => [file, loadedBy(file)]));
  const found = [];
  const done = new Set();
  const visit = (file, way) => {
    const at = way.indexOf(file);
    if (at >= 0) found.push(`${[...way.slice(at), file].join(" → ")}: files in a circle`);
    if (at >= 0 || done.has(file)) return;
    for (const next of loads.get(file)) visit(next, [...way, file]);
    done.add(file);
  };
  for (const file of files) visit(file, []);
  return found;
}

function loadedBy(file) {
  const text = readFileSync(join(ROOT, file), "utf8");
  return [...text.matchAll(/^(?:import|export) (?!type\b)[^;]*?from "(\.[^"]*)"/gm)].flatMap(([, written]) => {
    const path = pathOf(resolve(ROOT, dirname(file), written));
    return [`${path}.ts`, `${path}/index.ts`].find((one) => files.includes(one)) ?? [];
  });
}

function faultOf(file, target) {
  const seam = SEAMS.find(([inside, kept]) => isIn(inside, file) && isIn(kept, target) && !isIn(inside, target));
  if (seam) return `${seam[0]}/ must not know ${seam[1]}`;
  const [from, to] = [folderOf(file), folderOf(target)];
  if (!to || from === to) return null;
  if (!mayImport(from, to) && !(from in APART && target === `${to}/types`)) return `${from}/ must not know ${to}/`;
  const isOpen = from === "src/page" || !to.startsWith("src/") || DOORS.test(target);
  return isOpen ? null : "only a folder's index.ts and types.ts are for others";
}

function mayImport(from, to) {
  return APART[from]?.includes(to) ?? HOUSE.slice(0, HOUSE.indexOf(from)).includes(to);
}

/** The folder of the two lists that a path lies in, if any. */
function folderOf(path) {
  return [...HOUSE, ...Object.keys(APART)].find((folder) => isIn(folder, path));
}

function isIn(folder, path) {
  return path === folder || path.startsWith(`${folder}/`);
}

/** From the repository's root, with "/" on every system. */
function pathOf(path) {
  return relative(ROOT, path).split(sep).join("/");
}

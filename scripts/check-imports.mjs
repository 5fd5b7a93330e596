// A folder of src/ imports only from the folders above it, and only through their doors.
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";
import { fileURLToPath } from "node:url";

const ORDER = [
  "base",
  "chain",
  "geometry",
  "store",
  "frame",
  "deedmap",
  "views",
  "editing",
  "agent",
  "workspace",
  "page",
];
const ROOT = resolve(dirname(fileURLToPath(import.meta.url)), "../src");
const DOORS = /^(index|types)(\.ts)?$|^$/;

const faults = [...sources(ROOT)].flatMap((path) => faultsOf(relative(ROOT, path), readFileSync(path, "utf8")));
for (const fault of faults) console.error(fault);
if (faults.length) process.exitCode = 1;

function faultsOf(file, text) {
  const from = folderOf(file);
  const faults = [];
  for (const [, target] of text.matchAll(/(?:from|import)\s*\(?\s*"(\.[^"]+)"/g)) {
    const [folder, ...rest] = relative(ROOT, resolve(ROOT, dirname(file), target)).split(sep);
    if (folder === from || folder === "..") continue;
    const inside = rest.join("/");
    if (!mayImport(from, folder)) faults.push(`${file} imports from ${folder}/, which stands below ${from}/`);
    else if (!DOORS.test(inside) && from !== "page")
      faults.push(`${file} reaches into ${folder}/${inside}; import from its index.ts or types.ts`);
  }
  return faults;
}

function folderOf(file) {
  return file.split(/[\\/]/)[0];
}

function mayImport(from, to) {
  if (from === "desktop") return ["base", "chain", "geometry", "store"].includes(to);
  return ORDER.indexOf(to) >= 0 && ORDER.indexOf(to) < ORDER.indexOf(from);
}

function* sources(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* sources(path);
    else if (/\.ts$/.test(entry.name) && !/\.test\.ts$/.test(entry.name)) yield path;
  }
}

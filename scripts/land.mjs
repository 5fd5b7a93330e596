// Makes the outline of the world's land for the turning globe, into a folder that git ignores.
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { feature } from "topojson-client";

const FOLDER = resolve(import.meta.dirname, "../src/agent/progress/generated");

export async function buildLand() {
  const atlas = JSON.parse(
    await readFile(createRequire(import.meta.url).resolve("world-atlas/land-110m.json"), "utf8"),
  );
  const land = feature(atlas, atlas.objects.land);
  const text = JSON.stringify(land, rounded);
  const file = join(FOLDER, "land.json");
  await mkdir(FOLDER, { recursive: true });
  const old = await readFile(file, "utf8").catch(() => "");
  if (old !== text) await writeFile(file, text);
}

/** The globe is an inch wide: a hundredth of a degree is far less than it can show. */
const rounded = (_, value) => (typeof value === "number" ? Math.round(value * 100) / 100 : value);

if (process.argv[1] === import.meta.filename) await buildLand();

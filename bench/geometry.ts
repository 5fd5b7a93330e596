/** Coordinates by the million, and deeds of thousands of calls. */
import proj4 from "proj4";
import { loadCorvaneCRS, loadDescDraw } from "../src/geometry";
import { drawing } from "../src/geometry/descdraw/drawing-notation";
import { chanceFrom } from "./made/random";
import { race, tell } from "./shared/figures";

const POINTS = 1_000_000;
const chance = chanceFrom(4);
const [lons, lats] = [-69.5, 44].map((from) => Float64Array.from({ length: POINTS }, () => from + chance.number(2)));

const [CorvaneCRS, DescDraw] = await Promise.all([loadCorvaneCRS(), loadDescDraw()]);
const hasGrids = await CorvaneCRS.loadGrids();
for (const [id, what, most] of [
  ["EPSG:26983", "1,000,000 points to State Plane", 1.2],
  ["EPSG:26783", "1,000,000 points to NAD27 State Plane", 2.1],
] as const) {
  if (CorvaneCRS.needsGrids(id) && !hasGrids) {
    console.log(`${what}: not measured, this build has no NAD27 grids`);
    continue;
  }
  const { proj4: definition } = CorvaneCRS.get(id)!;
  const geographic = CorvaneCRS.needsGrids(id)
    ? "+proj=longlat +ellps=clrk66 +no_defs"
    : "+proj=longlat +datum=NAD83 +no_defs";
  const kept = proj4(geographic, definition);
  const ours = () => sumOf((lon, lat) => CorvaneCRS.toGrid(id, lon!, lat!));
  tell(what, await race(ours, () => sumOf((lon, lat) => kept.forward([lon, lat]))), "a kept proj4 converter", most);
}

/** Asks for every point, and uses each answer so that none can be left out. */
function sumOf(convert: (lon: number, lat: number) => number[]): number {
  let sum = 0;
  for (let i = 0; i < POINTS; i++) sum += convert(lons![i]!, lats![i]!)[0]!;
  return sum;
}

const [half, whole] = [1000, 2000].map(deedBackwards);
const solving = await race(
  () => DescDraw.solve(whole),
  () => DescDraw.solve(half),
);
tell("A deed of 2,000 calls, listed backwards", solving, "of 1,000", 3);

/** Every third course is unknown: its end is only found once the others are. */
function deedBackwards(calls: number) {
  const courses = Array.from({ length: calls }, (_, i) => `P${i}>P${i + 1} ${i % 3 ? `N ${i % 90} E, 100` : "?, ?"}`);
  return drawing(courses.reverse(), { start: "P0" });
}

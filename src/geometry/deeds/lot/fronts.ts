import { says } from "../call/walk";
import { itemsOf } from "../words/items";

const WAYS = ["north", "northeast", "east", "southeast", "south", "southwest", "west", "northwest"];
const wayIn = (text: string, before: string, behind: string): number => {
  const [, way = ""] = new RegExp(`${before} (${WAYS.join("|")})${behind}`, "is").exec(text) ?? [];
  return WAYS.indexOf(way.toLowerCase());
};
/** "On the | north side of Oak Street", "on the | north line of Oak Street", but not "… of Lot 4" */
const SIDE = "(?:er[nl]y?)? (?:side|line) of (?!(?:said |the )?(?:lot|land|tract|block)\\b)";
/** "Running back 100 feet | northerly", but not "… to an alley running | northerly" */
const RUNS_BACK = String.raw`\b(?:back|depth|extending)\b(?:(?! to\b).)*?`;

/** "Lot 4 fronts 25 feet on the north side of Oak Street and runs back 100 feet": a heading and the four sides, if words tell how it lies. */
export function linesByFront(line: string, description: string): string[] {
  const lengths = itemsOf(line).flatMap(({ kind, text }, i, items) =>
    kind === "length" && !says(items[i + 1], /\b(?:wide|width)$/i) ? text : [],
  );
  const told = wayIn(line, RUNS_BACK, "(?:erly|ward)");
  const back = told < 0 ? wayIn(`${line} ${description}`, "on the", SIDE) : told;
  if (back < 0 || lengths.length !== 2 || /\bother\b/i.test(line)) return [];
  const away = wayIn(description, "(?:feet|inches)", "(?:erly|ward(?:ly)?)? (?:from|of)"); // "146 feet westward from 17th Street"
  const along = away >= 0 && Math.abs(away - back) % 4 === 2 ? away : back + 2;
  const sides = [along, back, along + 4, back + 4].map((way, i) => `${WAYS[way % 8]}erly ${lengths[i % 2]}`);
  return [`${line.split(/\bfront/i)[0]} described as follows:`, ...sides];
}

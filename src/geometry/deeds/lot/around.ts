import { type Call, isStated } from "../call/call";
import { says } from "../call/walk";
import { norm360 } from "../measures/bearing-label";
import { givesBearing } from "../page/openings";
import { itemsOf } from "../words/items";
import type { Read } from "./description";
import { closes } from "./way-there";

/** "Northerly by Beach Street, 80 feet; easterly by Howe, 150 feet": the lot's side, or the way? Whoever writes "thence" means the way. */
export function isInTurn(found: readonly Read[]): boolean {
  const stated = found.filter(({ call }) => isStated(call));
  return stated.length > 1 && stated.every(({ line }) => SIDE.test(line));
}
const SIDE =
  /^(?:and\s+)?(?:(?:on\s+)?the\s+)?(?:north|south|east|west)(?:[\w-]*\W+(?:line|side|boundary|by|on|upon|along)|\w*(?:erly|wardly)\b.*\b(?:by|on|upon|along))\b/i;

/** "Bounded northerly by Elm Street, 92 feet; easterly by Howe, 115 feet; southerly …": the sides, if all of them go around a lot. `head`: what stands before them. */
export function sidesAround(found: readonly Read[], head: string): Call[] | null {
  const calls = found.map(({ call }) => call);
  const isBounded = /\bbound(?:ed|s)\b/i.test(head) && !found.some(({ line }) => givesBearing(line));
  if (!isBounded || !isInTurn(found) || !closes(calls)) return null;
  const turns = calls.map(({ az }, i) => norm360(calls[(i + 1) % calls.length]!.az - az));
  const along = turns.every((turn) => turn > 0 && turn < 180) ? 90 : turns.every((turn) => turn > 180) ? -90 : 0;
  const note = "its words name the lot's side, which runs so";
  return along
    ? calls.map((call) => ({ ...call, az: norm360(call.az + along), approx: true, rough: true, note }))
    : null;
}

const WAYS = ["north", "northeast", "east", "southeast", "south", "southwest", "west", "northwest"];
const wayIn = (text: string, before: string, behind: string): number => {
  const [, way = ""] = new RegExp(`${before} (${WAYS.join("|")})${behind}`, "is").exec(text) ?? [];
  return WAYS.indexOf(way.toLowerCase());
};
/** "On the | north side of Oak Street", "on the | north line of Oak Street", but not "… of Lot 4" */
const OF_STREET = "(?:er[nl]y?)? (?:side|line) of (?!(?:said |the )?(?:lot|land|tract|block)\\b)";
/** "Running back 100 feet | northerly", but not "… to an alley running | northerly" */
const RUNS_BACK = String.raw`\b(?:back|depth|extending)\b(?:(?! to\b).)*?`;

/** "Lot 4 fronts 25 feet on the north side of Oak Street and runs back 100 feet": a heading and the four sides, if words tell how it lies. */
export function linesByFront(line: string, description: string): string[] {
  const lengths = itemsOf(line).flatMap(({ kind, text }, i, items) =>
    kind === "length" && !says(items[i + 1], /\b(?:wide|width)$/i) ? text : [],
  );
  const told = wayIn(line, RUNS_BACK, "(?:erly|ward)");
  const back = told < 0 ? wayIn(`${line} ${description}`, "on the", OF_STREET) : told;
  if (back < 0 || lengths.length !== 2 || /\bother\b/i.test(line)) return [];
  const away = wayIn(description, "(?:feet|inches)", "(?:erly|ward(?:ly)?)? (?:from|of)"); // "146 feet westward from 17th Street"
  const along = away >= 0 && Math.abs(away - back) % 4 === 2 ? away : back + 2;
  const sides = [along, back, along + 4, back + 4].map((way, i) => `${WAYS[way % 8]}erly ${lengths[i % 2]}`);
  return [`${line.split(/\bfront/i)[0]} described as follows:`, ...sides];
}

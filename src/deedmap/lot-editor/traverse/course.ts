import { DescDraw } from "../../../geometry";
import type { DistanceResult } from "../../../geometry/types";

/** The bearing and the distance that a call states. */
export interface Course {
  bearing: { az: number; general?: true };
  /** The bearing's own words. */
  words: string;
  distance: DistanceResult;
}

/** What a number without a unit is in, and the project's foot. */
export interface TypedUnits {
  typed: string;
  foot: string;
}

export interface Found {
  course?: Course;
  /** Why a distance that stands behind a bearing can't be used. */
  badDistance?: string;
  /** Words that only name the line that the call follows. */
  side?: string;
}

/** A distance comes early in a call. What runs on longer is no call, and would take long to try. */
const MOST_WORDS = 60;

/**
 * Finds the distance that stands right behind a bearing: "N 45 30 E | 4 rods and 3 links to Lot 7". Deeds also write
 * whose land lies between them, as in "westerly by land of Howe 300 feet": then it is the only length that the call has.
 */
export function findCourse(words: readonly string[], units: TypedUnits): Found {
  const apart: Course[] = [];
  const found: Found = {};
  let isRefused = false;
  for (let at = 1; at < Math.min(words.length, MOST_WORDS); at++) {
    const length = lengthAt(words, at);
    if (!length) continue;
    const before = joined(words, at);
    const bearing = DescDraw.parseBearing(before);
    if (bearing?.az === undefined) {
      if (bearing?.side) found.side = before;
      continue;
    }
    // Without its last word a bearing reads otherwise, or not at all.
    const isBehind = at === 1 || DescDraw.parseBearing(joined(words, at - 1))?.az !== bearing.az;
    const distance = readLength(length.text, units);
    const course = { bearing, words: before, distance };
    if (distance.ok && distance.ft !== null) {
      if (isBehind) return { course };
      if (!UNIT.test(length.text)) continue; // elsewhere a bare number is a lot's or a road's
      apart.push(course);
      at += length.count - 1;
    } else if (distance.error && !/^an?\b/i.test(length.text)) {
      if (isBehind || !found.badDistance) found.badDistance = distance.error;
      isRefused ||= isBehind || (distance.error === SEVERAL && SIDE_BY_SIDE.test(length.text));
    }
  }
  if (isRefused || !apart.length) return found;
  if (apart.length > 1) return { badDistance: SEVERAL };
  if (words.some((word) => /^radius\b/i.test(word))) return { badDistance: "it's a curve's radius" };
  return { course: apart[0]! };
}

const SEVERAL = "it gives more than one";

function readLength(text: string, { typed, foot }: TypedUnits): DistanceResult {
  const length = DescDraw.parseDistance(text, typed, { foot });
  const sizes = length.parts?.map(({ unit }) => DescDraw.UNITS[unit]) ?? [];
  // "4 rods and 3 links" is one length; "the 20 foot road 300 feet" has two.
  const isOne = sizes.every((size, i) => i === 0 || size < sizes[i - 1]!);
  return isOne ? length : { ...length, ok: false, error: SEVERAL };
}

const joined = (words: readonly string[], end: number) =>
  words
    .slice(0, end)
    .join(" ")
    .replace(/[\s,]+$/, "");

const QUALIFIED = String.raw`(?:(?:about|approximately|approx\.?|nearly|some|circa|roughly|more or less)\s+)?`;
const NUMBER_WORDS =
  "one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|" +
  "eighteen|nineteen|twenty|thirty|fou?rty|fifty|sixty|seventy|eighty|ninety|a|half";
const NUMBER = new RegExp(String.raw`^[\s,]*${QUALIFIED}(?:[\d½¼¾⅓⅔⅛]|(?:${NUMBER_WORDS})\b)`, "i");

/** Where the words go on to say where the call runs. */
const GOES_ON = /^(?:to|by|along|from|in|on|at|over|through|until|till|unto|being|which|where|crossing|passing)$/i;

/** "45 30 E", "30° East", "45 West": a number that is still the bearing's. */
const OF_BEARING = /(?<![\w'’])[NSEW](?![\w'’])|°|(?<![a-z])deg|^[\d.]+\s+(?:north|south|east|west)/i;

export const UNIT_WORDS =
  "(?:feet|foot|ft|inch(?:es)?|rods?|rds?|poles?|perch(?:es)?|chains?|ch|links?|lks?|met(?:er|re)s?|m|paces?|yards?|" +
  "yds?|varas?|miles?|fathoms?)";
/** "100 feet and 50 feet": neither is the whole, unlike in "the 20 foot road 100 feet". */
const SIDE_BY_SIDE = new RegExp(String.raw`(?:['′]|${UNIT_WORDS}\b)[\s,]*(?:and\s+)?\d`, "i");
const UNIT = new RegExp(String.raw`['′]|(?<![a-z])${UNIT_WORDS}\b`, "i");

/** The words of a length that begins here, up to where the call goes on. */
function lengthAt(words: readonly string[], at: number): { text: string; count: number } | null {
  if (!NUMBER.test(words.slice(at, at + 4).join(" "))) return null;
  const end = words.findIndex((word, i) => i > at && GOES_ON.test(word));
  const own = words.slice(at, end < 0 ? undefined : end);
  const text = own.join(" ").replace(/^[\s,]+/, "");
  return OF_BEARING.test(text) ? null : { text, count: own.length };
}

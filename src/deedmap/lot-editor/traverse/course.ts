import { DescDraw, lengthsIn, numbersIn, ownLength } from "../../../geometry";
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
  /** Why the call's distance can't be used. */
  badDistance?: string;
  /** Words that only name the line that the call follows. */
  side?: string;
}

/** Where a call's length stands. */
interface Span {
  at: number;
  end: number;
}

/** What runs on longer is no call, and would take long to try. */
const LONGEST = 1500;
const MOST_NUMBERS = 40;

const SEVERAL = "it gives more than one";
const CURVED = "it's a curve's. Give the bearing and length of its chord";

/**
 * Cuts a call into the way it runs, its length, along whom and to what corner. The length stands right behind the bearing
 * ("N 45 30 E | 4 rods and 3 links to Lot 7"), or behind those whose land the call follows ("westerly by land of Howe |
 * 300 feet"), or before both ("120 feet | N 45° E").
 */
export function findCourse(call: string, units: TypedUnits): Found {
  const text = call.slice(0, LONGEST);
  const behind = numbersIn(text)
    .slice(0, MOST_NUMBERS)
    .find((at) => isBehindBearing(text, at));
  const own = behind === undefined ? ownLength(text, lengthsIn(text)) : lengthFrom(text, behind);
  if (own === "several" || (own && BETWEEN.test(text.slice(0, own.at)))) return { badDistance: SEVERAL };
  if (!own) return lengthsIn(text).length && CURVE.test(text) ? { badDistance: CURVED } : {};

  // Behind "to" the words tell of the corner.
  const words = cut(text.slice(0, own.at)) || cut(text.slice(own.end).split(/\b(?:to|until|unto)\b/i)[0]!);
  const bearing = DescDraw.parseBearing(words);
  if (bearing?.az === undefined) return bearing?.side ? { side: words } : {};
  if (followsCurve(text, own)) return { badDistance: CURVED };

  const distance = readLength(text.slice(own.at, own.end), units);
  if (!distance.ok || distance.ft === null) return { badDistance: distance.error ?? "" };
  return { course: { bearing, words, distance } };
}

/** "Between 100 and | 120 feet". */
const BETWEEN = /\bbetween\s+(?:about\s+)?[\w.]+\s+and\s*$/i;

const cut = (words: string) => words.replace(/^[\s,]+|(?:[\s,]|\b(?:for|an?|an?\s+distance\s+of)\b)+$/gi, "");

/** Without its last word a bearing reads otherwise, or not at all. */
function isBehindBearing(text: string, at: number): boolean {
  const before = cut(text.slice(0, at));
  const az = before ? DescDraw.parseBearing(before)?.az : undefined;
  return az !== undefined && DescDraw.parseBearing(cut(before.replace(/\S+$/, "")))?.az !== az;
}

/** Where a call's own words end, when its length has no unit that would tell. */
const GOES_ON =
  /[\s,]+(?:to|by|along|from|in|on|at|over|through|until|till|unto|being|which|where|crossing|passing)\b/i;

function lengthFrom(text: string, at: number): Span | "several" {
  const rest = text.slice(at);
  const lengths = lengthsIn(rest);
  // "100 to 120 feet"
  if (lengths[0] && /^\S+\s+to\s*$/i.test(rest.slice(0, lengths[0].at))) return "several";
  if (lengths[0]?.at !== 0) lengths.unshift({ at: 0, end: GOES_ON.exec(rest)?.index ?? rest.length, of: "call" });
  const own = ownLength(rest, lengths, true)!;
  if (own === "several" || lengthsIn(text.slice(0, at)).some(({ of }) => of === "call")) return "several";
  // "10 feet 6 to a stake": what the 6 is can only be asked.
  const [more] = /^(?:\s+(?:and\s+)?\d[\d.]*(?!\w))?/i.exec(rest.slice(own.end))!;
  return { at: at + own.at, end: at + own.end + more.length };
}

/** A curve's own length, or its radius, is no straight line's. Its chord is. */
function followsCurve(text: string, { at, end }: Span): boolean {
  const along = text.slice(0, end) + text.slice(end).split(/\b(?:to|until|unto)\b/i)[0]!;
  const isChord = /\bchord\b/i.test(text.slice(0, at)) || /^[\s(]*chord\b/i.test(text.slice(end));
  return CURVE.test(along) && !isChord;
}

const CURVE =
  /\b(?:along|on|by|with|in|following|around)\s(?:(?!tangent)[^,;]){0,60}?\b(?:curved?|arc)\b(?!\s+(?:street|st|road|rd|avenue|ave|lane|drive|way)\b)|\b(?:curving|curves|radius|radial|central angle|delta)\b/i;

function readLength(text: string, { typed, foot }: TypedUnits): DistanceResult {
  const read = (words: string) => DescDraw.parseDistance(words, typed, { foot });
  const length = read(text);
  if (!length.ok) return length;
  // Old surveys write "10 r." for rods. Without a unit that is known, it would count as feet.
  const letter = lengthsIn(text).length ? undefined : /(?<![a-z'’])[a-z](?=\.?(?:[\s,]|$))/i.exec(text)?.[0];
  if (letter) return { ...length, ok: false, error: `unknown unit "${letter}" in "${text}"` };
  // "4 chains (270 feet)": a drawing adds both up, but here somebody can be asked.
  const isSame =
    read(text.replace(/\([^()]*\)/g, (bracket) => (lengthsIn(bracket).length ? " " : bracket))).ft === length.ft;
  return isSame ? length : { ...length, ok: false, error: SEVERAL };
}

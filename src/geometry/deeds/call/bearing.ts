import { isNum, numberOf } from "../../read-number";
import { norm360 } from "../measures/bearing-label";
import type { BearingResult } from "../measures/types";
import { itemsOf } from "../words/items";
import { accountOf } from "./account";

/** Reads a call's bearing: an azimuth, the deed's words, or a record with an azimuth, a quadrant bearing or a text. */
export function parseBearing(input: unknown): BearingResult {
  if (input === null || input === undefined) return null;
  if (typeof input === "number") return Number.isFinite(input) ? { az: norm360(input) } : null;
  if (typeof input !== "object") return readBearing(String(input));
  const { az, quadrant, dir, deg, min, sec, text } = input as Record<string, unknown>;
  if (isNum(az)) return { az: norm360(Number(az)) };
  if (quadrant && dir) {
    const angle = (numberOf(deg) || 0) + (numberOf(min) || 0) / 60 + (numberOf(sec) || 0) / 3600;
    return quadrantToAz(firstLetter(quadrant), angle, firstLetter(dir));
  }
  return text === null || text === undefined ? null : readBearing(String(text));
}

const firstLetter = (word: unknown) => String(word).trim().charAt(0).toUpperCase();

function quadrantToAz(quadrant: string, deg: number, dir: string): NonNullable<BearingResult> {
  if (!/^[NS]$/.test(quadrant) || !/^[EW]$/.test(dir)) return { error: "quadrant must be N or S and direction E or W" };
  if (deg > 90) return { error: "a quadrant bearing cannot exceed 90°" };
  const fromNorth = quadrant === "N" ? deg : 180 - deg;
  return { az: norm360(dir === "E" ? fromNorth : -fromNorth) };
}

const WRITE_ONE = "write the one you take, in figures";

/** Reads a deed's words: a bearing in figures beats whatever direction words stand beside it. */
function readBearing(given: string): NonNullable<BearingResult> {
  const { ways, lengths, strays, fault, unknown, twofold, isSeveral, isCurve } = accountOf(given);
  if (fault?.of === "bearing") return { error: fault.error };
  const inFigures = ways.filter((way) => way.given === "figures");
  const stated = inFigures.length ? inFigures : ways.filter((way) => way.given !== "general");
  const [first] = stated;
  if (stated.some(({ az }) => Math.abs(az - first!.az) > 1e-9))
    return { error: `the words give more than one bearing ("${given}"): ${WRITE_ONE}` };
  // "45 N" has a number that nobody can place.
  const isBroken = !inFigures.length && (strays.length > 0 || lengths.some(({ parts }) => !parts[0]!.unit));
  if (first) return unknown || twofold || isSeveral || isCurve || isBroken ? refuse(given) : { az: first.az };
  return ways[0] ? { az: ways[0].az, general: true } : refuse(given);
}

function refuse(given: string): NonNullable<BearingResult> {
  const side = sideNamed(given);
  if (!side) return { error: `could not read the bearing "${given}"` };
  return {
    error:
      `"${side}" says which line of the land the call follows, not the way it runs ("${given}"): ` +
      "give the call's bearing, from the deed's words or, graded approximate, from the line it follows",
    side: true,
  };
}

/** Whether the direction word at `at` names a side of the land ("the westerly line"), and not the call's way ("in a westerly direction"). */
export function namesSide(text: string, at: number, len: number): boolean {
  return itemsOf(text).some((item) => item.kind === "way" && item.isSide && item.at < at + len && item.end > at);
}

/** The side of the land that the text names, as written: "westerly line". */
function sideNamed(text: string): string | null {
  const side = itemsOf(text).find((item) => item.kind === "way" && item.isSide);
  if (!side) return null;
  const [, next = ""] = /^(\s+(?!(?:and|or)\b)[a-z]+(?:[ -]lines?\b)?)/i.exec(text.slice(side.end)) ?? [];
  return side.text + next;
}

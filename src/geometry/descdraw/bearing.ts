import { isNum, numberOf } from "../read-number";
import { norm360 } from "./angle";
import { sideNamed } from "./direction";
import type { BearingResult } from "./types";
import { accountOf } from "./words/account";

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
  const { ways, fault, unknown, isSeveral, isCurve, chord } = accountOf(given);
  if (fault?.of === "bearing") return { error: fault.error };
  const best = ["figures", "point", "word"]
    .map((kind) => ways.filter((way) => way.given === kind))
    .find(({ length }) => length);
  const [first] = best ?? [];
  if (first && best!.some(({ az }) => Math.abs(az - first.az) > 1e-9))
    return { error: `the words give more than one bearing ("${given}"): ${WRITE_ONE}` };
  if (first && !unknown && !isSeveral && !isCurve) return { az: first.az };
  const general = first ? undefined : ways[0];
  if (general) return { az: general.az, general: true };
  return refuse(given);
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

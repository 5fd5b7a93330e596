import { isNum, numberOf } from "../read-number";
import { norm360, normalizeAngleText, parseAngle, withoutClosingDegree } from "./angle";
import { formatBearing } from "./bearing-label";
import { GENERAL, generalDirection, sideNamed } from "./direction";
import type { BearingResult } from "./types";
import { fixFractions, wordsToNumbers } from "./words";

/** The points of the compass from north clockwise, 11.25° apart; B is "by". */
const POINTS = (
  "N NBE NNE NEBN NE NEBE ENE EBN E EBS ESE SEBE SE SEBS SSE SBE " +
  "S SBW SSW SWBS SW SWBW WSW WBS W WBN WNW NWBW NW NWBN NNW NBW"
).split(" ");

const WRITE_ONE = "write the one you take, in figures";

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

/**
 * Reads a deed's words. The most exact reading comes first, so that a bearing in figures beats whatever direction words
 * stand beside it; what can be read two ways is refused. `restated` counts the bearings in brackets already taken apart.
 */
function readBearing(given: string, restated = 0): NonNullable<BearingResult> {
  const { text, conflict } = inFigures(given);
  if (conflict) return { error: `the bearing says ${conflict} in figures ("${given}"): ${WRITE_ONE}` };
  const plain = normalizeAngleText(text);
  return (
    readRestated(given, text, restated) ??
    readPoint(plain) ??
    readAzimuth(plain, text) ??
    readQuadrant(plain, text) ??
    readAmongWords(plain, given) ??
    readPoint(POINT_AND_NEIGHBOUR.exec(plain)?.[1] ?? "") ??
    readGeneral(text) ??
    refuse(text, given)
  );
}

const FIGURE = String.raw`\d+(?:\.\d+)?(?:\s+\d+\s*/\s*\d+)?`;
const TWICE = new RegExp(String.raw`(?<![\d.])(${FIGURE})\s*\(\s*(${FIGURE})\s*\)`, "g");

/** Numbers in figures, each once. `conflict`: the first number whose words and figures differ. */
function inFigures(given: string): { text: string; conflict: string } {
  let conflict = "";
  const text = wordsToNumbers(fixFractions(given).replace(/\band\s+by\b/gi, "by"))
    .replace(/(?<=\d)[\s-]*(?=(?:degree|minute|second)s?\b)/gi, " ")
    .replace(TWICE, (_, words, figures) => {
      if (!conflict && parseAngle(words)?.deg !== parseAngle(figures)?.deg)
        conflict = `${words} in words and (${figures})`;
      return figures;
    })
    .replace(/((?:degree|minute|second)s?|[°'′’])\s*,\s*/gi, "$1 ");
  return { text, conflict };
}

// Each bracket is read with and without, so every further one doubles the work. No bearing is restated this often.
const MOST_RESTATED = 4;

const QUADRANT = /^\s*(?:due\s+)?(?:north|south|n|s)(?![a-z])\.?/i;

/** "North one degree fifty-seven minutes (1° 57') West": both must say the same. */
function readRestated(given: string, text: string, restated: number): BearingResult {
  if (restated === MOST_RESTATED) return null;
  const firstFigure = text.search(/\d/);
  const bracket = [...text.matchAll(/\([^()]*\)/g)].find(({ 0: all, index }) => index > firstFigure && /\d/.test(all));
  if (!bracket || !/[°º'′’‘`"″”“]|(?<![a-z])(?:deg|min|sec)/i.test(bracket[0])) return null;
  const before = text.slice(0, bracket.index);
  const after = text.slice(bracket.index + bracket[0].length);
  const inside = bracket[0].slice(1, -1);

  const quadrant = QUADRANT.test(inside) ? "" : `${QUADRANT.exec(before)?.[0] ?? ""} `;
  const rest = /(?<![a-z])(?:east|west|e|w)\.?\s*$/i.test(inside) ? "" : ` ${after}`;
  const words = readBearing(`${before} ${after}`, restated + 1);
  const figures = readBearing(quadrant + inside + rest, restated + 1);
  if (words.az === undefined) return figures.az === undefined ? null : figures;
  if (figures.az === undefined || agree(words.az, figures.az)) return words;
  const said = `${formatBearing(words.az)} in words and (${inside}) in figures`;
  return { error: `the bearing says ${said} ("${given}"): ${WRITE_ONE}` };
}

const agree = (a: number, b: number) => Math.abs(a - b) <= 1e-9;

/** "Due East", "Northeast", "NE by E". */
function readPoint(plain: string): BearingResult {
  const az = pointAzimuth(plain);
  return az === null ? null : { az };
}

/** A point of the compass that begins a call, and the words that say what the call runs along or to. */
const POINT_AND_NEIGHBOUR =
  /^(?:DUE )?([NSEW]{1,3}(?:[ -][NSEW]{1,2})?(?: B(?:Y|\.)? ?[NSEW])?)[ ,]+(?:BY|ALONG|ON|UPON|WITH|IN|OVER|ACROSS|THROUGH|PARALLEL|AT|FROM|TO)\b/;

function pointAzimuth(plain: string): number | null {
  const named = plain.replace(/^DUE /, "");
  const exact = GENERAL.get(named);
  if (exact !== undefined) return exact;
  const point = POINTS.indexOf(named.replace(/\bB(?:Y|\.)?(?= |$)/g, "B").replace(/[ .-]/g, ""));
  return point < 0 ? null : point * 11.25;
}

function readGeneral(text: string): BearingResult {
  const az = generalDirection(text);
  return az === null ? null : { az, general: true };
}

function readAzimuth(plain: string, text: string): BearingResult {
  const written = /^AZ(?:IMUTH)?(?![A-Z])\.?(.*)$/.exec(plain)?.[1];
  if (written === undefined) return null;
  // The angle reader passes over hyphens, and would read -10 as 10.
  if (/^[ :=]*[-−–]/.test(written)) return { error: `an azimuth is 0° to 360° ("${text}")` };
  const deg = parseAngle(written)?.deg;
  return deg === undefined || deg >= 360 ? { error: `could not read the azimuth "${text}"` } : { az: deg };
}

function readQuadrant(plain: string, text: string): BearingResult {
  const [, quadrant, written, dir] = /^([NS])(.*)([EW])$/.exec(plain) ?? [];
  const angle = written === undefined ? null : parseAngle(withoutClosingDegree(written));
  if (!angle) return null;
  if (angle.error !== undefined) return { error: `${angle.error} in "${text}"` };
  const bearing = quadrantToAz(quadrant!, angle.deg, dir!);
  return bearing.error === undefined ? bearing : { error: `${bearing.error} ("${text}")` };
}

const BEARING_IN_TEXT = /(?<=^|[ ([])([NS]) ?(\d[\d ./°'"-]*?)([EW])(?=[ ,;:.)\]]|$)/g;

/** A bearing in figures within a sentence: "N 12°20'40" W, along the westerly line of the lot". */
function readAmongWords(plain: string, given: string): BearingResult {
  // Such a word goes with a distance that should follow: the text was cut in the middle.
  if (/\b(?:ABOUT|APPROXIMATELY|APPROX|NEARLY|SOME|CIRCA|ROUGHLY)\.?$/.test(plain)) return null;
  const found = [...plain.matchAll(BEARING_IN_TEXT)].flatMap(([, quadrant, written, dir]) => {
    const deg = parseAngle(withoutClosingDegree(written!))?.deg;
    return deg === undefined ? [] : (quadrantToAz(quadrant!, deg, dir!).az ?? []);
  });
  const [az] = found;
  if (az === undefined) return null;
  if (found.every((other) => agree(az, other))) return { az };
  return { error: `the words give more than one bearing ("${given}"): ${WRITE_ONE}` };
}

function refuse(text: string, given: string): NonNullable<BearingResult> {
  const side = sideNamed(text);
  if (!side) return { error: `could not read the bearing "${text}"` };
  return {
    error:
      `"${side}" says which line of the land the call follows, not the way it runs ("${given}"): ` +
      "give the call's bearing, from the deed's words or, graded approximate, from the line it follows",
    side: true,
  };
}

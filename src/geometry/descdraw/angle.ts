import type { AngleResult } from "./types";
import { fixFractions } from "./words";

/** An azimuth brought into [0, 360). */
export function norm360(deg: number): number {
  const rest = deg % 360;
  return rest < 0 ? rest + 360 : rest + 0; // + 0, since -360 leaves a minus zero
}

/** Writes every way of marking directions, degrees, minutes and seconds in one: N 45°30'15" E. */
export function normalizeAngleText(text: string): string {
  return fixFractions(text)
    .toUpperCase()
    .replace(/\s+/g, " ")
    .trim()
    .replace(/\b(NORTH|SOUTH)[ -]?(EAST|WEST)\b/g, (_, first, second) => first[0] + second[0])
    .replace(/\b(?:NORTH|SOUTH|EAST|WEST)\b/g, (word) => word.charAt(0))
    .replace(/(?<=\d) ?D(?:EG)?\.(?=[ \d]|$)/g, "°")
    .replace(/(?<=\d) ?D(?= \d| [NSEW]\b|$)/g, "°")
    .replace(/(?<=\d) ?M\.?(?= \d| [NSEW]\b|$)/g, "'")
    .replace(/(?<![A-Z])DEG(?:REES?|S)?\.?/g, "°")
    .replace(/(?<![A-Z])MIN(?:UTES?|S)?\.?/g, "'")
    .replace(/(?<![A-Z])SEC(?:ONDS?|S)?\.?/g, '"')
    .replace(/[′’‘`]/g, "'")
    .replace(/[″”“]|''/g, '"')
    .replace(/[º˚]/g, "°")
    .replace(/(?<![A-Z])([NSEW])\.(?=\d|[A-Z]{2})/g, "$1 ") // the blank that "N 45 E.thence" lacks
    .replace(/(?<![A-Z])([NSEW])\./g, "$1")
    .replace(/(?<![.,; ])[.,; ]+$/, "")
    .replace(/ +/g, " ")
    .trim();
}

/** "45 30 deg" is 45°30': a degree sign that closes the whole angle marks none of its numbers. */
export const withoutClosingDegree = (angle: string): string => angle.trim().replace(/^([^°'"]*)°$/, "$1");

const PLACES = ["°", "'", '"'];
const FIGURE = /(\d+(?:\.\d+)?)\s*([°'"])?/g;

/** Reads degrees, minutes and seconds, with or without their marks. Null: the text is no angle. No sign is read. */
export function parseAngle(text: unknown): AngleResult {
  const angle = String(text ?? "")
    .trim()
    .replace(/^[:=]\s*/, "")
    .replace(/(?<![\d.])(\d+)\s+(\d+)\s*\/\s*(\d+)/, (_, whole, top, bottom) => `${+whole + top / bottom}`);
  const figures = [...angle.matchAll(FIGURE)];
  if (!figures.length || figures.length > 3 || !/^[\s-]*$/.test(angle.replace(FIGURE, ""))) return null;

  const values = [0, 0, 0];
  let next = 0;
  for (const [, figure, mark] of figures) {
    const place = mark ? PLACES.indexOf(mark) : next;
    if (place < next || place > 2) return null;
    values[place] = Number(figure);
    next = place + 1;
  }
  const [deg, min, sec] = values as [number, number, number];
  if (min >= 60 || sec >= 60) return { error: "minutes and seconds must be under 60" };
  return { deg: deg + min / 60 + sec / 3600 };
}

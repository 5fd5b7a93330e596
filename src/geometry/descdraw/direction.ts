import { fixFractions } from "./words";

/** The eight directions that deeds name loosely, as azimuths. */
export const GENERAL = new Map(["N", "NE", "E", "SE", "S", "SW", "W", "NW"].map((key, i) => [key, i * 45]));

const DIRECTION_WORD = /\b(?:(north|south)(?:[\s-]*(east|west))?|(east|west))(?:erly|wardly|wards?)\b/gi;

const WAY = /[\s-]*(?:direction|course|bearing)s?\b/iy;

// Two compass words apart ("north east") count as two further words here: read as one too, a long list of them would
// have more readings than time allows.
const SIDE = new RegExp(
  String.raw`[\s-]*(?:most\b[\s-]*)?` +
    String.raw`(?:(?:,\s*)?(?:(?:and|or)\s+|&\s*)?` +
    String.raw`(?:(?:north|south)(?:east|west)?|east|west)(?:erly|wardly|wards?|ern)?\b[\s-]*)*` +
    "(?:side-?lines?|(?:line|side|bound|corner|end|edge|margin|limit|part|portion|face|bank|shore|wall|fence|lot" +
    String.raw`|abutter|extension|prolongation)s?|boundary|boundaries|extremity|extremities|half|halves)\b`,
  "iy",
);

const OWNER = /(?<=\b(?:the|said|its|his|her|their|whose|same|aforesaid|above|first|last|bounded)[\s,]*)/iy;

/**
 * Whether the direction word at `at` tells which side of the land is meant ("the westerly line"), not which way the call
 * runs ("in a westerly direction").
 */
export function namesSide(text: string, at: number, len: number): boolean {
  if (matchesAt(WAY, text, at + len)) return false;
  return matchesAt(SIDE, text, at + len) || matchesAt(OWNER, text, at);
}

function matchesAt(pattern: RegExp, text: string, at: number): boolean {
  pattern.lastIndex = at;
  return pattern.test(text);
}

/** The way that a call runs by its words alone: 270 for "westerly". */
export function generalDirection(text: string): number | null {
  const plain = fixFractions(text).toUpperCase();
  for (const { 0: word, 1: first = "", 2: second = "", 3: alone = "", index } of plain.matchAll(DIRECTION_WORD)) {
    if (!namesSide(plain, index, word.length)) return azimuthOf(first.charAt(0) + second.charAt(0) + alone.charAt(0));
  }
  return abbreviatedDirection(plain.replace(/(?<![A-Z])([NSEW])\.(?=[NSEW'’L])/g, "$1"));
}

/** "N'ly", "NEly": short forms are read where a text begins, since elsewhere they could be anybody's initials. */
function abbreviatedDirection(text: string): number | null {
  const [all, start, key] = /^(\s*(?:DUE\s+)?)([NS][EW]?|[EW])['’.]?LY\b/.exec(text) ?? [];
  if (!all || namesSide(text, start!.length, all.length - start!.length)) return null;
  return azimuthOf(key!);
}

const azimuthOf = (key: string) => GENERAL.get(key) ?? null;

/** The side of the land that the text names, as written: "westerly line". */
export function sideNamed(text: string): string | null {
  for (const { 0: word, index } of text.matchAll(DIRECTION_WORD)) {
    const end = index + word.length;
    if (!namesSide(text, index, word.length)) continue;
    const next = /^\s+(?!(?:and|or)\b)([a-z]+)([ -]lines?\b)?/i.exec(text.slice(end));
    return next ? `${word} ${next[1]}${next[2] ?? ""}` : word;
  }
  return null;
}

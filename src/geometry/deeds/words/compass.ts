import { isAnd, readFraction } from "./numbers";
import type { Token } from "./tokens";
import { phraseAt } from "./vocabulary";

/** The points of the compass from north clockwise, 11.25° apart; B is "by". */
const POINTS = (
  "N NBE NNE NEBN NE NEBE ENE EBN E EBS ESE SEBE SE SEBS SSE SBE " +
  "S SBW SSW SWBS SW SWBW WSW WBS W WBN WNW NWBW NW NWBN NNW NBW"
).split(" ");
const AZIMUTHS = new Map(POINTS.map((point, i) => [point, i * 11.25]));

const LETTERS = { north: "N", south: "S", east: "E", west: "W" } as const;
const WORDS = new Map<string, { point: string; isGeneral: boolean }>();
for (const point of POINTS) WORDS.set(point.toLowerCase(), { point, isGeneral: false });
for (const first of ["north", "south", ""] as const)
  for (const second of ["east", "west", ""] as const) {
    const point = `${first && LETTERS[first]}${second && LETTERS[second]}`;
    if (!point) continue;
    WORDS.set(first + second, { point, isGeneral: false });
    for (const ending of ["erly", "ly", "wardly", "ward", "wards", "erdly"])
      WORDS.set(first + second + ending, { point, isGeneral: true });
    WORDS.set(`${point.toLowerCase()}ly`, { point, isGeneral: true });
  }

/** Old spellings. "Est" alone is "estimated". */
for (const [word, point] of Object.entries({ northe: "N", southe: "S", easte: "E", weste: "W" }))
  WORDS.set(word, { point, isGeneral: false });
const BEHIND_POLE = new Map([
  ["est", { point: "E", isGeneral: false }],
  ["esterly", { point: "E", isGeneral: true }],
]);

export interface CompassRead {
  az: number;
  next: number;
  /** "Westerly", "N'ly": about that way. */
  isGeneral: boolean;
  /** One of the 32 points that nobody's name or initials could be: "NNE", "North by East". */
  isPoint: boolean;
}

/** The compass words that begin at `i`. `isNameAt`: a word there would make "by East" somebody's: "North by East Street". */
export function readCompass(
  tokens: readonly Token[],
  start: number,
  isNameAt: (i: number) => boolean,
): CompassRead | null {
  const first = firstPoint(tokens, start);
  if (!first) return null;
  let { point, isGeneral, next } = first;
  const isFirst =
    start === 0 ||
    /^(?:,|:|runs?|running|due)$/.test(tokens[start - 1]!.key) ||
    (tokens[next]?.key === "." && isThing(tokens, start - 1));
  for (
    let i = behindJoint(tokens, next, isFirst);
    !isGeneral && next - start < 6;
    i = behindJoint(tokens, next, isFirst)
  ) {
    const isShort = tokens[i]?.key === "ly"; // "N.E.ly"
    const longer = isShort ? { point, isGeneral: true, next: i + 1 } : longerPoint(point, tokens, i, isFirst);
    if (!longer) break;
    ({ point, isGeneral, next } = longer);
  }
  const by = isGeneral ? null : behindBy(tokens, next);
  const other = by === null ? undefined : WORDS.get(tokens[by]?.key ?? "");
  if (other && !other.isGeneral && AZIMUTHS.has(`${point}B${other.point}`) && !isNameAt(by! + 1)) {
    point += `B${other.point}`;
    next = by! + 1;
  }
  if (tokens[next]?.key === "." && tokens[next - 1]!.text.length < 3) next++;
  const part = isGeneral ? null : partOfPoint(point, tokens, next);
  if (part) return { ...part, isGeneral, isPoint: true };
  return { az: AZIMUTHS.get(point)!, next, isGeneral, isPoint: point.length > 2 };
}

function firstPoint(tokens: readonly Token[], start: number): LongerPoint | null {
  const { key, kind } = tokens[start] ?? { key: "", kind: "sign" };
  const first = kind === "word" ? WORDS.get(key) : undefined;
  return first ? { ...first, next: start + 1 } : key === "so" || key === "no" ? shortPole(tokens, start) : null;
}

/** "So. | West", "No. | by E.", but not "and so | West" or "Lot No. | E". */
function shortPole(tokens: readonly Token[], start: number): LongerPoint | null {
  const { key, text } = tokens[start]!;
  const hasStop = tokens[start + 1]?.key === ".";
  const before = start > 0 ? tokens[start - 1] : undefined;
  const isWord = key === "so" ? !hasStop && (text !== "So" || isAnd(before)) : isNumbered(tokens, start - 1);
  const next = hasStop ? start + 2 : start + 1;
  const behind = WORDS.get(tokens[behindBy(tokens, next) ?? next]?.key ?? "");
  if (isWord || !behind || !/^[EW]/.test(behind.point)) return null;
  return { point: key === "so" ? "S" : "N", isGeneral: false, next };
}

const isNumbered = (tokens: readonly Token[], i: number): boolean =>
  i >= 0 && phraseAt(tokens, i).roles.has("numbered");

/** "N.E. | ½ E.", "East | half a point S'ly": so much of a point further that way. "N ½ E" can be half a degree, "the NE 1/4" is land. */
function partOfPoint(point: string, tokens: readonly Token[], i: number): { az: number; next: number } | null {
  const fraction = readFraction(tokens, i);
  if (!fraction) return null;
  const named = behindOfPoint(tokens, fraction.next);
  const at = named ?? fraction.next;
  const towards = WORDS.get(tokens[at]?.key ?? "");
  if (towards?.point.length !== 1) return null;
  if (!named && (point.length < 2 || fraction.value < 0.5 || !point.includes(towards.point))) return null;
  const [from, to] = [AZIMUTHS.get(point)!, AZIMUTHS.get(towards.point)!];
  const turn = (to - from + 360) % 360;
  if (turn % 180 === 0) return null;
  const az = (from + (turn < 180 ? 1 : -1) * fraction.value * 11.25 + 360) % 360;
  return { az, next: tokens[at + 1]?.key === "." ? at + 2 : at + 1 };
}

/** "Half | a point", "a quarter | of a point" */
function behindOfPoint(tokens: readonly Token[], i: number): number | null {
  const at = tokens[i]?.key === "of" ? i + 1 : i;
  return tokens[at]?.key === "a" && tokens[at + 1]?.key === "point" ? at + 2 : null;
}

interface LongerPoint {
  point: string;
  isGeneral: boolean;
  next: number;
}

/** "North | east", "N. | N.E.", whose first two letters alone are no point. */
function longerPoint(point: string, tokens: readonly Token[], i: number, isFirst: boolean): LongerPoint | null {
  const { key } = tokens[i] ?? { key: "" };
  const more = WORDS.get(key) ?? (tokens[i + 1]?.key === "." ? undefined : BEHIND_POLE.get(key));
  const isGlued = key.length === 1 && tokens[i + 1]?.kind === "number" && tokens[i + 1]!.at === tokens[i]!.end;
  if (!more || isGlued || point.length + more.point.length > 3) return null; // "S E30 FT" was 330
  const both = { point: point + more.point, isGeneral: more.isGeneral, next: i + 1 };
  if (AZIMUTHS.has(both.point)) return both;
  return more.isGeneral || both.point.length > 2
    ? null
    : longerPoint(both.point, tokens, behindJoint(tokens, i + 1, isFirst), isFirst);
}

/** "Along the line | S. W. 60 rods", "up the creek | S. W. 60 rods": no name begins behind them. */
function isThing(tokens: readonly Token[], i: number): boolean {
  const { roles } = phraseAt(tokens, i);
  return tokens[i]!.text === tokens[i]!.key && !roles.has("numbered") && (roles.has("side") || roles.has("thing"));
}

/** "North-east", "N.E."; "N. E. 60 rods" where a call's way stands first, and no name. */
function behindJoint(tokens: readonly Token[], i: number, isFirst: boolean): number {
  const [before, joint, next, stop] = tokens.slice(i - 1, i + 3);
  const isClose = joint?.at === before!.end && next?.at === joint.end;
  const isApart = isFirst && stop?.key === "." && [before, next].every((letter) => /^[NESW]$/.test(letter!.text));
  const isOne =
    joint?.key === "-" ||
    (joint?.key === "/" && next?.key === "ly") || // "N/LY"
    (joint?.key === "." && (isClose || isApart));
  return isOne ? i + 1 : i;
}

/** "N by E", "NE b. E", "East and by South". */
function behindBy(tokens: readonly Token[], i: number): number | null {
  const at = tokens[i]?.key === "and" || tokens[i]?.key === "." ? i + 1 : i;
  if (tokens[at]?.key !== "by" && tokens[at]?.key !== "b") return null;
  return tokens[at + 1]?.key === "." ? at + 2 : at + 1;
}

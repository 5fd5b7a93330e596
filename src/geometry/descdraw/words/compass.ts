import type { Token } from "./tokens";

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
    for (const ending of ["erly", "wardly", "ward", "wards", "erdly"])
      WORDS.set(first + second + ending, { point, isGeneral: true });
    WORDS.set(`${point.toLowerCase()}ly`, { point, isGeneral: true });
  }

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
  const first = WORDS.get(tokens[start]?.key ?? "");
  if (!first || tokens[start]!.kind !== "word") return null;
  let { point, isGeneral } = first;
  let next = start + 1;
  for (let i = behindJoint(tokens, next); !isGeneral && next - start < 6; i = behindJoint(tokens, next)) {
    const isShort = tokens[i]?.key === "ly"; // "N.E.ly"
    const longer = isShort ? { point, isGeneral: true, next: i + 1 } : longerPoint(point, tokens, i);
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
  return { az: AZIMUTHS.get(point)!, next, isGeneral, isPoint: point.length > 2 };
}

/** "North | east", "N. | N.E.", whose first two letters alone are no point. */
function longerPoint(
  point: string,
  tokens: readonly Token[],
  i: number,
): { point: string; isGeneral: boolean; next: number } | null {
  const more = WORDS.get(tokens[i]?.key ?? "");
  if (!more || point.length + more.point.length > 3) return null;
  const both = { point: point + more.point, isGeneral: more.isGeneral, next: i + 1 };
  if (AZIMUTHS.has(both.point)) return both;
  return more.isGeneral || both.point.length > 2 ? null : longerPoint(both.point, tokens, behindJoint(tokens, i + 1));
}

/** "North-east", "N.E." */
function behindJoint(tokens: readonly Token[], i: number): number {
  const [joint, before] = [tokens[i], tokens[i - 1]];
  const isOne =
    joint?.key === "-" ||
    (joint?.key === "/" && tokens[i + 1]?.key === "ly") || // "N/LY"
    (joint?.key === "." && joint.at === before!.end && tokens[i + 1]?.at === joint.end);
  return isOne ? i + 1 : i;
}

/** "N by E", "NE b. E", "East and by South". */
function behindBy(tokens: readonly Token[], i: number): number | null {
  const at = tokens[i]?.key === "and" || tokens[i]?.key === "." ? i + 1 : i;
  if (tokens[at]?.key !== "by" && tokens[at]?.key !== "b") return null;
  return tokens[at + 1]?.key === "." ? at + 2 : at + 1;
}

import { wholeTurn } from "../numbers";
import type { DarkMask } from "./mask";
import { middleAxis } from "./middles";
import type { InkPoints, VotedLine } from "./votes";

/** A straight stroke, fitted to its own ink. */
export interface ShaftLine {
  /** From end a to end b, in degrees clockwise from the picture's top. */
  bearing: number;
  length: number;
  votes: number;
  /** Ink just beside the stroke, near end a and near end b: an arrowhead shows there. */
  headMass: [number, number];
  a: [number, number];
  b: [number, number];
}

const FEWEST_POINTS = 20;
/** Half a thin stroke's width at most. */
const ON_LINE = 2.5;
const LARGEST_BREAK = 6;
const SHORTEST = 15;

/** The longest unbroken stroke along a line: what else lies on the line by chance doesn't lengthen it. */
export function shaftAlong(
  points: InkPoints,
  { cos, sin, distance, votes }: VotedLine,
  mask: DarkMask,
): ShaftLine | null {
  const onVoted = within(points, ON_LINE, (i) => points.x[i]! * cos + points.y[i]! * sin - distance);
  if (onVoted.length < FEWEST_POINTS) return null;
  const voted = axisThrough(points, onVoted);
  const middle = middleAxis(mask, voted, ...longestPiece(alongAxis(points, onVoted, voted)));

  const { x, y, dx, dy } = middle ?? voted;
  const side = Math.max(ON_LINE, (middle?.half ?? 0) + 1);
  const offAxis = (i: number) => (points.y[i]! - y) * dx - (points.x[i]! - x) * dy;
  const shaft = middle ? within(points, side, offAxis) : onVoted;
  const [from, to] = longestPiece(alongAxis(points, shaft, { x, y, dx, dy }));
  const length = to - from;
  if (length < SHORTEST) return null;

  const headMass: [number, number] = [0, 0];
  const reach = Math.max(side + 0.5, 0.1 * length);
  for (let i = 0; i < points.x.length; i++) {
    const off = Math.abs(offAxis(i));
    if (off < side || off > reach) continue;
    const at = (points.x[i]! - x) * dx + (points.y[i]! - y) * dy;
    if (at >= from - 2 && at <= from + 0.18 * length) headMass[0]++;
    else if (at >= to - 0.18 * length && at <= to + 2) headMass[1]++;
  }
  return {
    bearing: wholeTurn((Math.atan2(dx, -dy) * 180) / Math.PI),
    length,
    votes,
    headMass,
    a: [x + from * dx, y + from * dy],
    b: [x + to * dx, y + to * dy],
  };
}

function within(points: InkPoints, reach: number, offOf: (i: number) => number): number[] {
  const near: number[] = [];
  for (let i = 0; i < points.x.length; i++) if (Math.abs(offOf(i)) <= reach) near.push(i);
  return near;
}

const alongAxis = (points: InkPoints, chosen: readonly number[], { x, y, dx, dy }: ReturnType<typeof axisThrough>) =>
  Float64Array.from(chosen, (i) => (points.x[i]! - x) * dx + (points.y[i]! - y) * dy).sort();

/** The line from which the points lie least far. */
function axisThrough(points: InkPoints, chosen: readonly number[]) {
  const mean = (of: Float64Array) => chosen.reduce((sum, i) => sum + of[i]!, 0) / chosen.length;
  const [x, y] = [mean(points.x), mean(points.y)];
  let [xx, yy, xy] = [0, 0, 0];
  for (const i of chosen) {
    const [u, v] = [points.x[i]! - x, points.y[i]! - y];
    xx += u * u;
    yy += v * v;
    xy += u * v;
  }
  const angle = Math.atan2(2 * xy, xx - yy) / 2;
  return { x, y, dx: Math.cos(angle), dy: Math.sin(angle) };
}

function longestPiece(sorted: Float64Array): [number, number] {
  let longest: [number, number] = [0, 0];
  let from = sorted[0]!;
  for (const [i, at] of sorted.entries()) {
    const next = sorted[i + 1] ?? Infinity;
    if (next - at <= LARGEST_BREAK) continue;
    if (at - from > longest[1] - longest[0]) longest = [from, at];
    from = next;
  }
  return longest;
}

import { wholeTurn } from "../numbers";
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
/** Half a stroke's width at most. */
const ON_LINE = 2.5;
const LARGEST_BREAK = 6;
const SHORTEST = 15;

/** The longest unbroken stroke along a line: what else lies on the line by chance doesn't lengthen it. */
export function shaftAlong(points: InkPoints, { cos, sin, distance, votes }: VotedLine): ShaftLine | null {
  const near: number[] = [];
  for (let i = 0; i < points.x.length; i++)
    if (Math.abs(points.x[i]! * cos + points.y[i]! * sin - distance) <= ON_LINE) near.push(i);
  if (near.length < FEWEST_POINTS) return null;

  const { x, y, dx, dy } = axisThrough(points, near);
  const along = (i: number) => (points.x[i]! - x) * dx + (points.y[i]! - y) * dy;
  const [from, to] = longestPiece(Float64Array.from(near, along).sort());
  const length = to - from;
  if (length < SHORTEST) return null;

  const headMass: [number, number] = [0, 0];
  const reach = Math.max(3, 0.1 * length);
  for (let i = 0; i < points.x.length; i++) {
    const off = Math.abs((points.y[i]! - y) * dx - (points.x[i]! - x) * dy);
    if (off < ON_LINE || off > reach) continue;
    const at = along(i);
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

import { between, wholeTurn } from "../numbers";
import type { DarkMask } from "./mask";
import { type ShaftLine, shaftAlong } from "./shaft";
import type { Steps } from "./steps";
import { type InkPoints, linesThrough } from "./votes";

/** Where an arrow points, in degrees clockwise from the picture's top. */
export interface ArrowAxis {
  bearing: number;
  /** Null where no straight line agrees with the hint: the bearing is then the hint. */
  line: ShaftLine | null;
  /** False when the arrowhead lies at the other end. */
  agree: boolean;
  /** Whether the arrowhead says this bearing. Null when it says nothing. */
  headEnd: boolean | null;
  /** Another line as long leaves the same end: both may be sides of a needle, and north lies between them. */
  forks?: true;
}

/** Its ends as somebody saw them, roughly. */
export interface ArrowFocus {
  tip: Spot | null;
  tail: Spot | null;
}

type Spot = readonly [x: number, y: number];

/** More say nothing new, and cost time. */
const MOST_POINTS = 80_000;
const FEWEST_POINTS = 20;
const NEAR_HINT = 25;
/** Of the arrow's length. */
const ENDS_WITHIN = 0.2;
const ROWS_AT_ONCE = 256;

/** The shaft is an arrow's longest straight stroke. */
export function* arrowSteps(mask: DarkMask, hint?: number | null, focus?: ArrowFocus | null): Steps<ArrowAxis | null> {
  const points = yield* inkPoints(mask, focus);
  if (!points) return null;
  const lines: ShaftLine[] = [];
  for (const line of yield* linesThrough(points, mask, hint ?? null)) {
    const shaft = shaftAlong(points, line, mask);
    if (shaft) lines.push(shaft);
    yield;
  }
  const [strongest] = lines;
  if (!strongest) return null;
  if (hint === null || hint === undefined) return axisOf(strongest, headOf(strongest) ?? strongest.bearing);

  const alongHint = ({ bearing }: ShaftLine) => Math.min(between(bearing, hint), between(bearing + 180, hint));
  const line = lines.find(
    (line) => alongHint(line) <= NEAR_HINT && line.length >= 0.35 * strongest.length && joins(line, focus),
  );
  if (!line) return { bearing: hint, line: null, agree: false, headEnd: null };
  const isAhead = between(line.bearing, hint) <= between(line.bearing + 180, hint);
  const axis = axisOf(line, isAhead ? line.bearing : wholeTurn(line.bearing + 180));
  return lines.some((other) => forksFrom(line, other)) ? { ...axis, forks: true } : axis;
}

/** Whether it runs from one end to the other, as far as those were seen. */
function joins(line: ShaftLine, focus?: ArrowFocus | null): boolean {
  if (!isFocused(focus)) return true;
  const { tip, tail } = focus;
  const most = ENDS_WITHIN * Math.hypot(tip[0] - tail[0], tip[1] - tail[1]);
  return distanceFrom(line, tip) <= most && distanceFrom(line, tail) <= most;
}

function forksFrom(line: ShaftLine, other: ShaftLine): boolean {
  const apart = Math.min(between(line.bearing, other.bearing), between(line.bearing + 180, other.bearing));
  if (apart > 35 || other.length < 0.6 * line.length) return false;
  const off = Math.max(distanceFrom(line, other.a), distanceFrom(line, other.b));
  const gaps = [line.a, line.b].flatMap(([x, y]) => [other.a, other.b].map(([u, v]) => Math.hypot(x - u, y - v)));
  // A thick shaft holds slanting lines too, but those don't leave it.
  return Math.min(...gaps) <= Math.max(6, 0.1 * line.length) && off > Math.max(6, 0.07 * line.length);
}

function distanceFrom({ a: [x, y], b: [u, v], length }: ShaftLine, [px, py]: readonly [number, number]): number {
  return Math.abs((px - x) * (v - y) - (py - y) * (u - x)) / length;
}

function axisOf(line: ShaftLine, bearing: number): ArrowAxis {
  const head = headOf(line);
  const says = head === null ? null : between(head, bearing) < 45;
  return { bearing, line, agree: says ?? true, headEnd: says };
}

/** The bearing that the arrowhead says: there is clearly more ink beside the shaft at one end than at the other. */
function headOf({ bearing, headMass: [atA, atB] }: ShaftLine): number | null {
  if (atB > 1.25 * atA) return bearing;
  if (atA > 1.25 * atB) return wholeTurn(bearing + 180);
  return null;
}

function* inkPoints({ m, w, h }: DarkMask, focus?: ArrowFocus | null): Steps<InkPoints | null> {
  const isNear = nearArrow(focus);
  const places: number[] = [];
  for (let y = 0, at = 0; y < h; y++) {
    for (let x = 0; x < w; x++, at++) if (m[at] && (!isNear || isNear(x, y))) places.push(at);
    if (y % ROWS_AT_ONCE === 0) yield;
  }
  if (places.length < FEWEST_POINTS) return null;
  const every = Math.ceil(places.length / MOST_POINTS);
  const kept = every > 1 ? places.filter((_, i) => i % every === 0) : places;
  return { x: Float64Array.from(kept, (at) => at % w), y: Float64Array.from(kept, (at) => Math.floor(at / w)) };
}

/** Both ends were seen, and apart. */
export const isFocused = (focus?: ArrowFocus | null): focus is { tip: Spot; tail: Spot } =>
  !!focus?.tip && !!focus.tail && Math.hypot(focus.tip[0] - focus.tail[0], focus.tip[1] - focus.tail[1]) > 20;

/** The lots beside an arrow, and the sheet's frame, have straight lines too, and longer ones. */
function nearArrow(focus?: ArrowFocus | null): ((x: number, y: number) => boolean) | null {
  if (!isFocused(focus)) return null;
  const [u, v] = focus.tail;
  const [du, dv] = [focus.tip[0] - u, focus.tip[1] - v];
  const length = Math.hypot(du, dv);
  const reach = Math.max(0.3 * length, 20);
  return (x, y) => {
    const along = ((x - u) * du + (y - v) * dv) / length;
    const off = Math.abs((x - u) * dv - (y - v) * du) / length;
    return along > -0.3 * length && along < 1.3 * length && off <= reach;
  };
}

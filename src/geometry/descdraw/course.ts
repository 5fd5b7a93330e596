import { norm360 } from "../deeds/measures/bearing-label";
import type { DistanceResult } from "../deeds/measures/types";
import type { BearingEstimate, Position, SolvedFigure, SolvedPoint, ValueSource, ValueStatus } from "./drawing-types";

// A drawing while it is being solved. Solving fills in what the deed leaves out, so these records change.

/** A point, with its position once it has one. */
export interface Corner extends Omit<SolvedPoint, "e" | "n"> {
  at: Position | null;
}

/** A value that a course is drawn with. */
export interface Working {
  value: number;
  source: ValueSource;
}

export interface CourseBearing {
  status: ValueStatus;
  text: string;
  az: number | null;
  magnetic: number | null;
  hint: number | null;
  estimate: BearingEstimate | null;
}

export type CourseDistance = Pick<DistanceResult, "status" | "text" | "ft" | "unit"> &
  Partial<Pick<DistanceResult, "value" | "estimate">>;

export interface Curve {
  direction: "left" | "right";
  radius: number | null;
  /** Central angle in radians. */
  delta: number | null;
  chordBearing: number | null;
}

/** What the deed says of one line. */
export interface Call {
  text: string;
  hasCall: boolean;
  bearing: CourseBearing;
  distance: CourseDistance;
  curve: Curve | null;
  azimuth: Working | null;
  length: Working | null;
}

export interface Course extends Call {
  id: string;
  kind: "curve" | "straight";
  from: Corner;
  to: Corner;
  adjoiner: string;
  along: string;
  notes: string;
  refs: string[];
  /** The line before it in the file: a curve may take its tangent from it. */
  previous: Course | null;
  /** The lots it bounds. */
  lots: Figure[];
  residual?: number;
  closeGap?: number;
  inferredOf?: number;
}

/** A course as a figure runs along it, or against it. */
export interface Step {
  course: Course;
  sign: 1 | -1;
}

export interface Figure
  extends Pick<
    SolvedFigure,
    "id" | "name" | "closed" | "lines" | "chained" | "solved" | "note" | "alternate" | "unknowns"
  > {
  steps: Step[];
}

export const plus = (a: Position, b: Position, times = 1): Position => ({ e: a.e + times * b.e, n: a.n + times * b.n });

export const lengthOf = ({ e, n }: Position): number => Math.hypot(e, n);

export const azimuthOf = ({ e, n }: Position): number => norm360((Math.atan2(e, n) * 180) / Math.PI);

export function vectorOf(azimuth: number, length: number): Position {
  const turn = (azimuth * Math.PI) / 180; // clockwise from north, so the sine goes east
  return { e: length * Math.sin(turn), n: length * Math.cos(turn) };
}

/** A curve that can be drawn: it has a radius and turns by more than nothing and less than a full circle. */
export function computable(curve: Curve | null): curve is Curve & { radius: number; delta: number } {
  return Boolean(curve?.radius && curve.delta && curve.radius > 0 && curve.delta > 0 && curve.delta < 2 * Math.PI);
}

/** From a course's beginning to its end, or null while its bearing or length is missing. */
export function lineVector(course: Course): Position | null {
  if (course.curve && !workOutChord(course)) return null;
  const { azimuth, length } = course;
  return azimuth && length ? vectorOf(azimuth.value, length.value) : null;
}

/** Worked out afresh each time: the course before it may have gained its direction meanwhile. */
function workOutChord(course: Course): boolean {
  const { curve, bearing } = course;
  if (!computable(curve)) return false;
  const tangent = bearing.az ?? exitAzimuth(leadingTo(course));
  const azimuth = curve.chordBearing ?? (tangent === null ? null : norm360(tangent + halfTurn(curve)));
  if (azimuth === null) return false;
  course.azimuth = { value: azimuth, source: "deed" };
  course.length = { value: 2 * curve.radius * Math.sin(curve.delta / 2), source: "deed" };
  return true;
}

/** The course that a curve goes on from. The one before a second lot's first is the first lot's last. */
function leadingTo({ previous, from, lots }: Course): Course | null {
  if (previous?.to !== from) return null;
  const isOneLot = !lots.length || !previous.lots.length || lots.some((lot) => previous.lots.includes(lot));
  return isOneLot ? previous : null;
}

/** The direction in which a course leaves its end. */
export function exitAzimuth(course: Course | null): number | null {
  if (!course?.azimuth) return null;
  const { curve, azimuth } = course;
  return computable(curve) ? norm360(azimuth.value + halfTurn(curve)) : azimuth.value;
}

/** From a curve's tangent to its chord, in degrees clockwise: half its central angle. */
const halfTurn = ({ direction, delta }: { direction: string; delta: number }) =>
  ((direction === "right" ? 1 : -1) * delta * 90) / Math.PI;

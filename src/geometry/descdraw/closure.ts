import { decimals } from "../../base";
import { formatBearing, norm360 } from "../deeds/measures/bearing-label";
import { azimuthOf, type Course, type Figure, lengthOf, lineVector, plus, type Step, vectorOf } from "./course";
import type { Position } from "./drawing-types";
import type { Findings } from "./findings";

/** Lengths below this are nothing but rounding. */
const EPS = 1e-9;

/** Two sides that run within 3 degrees of each other meet where the deed's rounding says, not where the land ends. */
const NEARLY_PARALLEL = Math.sin((3 * Math.PI) / 180);

const NOT_SOLVABLE = "not solvable by closure";

/** Puts a figure's lines head to tail. A line may be listed against its own direction. */
export function chainFigure(figure: Figure, courses: ReadonlyMap<string, Course>, findings: Findings): void {
  const listed = figure.lines.map((id) => courses.get(id));
  listed.forEach((course, i) => {
    if (!course) findings.error(figure.id, `Figure uses unknown line "${figure.lines[i]}".`);
  });
  if (listed.includes(undefined)) return;

  figure.chained = true;
  for (const course of listed as Course[]) {
    const sign = figure.steps.length ? signFrom(endOf(figure.steps.at(-1)!), course) : firstSign(course, listed[1]);
    if (!sign) {
      findings.warning(
        figure.id,
        `Figure does not chain at ${course.id}: it doesn't start where the previous line ends.`,
      );
      figure.chained = false;
      return;
    }
    figure.steps.push({ course, sign });
  }
  if (figure.closed && figure.steps.length && endOf(figure.steps.at(-1)!) !== startOf(figure.steps[0]!)) {
    findings.warning(figure.id, "Closed figure does not return to its starting point.");
    figure.chained = false;
  }
}

function firstSign(first: Course, second: Course | undefined): 1 | -1 {
  const ends = [second?.from, second?.to];
  return ends.includes(first.from) && !ends.includes(first.to) ? -1 : 1;
}

const signFrom = (corner: Course["from"], { from, to }: Course) => (from === corner ? 1 : to === corner ? -1 : null);

export const startOf = ({ course, sign }: Step) => (sign > 0 ? course.from : course.to);
export const endOf = ({ course, sign }: Step) => (sign > 0 ? course.to : course.from);

/** Fills what a closed figure's deed leaves out, as far as coming back to the start can tell it. */
export function solveClosure(figure: Figure, findings: Findings): void {
  let sum: Position = { e: 0, n: 0 };
  const unknown: Step[] = [];
  for (const step of figure.steps) {
    const vector = lineVector(step.course);
    if (!step.course.hasCall) {
      figure.note = "contains a connector without metes and bounds, so closure is not computed";
      return;
    }
    if (vector) sum = plus(sum, vector, step.sign);
    else if (step.course.curve) {
      figure.note = "a curve in the figure cannot be computed";
      return;
    } else unknown.push(step);
  }
  figure.unknowns = unknown.reduce((count, { course }) => count + Number(!course.azimuth) + Number(!course.length), 0);
  figure.solved = closeWith(figure, unknown, sum, findings);
}

/** Solves the unknown steps of a figure whose other steps add up to `sum`, and says in words what it did. */
function closeWith(figure: Figure, unknown: Step[], sum: Position, findings: Findings): string {
  const [first, second] = unknown;
  const lackBoth = unknown.filter(({ course }) => !course.azimuth && !course.length);
  const lackLength = unknown.filter(({ course }) => course.azimuth);
  const lackBearing = unknown.filter(({ course }) => course.length);

  if (!first) return "complete";
  if (!second) {
    if (lackBoth.length) return closingCourse(first, sum);
    return lackLength.length ? oneDistance(first, sum, findings) : oneBearing(first, sum);
  }
  if (unknown.length === 2 && lackLength.length === 1 && lackBearing.length === 1)
    return distanceAndBearing(figure, lackLength[0]!, lackBearing[0]!, sum, findings);
  if (unknown.length === 2 && lackLength.length === 2) return twoDistances(figure, first, second, sum, findings);
  if (lackBoth.length === unknown.length) return sharedGap(figure, unknown, sum, findings);
  findings.info(
    figure.id,
    `Too many unknowns (${figure.unknowns}) to close the figure; positions after the first unknown are provisional.`,
  );
  return NOT_SOLVABLE;
}

/** A course's direction as the figure runs along it, one foot long. */
const directionOf = ({ course, sign }: Step): Position => vectorOf(course.azimuth!.value, sign);

const dot = (a: Position, b: Position) => a.e * b.e + a.n * b.n;

/** Sets what the course lacks to what `vector`, along the figure, gives. What the deed states is never replaced. */
function fill({ course, sign }: Step, vector: Position, residual: number): void {
  course.azimuth ??= { value: ownAzimuth(vector, sign), source: "closure" };
  course.length ??= { value: lengthOf(vector), source: "closure" };
  course.residual = residual;
}

const ownAzimuth = (vector: Position, sign: number) => norm360(azimuthOf(vector) + (sign > 0 ? 0 : 180));

function closingCourse(step: Step, sum: Position): string {
  fill(step, reversed(sum), 0);
  return "closing course computed from closure";
}

const reversed = ({ e, n }: Position): Position => ({ e: -e, n: -n });

function oneDistance(step: Step, sum: Position, findings: Findings): string {
  const direction = directionOf(step);
  const length = -dot(sum, direction);
  if (length <= EPS) {
    findings.warning(step.course.id, "Closure would need a negative distance along the stated bearing; not solved.");
    return NOT_SOLVABLE;
  }
  fillLength(step, length, lengthOf(plus(sum, direction, length)));
  return "distance computed from closure";
}

function fillLength({ course }: Step, length: number, residual: number): void {
  course.length = { value: length, source: "closure" };
  course.residual = residual;
}

function oneBearing(step: Step, sum: Position): string {
  fill(step, reversed(sum), Math.abs(lengthOf(sum) - step.course.length!.value));
  return "bearing computed from closure";
}

/** The far end of `a` lies where its direction meets the circle of `b`'s length: at two places, one or none. */
function distanceAndBearing(figure: Figure, a: Step, b: Step, sum: Position, findings: Findings): string {
  const direction = directionOf(a);
  const along = dot(sum, direction);
  const reach = b.course.length!.value;
  const squared = along ** 2 - dot(sum, sum) + reach ** 2;
  // A rectangle's direction just touches the circle: rounding alone would find two places there, or none.
  const discriminant = Math.abs(squared) < 1e-12 * dot(sum, sum) ? 0 : squared;
  if (discriminant < 0) {
    findings.warning(figure.id, "No position satisfies both the stated distance and the stated bearing; not solved.");
    return NOT_SOLVABLE;
  }
  const root = Math.sqrt(discriminant);
  const lengths = (root ? [-along - root, -along + root] : [-along]).filter((length) => length > EPS);
  const [length, other] = lengths;
  if (length === undefined) {
    findings.warning(figure.id, "Closure would need a negative distance; not solved.");
    return NOT_SOLVABLE;
  }
  const rest = (length: number) => reversed(plus(sum, direction, length));
  fillLength(a, length, 0);
  fill(b, rest(length), 0);
  if (other !== undefined) {
    const [lineA, lineB, bearing] = [a.course.id, b.course.id, azimuthOf(rest(other))];
    figure.alternate = { lineA, distance: other, lineB, bearing };
    findings.info(
      figure.id,
      `Closure has two solutions. Used ${lineA} = ${decimals(length, 2)} ft; the other is ${decimals(other, 2)} ft with ${lineB} at ${formatBearing(bearing)}.`,
    );
  }
  return "distance and bearing computed from closure";
}

/** Two calls that give only a direction meet where the lot closes. */
function twoDistances(figure: Figure, a: Step, b: Step, sum: Position, findings: Findings): string {
  const [u, v] = [directionOf(a), directionOf(b)];
  const determinant = u.e * v.n - u.n * v.e;
  if (Math.abs(determinant) < NEARLY_PARALLEL) {
    findings.warning(
      figure.id,
      "The two lines with no distance run parallel, so closure cannot give their lengths; not solved.",
    );
    return NOT_SOLVABLE;
  }
  const lengthA = (sum.n * v.e - sum.e * v.n) / determinant;
  const lengthB = (sum.e * u.n - sum.n * u.e) / determinant;
  if (lengthA <= EPS || lengthB <= EPS) {
    findings.warning(figure.id, "Closure would need a negative distance along a stated direction; not solved.");
    return NOT_SOLVABLE;
  }
  fillLength(a, lengthA, 0);
  fillLength(b, lengthB, 0);
  return "two distances computed from closure";
}

/** Calls with neither a bearing nor a distance: every stated call stays as stated, and they share what is left. */
function sharedGap(figure: Figure, steps: Step[], sum: Position, findings: Findings): string {
  const count = steps.length;
  const share = { e: -sum.e / count, n: -sum.n / count };
  if (lengthOf(share) < 0.005)
    findings.warning(
      figure.id,
      `The stated calls already close, so the ${count} calls with no bearing or distance have no length.`,
    );
  for (const { course, sign } of steps) {
    course.azimuth = { value: ownAzimuth(share, sign), source: "inferred" };
    course.length = { value: lengthOf(share), source: "inferred" };
    course.inferredOf = count;
  }
  findings.info(
    figure.id,
    `${count} calls give neither a bearing nor a distance: each is inferred as an indefinite line, sharing equally the gap the stated calls leave.`,
  );
  return "calls with no bearing or distance inferred (indefinite)";
}

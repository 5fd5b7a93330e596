import { areaOf as landIn } from "../outline";
import { alongArc, arcBetween } from "./arc";
import { endOf, startOf } from "./closure";
import { azimuthOf, computable, type Figure, lengthOf, plus, type Step, vectorOf } from "./course";
import type { Position, SolvedFigure } from "./drawing-types";

const SQUARE_FEET_PER_ACRE = 43560;

/** A figure with its perimeter and, when it is closed, its area and misclosure. */
export function summarizeFigure({ steps, ...figure }: Figure): SolvedFigure {
  const corners = steps.map((step) => startOf(step));
  const outline = corners.flatMap(({ at }) => at ?? []);
  if (!figure.chained || !steps.length || outline.length < steps.length) return figure;

  const perimeter = steps.reduce((sum, step) => sum + walked(step), 0);
  const measured = { ...figure, perimeter, provisional: corners.some((corner) => corner.provisional) };
  if (!figure.closed) return measured;
  const misclosure = misclosureOf(steps, perimeter);
  const closed = { ...measured, ...(misclosure && { misclosure }) };
  const noArea = whyNoArea(steps);
  if (noArea) return { ...closed, noArea };
  const sqft = areaOf(outline, steps);
  return { ...closed, area: { sqft, acres: sqft / SQUARE_FEET_PER_ACRE } };
}

/** People pay by the acre: an area is given where every side is known, or not at all. */
function whyNoArea(steps: readonly Step[]): string | null {
  if (steps.some(({ course: { curve } }) => curve && !computable(curve))) return "a curve in it can't be computed";
  if (steps.some((step) => startOf(step).provisional) || sharesApart(steps))
    return "the deed leaves out too much to be sure of every corner";
  return landIn(steps.flatMap(sideOf)) === null ? "its sides cross" : null;
}

/** Calls that share a gap run straight through it, one after the other. With stated calls between them, those lie anywhere. */
function sharesApart(steps: readonly Step[]): boolean {
  const isShare = ({ course }: Step) => course.inferredOf !== undefined;
  return steps.filter((step, i) => isShare(step) && !isShare(steps[(i + 1) % steps.length]!)).length > 1;
}

/** A side's points from its beginning on; the next side has its end. */
function sideOf(step: Step): [e: number, n: number][] {
  const { curve, from, to } = step.course;
  if (!computable(curve)) return [[startOf(step).at!.e, startOf(step).at!.n]];
  const points = alongArc(arcBetween(from.at!, to.at!, curve), from.at!, to.at!);
  if (step.sign < 0) points.reverse();
  return points.slice(0, -1).map(({ e, n }) => [e, n]);
}

function walked(step: Step): number {
  const { curve, length } = step.course;
  if (computable(curve)) return curve.radius * curve.delta;
  if (length) return length.value;
  const [from, to] = [startOf(step).at, endOf(step).at];
  return from && to ? lengthOf(plus(to, from, -1)) : 0;
}

/** The corners' polygon and what the curves add to it or cut from it, signed: two half circles have a polygon without any area. */
function areaOf(outline: readonly Position[], steps: readonly Step[]): number {
  const polygon = outline.reduce((sum, a, i) => {
    const b = outline[(i + 1) % outline.length]!;
    return sum + (a.e * b.n - b.e * a.n) / 2;
  }, 0);
  const clockwiseCurves = steps.reduce((sum, { course: { curve }, sign }) => {
    if (!computable(curve)) return sum;
    const segment = (curve.radius ** 2 / 2) * (curve.delta - Math.sin(curve.delta));
    return sum + (curve.direction === "right" ? sign : -sign) * segment;
  }, 0);
  return Math.abs(polygon - clockwiseCurves);
}

function misclosureOf(steps: readonly Step[], perimeter: number): SolvedFigure["misclosure"] {
  let end: Position = { e: 0, n: 0 };
  for (const { course, sign } of steps) {
    const { azimuth, length } = course;
    // A placeholder closes nothing, and misses nothing either.
    if (!azimuth || !length || azimuth.source === "fallback" || length.source === "fallback") return undefined;
    end = plus(end, vectorOf(azimuth.value, length.value), sign);
  }
  const ft = lengthOf(end);
  if (ft <= 1e-6) return { ft, az: null, precision: null };
  return { ft, az: azimuthOf({ e: -end.e, n: -end.n }), precision: Math.round(perimeter / ft) };
}

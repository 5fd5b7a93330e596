import type { SolvedDrawing, SolvedLine, SolvedPoint } from "../../../geometry/types";
import { distToSeg, nearestOf } from "../../near";
import type { Feature, Pixel } from "../../types";
import { apply, type Matrix } from "../../view/transform";

/** A deed's line as it lies on the canvas. */
export interface ScreenLine {
  a: Pixel;
  b: Pixel;
  arc?: ScreenArc;
}

interface ScreenArc {
  c: Pixel;
  r: number;
  a0: number;
  a1: number;
  ccw: boolean;
}

/** Null while the deed doesn't say where both its ends are. `toCanvas` takes the drawing's feet to the canvas. */
export function onCanvas({ placed, a, b, arc }: SolvedLine, toCanvas: Matrix, k: number): ScreenLine | null {
  if (!placed || !a || !b) return null;
  const [from, to] = [apply(toCanvas, a.e, a.n), apply(toCanvas, b.e, b.n)];
  if (!arc) return { a: from, b: to };
  const c = apply(toCanvas, arc.c.e, arc.c.n);
  return {
    a: from,
    b: to,
    arc: { c, r: arc.r * k, a0: direction(c, from), a1: direction(c, to), ccw: arc.direction === "left" },
  };
}

export const placeOf = ({ e, n }: SolvedPoint, toCanvas: Matrix): Pixel | null =>
  e === undefined || n === undefined || e === null || n === null ? null : apply(toCanvas, e, n);

/** On the canvas, where y runs down, angles grow clockwise. */
export const direction = (from: Pixel, to: Pixel) => Math.atan2(to[1] - from[1], to[0] - from[0]);

const POINT_REACH = 9;
const LINE_REACH = 7;

/** The first point within reach, else the nearest line. */
export function featureAt(
  dd: SolvedDrawing,
  toCanvas: Matrix,
  k: number,
  x: number,
  y: number,
): Omit<Feature, "layer"> | null {
  const point = dd.points.find((point) => {
    const at = placeOf(point, toCanvas);
    return at && Math.hypot(at[0] - x, at[1] - y) <= POINT_REACH;
  });
  if (point) return { kind: "point", id: point.id };
  const line = nearestOf(dd.lines, LINE_REACH, (line) => {
    const at = onCanvas(line, toCanvas, k);
    if (!at) return Number.POSITIVE_INFINITY;
    return at.arc ? distToArc(x, y, at.arc) : distToSeg(x, y, at.a, at.b);
  });
  return line && { kind: "line", id: line.feature.id };
}

function distToArc(x: number, y: number, arc: ScreenArc): number {
  const { c, r, a0, a1 } = arc;
  if (turned(arc, direction(c, [x, y])) <= sweepOf(arc)) return Math.abs(Math.hypot(x - c[0], y - c[1]) - r);
  return Math.min(...[a0, a1].map((end) => Math.hypot(x - c[0] - r * Math.cos(end), y - c[1] - r * Math.sin(end))));
}

/** Halfway along the arc as drawn, not across its gap. */
export function arcMiddle(arc: ScreenArc): Pixel {
  const angle = arc.a0 + ((arc.ccw ? -1 : 1) * sweepOf(arc)) / 2;
  return [arc.c[0] + arc.r * Math.cos(angle), arc.c[1] + arc.r * Math.sin(angle)];
}

const sweepOf = (arc: ScreenArc) => turned(arc, arc.a1);

/** How far the arc turns from its start until it points to an angle: 0 to a whole turn. */
function turned({ a0, ccw }: ScreenArc, angle: number): number {
  const turn = ccw ? a0 - angle : angle - a0;
  const whole = 2 * Math.PI;
  return ((turn % whole) + whole) % whole;
}

export type DxfPoint = [x: number, y: number];

// Curves become short lines once, when the file is read, so that drawing is plain line work.

const ARC_STEP = 5;
const CURVE_STEP = 7.5;

/** How far a short line may leave its curve, in feet: at 5° a road's would leave it by ten and more. */
const CLOSE_FT = 0.1;
/** No radius, however damaged, takes more steps than these give. */
const FINEST_STEP = 0.1;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** In how many lines a curve is drawn. Its sweep and `step`, the longest for a small curve, are in degrees. */
function stepsOf(sweep: number, radiusFt: number, step: number): number {
  const close = (2 * Math.acos(Math.max(-1, 1 - CLOSE_FT / Math.abs(radiusFt))) * 180) / Math.PI;
  return Math.ceil(Math.abs(sweep) / Math.min(step, Math.max(FINEST_STEP, close)) - 1e-9);
}

/** Anticlockwise from the start to the end, in degrees. `feet` are in one unit of the drawing. */
export function arcPoints(at: DxfPoint, radius: number, start: number, end: number, feet: number): DxfPoint[] {
  // A damaged end of 1e12 degrees would take as many steps.
  const sweep = (((end - start) % 360) + 360) % 360 || 360;
  const steps = Math.max(8, stepsOf(sweep, radius * feet, ARC_STEP));
  return Array.from({ length: steps + 1 }, (_, i) => onCircle(...at, radius, radians(start + (sweep * i) / steps)));
}

export function circlePoints(at: DxfPoint, radius: number, feet: number): DxfPoint[] {
  const steps = stepsOf(360, radius * feet, CURVE_STEP);
  return Array.from({ length: steps }, (_, i) => onCircle(...at, radius, (2 * Math.PI * i) / steps));
}

const onCircle = (x: number, y: number, radius: number, angle: number): DxfPoint => [
  x + radius * Math.cos(angle),
  y + radius * Math.sin(angle),
];

export interface DxfVertex {
  x: number;
  y: number;
  /** Of the edge to the next vertex: the tangent of a quarter of its angle, 0 for a straight edge. */
  bulge: number;
}

/**
 * More than these the map can't draw while a hand moves it: they take half a second to paint, and half a gigabyte. A
 * small file can hold many more, in circles and in blocks drawn thousands of times.
 */
export const MOST_POINTS = 4_000_000;

export function pathThrough(vertices: readonly DxfVertex[], closed: boolean, feet: number): DxfPoint[] {
  const path: DxfPoint[] = [];
  let last: DxfVertex | undefined;
  for (const vertex of vertices) {
    if (last?.bulge && path.length <= MOST_POINTS) bend(path, last, vertex, feet);
    path.push([vertex.x, vertex.y]);
    last = vertex;
  }
  if (closed && last && vertices.length > 1) {
    if (last.bulge) bend(path, last, vertices[0]!, feet);
    path.push([vertices[0]!.x, vertices[0]!.y]);
  }
  return path;
}

/** The points of a bulged edge between its ends. */
function bend(path: DxfPoint[], from: DxfVertex, to: DxfVertex, feet: number): void {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const chord = Math.hypot(dx, dy);
  if (!chord) return;
  const angle = 4 * Math.atan(from.bulge);
  const radius = chord / (2 * Math.sin(angle / 2));
  const offset = (radius * Math.cos(angle / 2)) / chord; // the centre lies to the chord's left
  const x = from.x + dx / 2 - dy * offset;
  const y = from.y + dy / 2 + dx * offset;
  const start = Math.atan2(from.y - y, from.x - x);
  const steps = Math.max(4, stepsOf((angle * 180) / Math.PI, radius * feet, CURVE_STEP));
  for (let i = 1; i < steps; i++) path.push(onCircle(x, y, Math.abs(radius), start + (angle * i) / steps));
}

export type DxfPoint = [x: number, y: number];

// Curves become short lines once, when the file is read, so that drawing is plain line work.

const ARC_STEP = 5;
const BULGE_STEP = 7.5;
const CIRCLE_STEPS = 48;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Anticlockwise from the start to the end, in degrees. */
export function arcPoints(x: number, y: number, radius: number, start: number, end: number): DxfPoint[] {
  // A damaged end of 1e12 degrees would take as many steps.
  const sweep = (((end - start) % 360) + 360) % 360 || 360;
  const steps = Math.max(8, Math.ceil(sweep / ARC_STEP));
  return Array.from({ length: steps + 1 }, (_, i) => onCircle(x, y, radius, radians(start + (sweep * i) / steps)));
}

export const circlePoints = (x: number, y: number, radius: number): DxfPoint[] =>
  Array.from({ length: CIRCLE_STEPS }, (_, i) => onCircle(x, y, radius, (2 * Math.PI * i) / CIRCLE_STEPS));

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

export function pathThrough(vertices: readonly DxfVertex[], closed: boolean): DxfPoint[] {
  const path: DxfPoint[] = [];
  let last: DxfVertex | undefined;
  for (const vertex of vertices) {
    if (last?.bulge && path.length <= MOST_POINTS) bend(path, last, vertex);
    path.push([vertex.x, vertex.y]);
    last = vertex;
  }
  if (closed && last && vertices.length > 1) {
    if (last.bulge) bend(path, last, vertices[0]!);
    path.push([vertices[0]!.x, vertices[0]!.y]);
  }
  return path;
}

/** The points of a bulged edge between its ends. */
function bend(path: DxfPoint[], from: DxfVertex, to: DxfVertex): void {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const chord = Math.hypot(dx, dy);
  if (!chord) return;
  const angle = 4 * Math.atan(from.bulge);
  const radius = chord / (2 * Math.sin(angle / 2));
  const offset = (radius * Math.cos(angle / 2)) / chord; // the centre lies to the chord's left
  const x = from.x + dx / 2 - dy * offset;
  const y = from.y + dy / 2 + dx * offset;
  const start = Math.atan2(from.y - y, from.x - x);
  const steps = Math.max(4, Math.ceil(Math.abs(angle) / radians(BULGE_STEP) - 1e-9));
  for (let i = 1; i < steps; i++) path.push(onCircle(x, y, Math.abs(radius), start + (angle * i) / steps));
}

import { aciColor } from "../../dxf/colors";
import { known } from "../../live";
import type { DxfEntity, ParsedDxf } from "../../state";
import { boxOf, type Sight } from "../../view/sight";
import { around } from "../../view/things";

type Vertex = readonly [x: number, y: number];
type Path = Extract<DxfEntity, { type: "path" }>;
export type CadText = Extract<DxfEntity, { type: "text" }>;
export type CadPoint = Extract<DxfEntity, { type: "point" }>;

/** Lines of one colour that lie near one another, traced from an origin among them. Null is the map layer's colour. */
export interface Strokes {
  color: string | null;
  origin: Vertex;
  box: Sight;
  path: Path2D;
}

export interface CadShapes {
  strokes: Strokes[];
  points: CadPoint[];
  texts: CadText[];
}

/** Measured: lines wider than a pixel are painted fastest some 60 corners at a time, and five times slower all at once. */
const CORNERS = 64;
const HEAVY = 5000;
const STEP = 500;

const weights = new WeakMap<ParsedDxf, number>();
const kept = new WeakMap<ParsedDxf, CadShapes>();

/** Whether painting it takes longer than a frame. */
export const isHeavy = (dxf: ParsedDxf): boolean =>
  known(weights, dxf, () => dxf.entities.reduce((sum, one) => sum + (one.type === "path" ? one.pts.length : 1), 0)) >
  HEAVY;

/** A drawing's shapes, made ready for painting once. A large one's take half a second: it is done in steps. */
export function* shapesOf(dxf: ParsedDxf): Generator<void, CadShapes> {
  let shapes = kept.get(dxf);
  if (!shapes) kept.set(dxf, (shapes = yield* prepare(dxf.entities)));
  return shapes;
}

function* prepare(entities: readonly DxfEntity[]): Generator<void, CadShapes> {
  const runs = new Map<string | null, Run[]>();
  const points: CadPoint[] = [];
  const texts: CadText[] = [];
  for (const [at, entity] of entities.entries()) {
    if (at % STEP === 0) yield;
    if (entity.type === "point") points.push(entity);
    else if (entity.type === "text") texts.push(entity);
    else if (entity.type === "path") {
      const color = aciColor(entity.color);
      if (!runs.has(color)) runs.set(color, []);
      addRuns(entity, runs.get(color)!);
    }
  }
  const strokes: Strokes[] = [];
  for (const [color, all] of runs) {
    for (const near of neighbours(all)) {
      strokes.push(strokesOf(near, color));
      if (strokes.length % STEP === 0) yield;
    }
  }
  return { strokes, points, texts };
}

/** A piece of a line, with the middle of its box. */
interface Run {
  corners: readonly Vertex[];
  box: Sight;
  x: number;
  y: number;
}

function addRuns({ pts, closed }: Path, runs: Run[]): void {
  const corners = closed ? [...pts, pts[0]!] : pts;
  for (let from = 0; from === 0 || from < corners.length - 1; from += CORNERS) {
    const piece = corners.length > CORNERS ? corners.slice(from, from + CORNERS + 1) : corners;
    const box = boxOf([piece]);
    runs.push({ corners: piece, box, x: (box.x0 + box.x1) / 2, y: (box.y0 + box.y1) / 2 });
  }
}

/** Splits them at their mean, along the longer side, until few enough are left together. */
function* neighbours(all: Run[]): Iterable<Run[]> {
  const waiting = [all];
  for (let runs = waiting.pop(); runs; runs = waiting.pop()) {
    const { corners, axis, mean } = measure(runs);
    const [before, after]: [Run[], Run[]] = [[], []];
    if (corners > CORNERS) for (const run of runs) (run[axis] < mean ? before : after).push(run);
    if (before.length && after.length) waiting.push(before, after);
    else yield runs;
  }
}

/** A large drawing's lines are measured a dozen times over: one pass each, and nothing made on the way. */
function measure(runs: readonly Run[]): { corners: number; axis: "x" | "y"; mean: number } {
  let [corners, x, y] = [0, 0, 0];
  let [x0, y0, x1, y1] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const run of runs) {
    corners += run.corners.length;
    x += run.x;
    y += run.y;
    x0 = Math.min(x0, run.x);
    x1 = Math.max(x1, run.x);
    y0 = Math.min(y0, run.y);
    y1 = Math.max(y1, run.y);
  }
  const isWide = x1 - x0 > y1 - y0;
  return { corners, axis: isWide ? "x" : "y", mean: (isWide ? x : y) / runs.length };
}

function strokesOf(runs: readonly Run[], color: string | null): Strokes {
  const box = around(runs.map(({ box }) => box));
  const origin: Vertex = [(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2];
  const path = new Path2D();
  for (const { corners } of runs) {
    path.moveTo(corners[0]![0] - origin[0], corners[0]![1] - origin[1]);
    for (let i = 1; i < corners.length; i++) path.lineTo(corners[i]![0] - origin[0], corners[i]![1] - origin[1]);
  }
  return { color, origin, box, path };
}

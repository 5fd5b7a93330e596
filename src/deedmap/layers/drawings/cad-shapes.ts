import { aciColor } from "../../dxf";
import type { DxfEntity, ParsedDxf } from "../../state";

type Vertex = readonly [x: number, y: number];
type Path = Extract<DxfEntity, { type: "path" }>;
export type CadText = Extract<DxfEntity, { type: "text" }>;
export type CadPoint = Extract<DxfEntity, { type: "point" }>;

/** Lines of one colour that lie near one another, traced from an origin among them. Null is the map layer's colour. */
export interface Strokes {
  color: string | null;
  origin: Vertex;
  box: Box;
  path: Path2D;
}

export interface Box {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface CadShapes {
  strokes: Strokes[];
  points: CadPoint[];
  texts: CadText[];
  /** So many that painting them takes longer than a frame. */
  heavy: boolean;
}

/** Measured: lines wider than a pixel are painted fastest some 60 corners at a time, and five times slower all at once. */
const CORNERS = 64;
const HEAVY = 5000;

const kept = new WeakMap<ParsedDxf, CadShapes>();

/** A drawing's shapes, made ready for painting once. */
export function shapesOf(dxf: ParsedDxf): CadShapes {
  let shapes = kept.get(dxf);
  if (!shapes) {
    shapes = prepare(dxf.entities);
    kept.set(dxf, shapes);
  }
  return shapes;
}

function prepare(entities: readonly DxfEntity[]): CadShapes {
  const runs = new Map<string | null, Run[]>();
  const points: CadPoint[] = [];
  const texts: CadText[] = [];
  for (const entity of entities) {
    if (entity.type === "point") points.push(entity);
    else if (entity.type === "text") texts.push(entity);
    else if (entity.type === "path") {
      const color = aciColor(entity.color);
      if (!runs.has(color)) runs.set(color, []);
      addRuns(entity, runs.get(color)!);
    }
  }
  const strokes = [...runs].flatMap(([color, all]) => neighbours(all).map((near) => strokesOf(near, color)));
  return { strokes, points, texts, heavy: CORNERS * strokes.length + points.length + texts.length > HEAVY };
}

/** A piece of a line, with the middle of its box. */
interface Run {
  corners: readonly Vertex[];
  box: Box;
  x: number;
  y: number;
}

function addRuns({ pts, closed }: Path, runs: Run[]): void {
  const corners = closed ? [...pts, pts[0]!] : pts;
  for (let from = 0; from === 0 || from < corners.length - 1; from += CORNERS) {
    const piece = corners.length > CORNERS ? corners.slice(from, from + CORNERS + 1) : corners;
    const box = boxOf(piece);
    runs.push({ corners: piece, box, x: (box.x0 + box.x1) / 2, y: (box.y0 + box.y1) / 2 });
  }
}

function boxOf(corners: readonly Vertex[]): Box {
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity };
  for (const [x, y] of corners) {
    if (x < box.x0) box.x0 = x;
    if (x > box.x1) box.x1 = x;
    if (y < box.y0) box.y0 = y;
    if (y > box.y1) box.y1 = y;
  }
  return box;
}

/** Splits them at their mean, along the longer side, until few enough are left together. */
function neighbours(all: Run[]): Run[][] {
  const done: Run[][] = [];
  const waiting = [all];
  for (let runs = waiting.pop(); runs; runs = waiting.pop()) {
    const around = boxOf(runs.map(({ x, y }) => [x, y]));
    const axis = around.x1 - around.x0 > around.y1 - around.y0 ? "x" : "y";
    const mean = runs.reduce((sum, run) => sum + run[axis] / runs.length, 0);
    const before = runs.filter((run) => run[axis] < mean);
    const few = runs.reduce((sum, { corners }) => sum + corners.length, 0) <= CORNERS;
    if (few || !before.length || before.length === runs.length) done.push(runs);
    else
      waiting.push(
        before,
        runs.filter((run) => run[axis] >= mean),
      );
  }
  return done;
}

function strokesOf(runs: readonly Run[], color: string | null): Strokes {
  const box = boxOf(
    runs.flatMap(({ box: { x0, y0, x1, y1 } }): Vertex[] => [
      [x0, y0],
      [x1, y1],
    ]),
  );
  const origin: Vertex = [(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2];
  const path = new Path2D();
  for (const { corners } of runs)
    corners.forEach(([x, y], i) => {
      if (i) path.lineTo(x - origin[0], y - origin[1]);
      else path.moveTo(x - origin[0], y - origin[1]);
    });
  return { color, origin, box, path };
}

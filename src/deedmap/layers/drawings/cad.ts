import type { MapContext } from "../../context";
import { aciColor } from "../../dxf/colors";
import type { Painter } from "../../parts";
import type { LoadEntry, ParsedDxf } from "../../state";
import type { MapLayer, Placement } from "../../types";
import { boxOf, type Sight } from "../../view/sight";
import { apply, inverse, type Matrix } from "../../view/transform";
import { type CadPoint, type CadText, isHeavy, shapesOf } from "./cad-shapes";

const LINE_PX = 1.3;
const POINT_PX = 4;
const SMALLEST_TEXT = 5;
const LARGEST_TEXT = 60;
/** So many bundles of lines are painted in a few milliseconds. */
const STEP = 64;

/** CAD layers: a drawing's lines, points and texts in their own colours, or in the layer's. */
export function cadPainter(map: MapContext): Painter {
  const { st } = map;

  function drawCad(_: MapLayer, placement: Placement, { dxf }: LoadEntry, color: string): void {
    if (!dxf) return;
    const feet = placement.scale || dxf.feetPerUnit || 1;
    const paint = () => paintAll(dxf, toCanvas(placement, feet), feet * st.view.k, placement.rotation ?? 0, color);
    if (isHeavy(dxf)) map.pictures.draw(dxf, [color, feet], placement, () => ({ paint }));
    else for (const _ of paint());
  }

  /** In steps: meanwhile the map may look elsewhere. `unit` is one of the drawing's, on the canvas. */
  function* paintAll(dxf: ParsedDxf, matrix: Matrix, unit: number, turn: number, color: string): Iterable<void> {
    const { strokes, points, texts } = yield* shapesOf(dxf);
    const inSight = sightOf(matrix);
    let painted = 0;
    for (const { color: own, origin, box, path } of strokes) {
      if (!meets(box, inSight)) continue;
      strokePath(path, [...directions(matrix), ...apply(matrix, ...origin)], unit, own ?? color);
      if (++painted % STEP === 0) yield;
    }
    for (const point of points) drawPoint(point, matrix, color);
    for (const text of texts) drawText(text, matrix, unit, turn, color);
  }

  /** From drawing units to the canvas. */
  function toCanvas(placement: Placement, feet: number): Matrix {
    const [a, b, c, d, e, f] = map.layerMatrix(placement);
    return [a * feet, b * feet, c * feet, d * feet, e, f];
  }

  /** What the canvas shows, in drawing units. */
  function sightOf(matrix: Matrix): Sight {
    const back = inverse(matrix);
    const { x0, y0, x1, y1 } = map.sight();
    return boxOf([[apply(back, x0, y0), apply(back, x1, y0), apply(back, x1, y1), apply(back, x0, y1)]]);
  }

  function strokePath(path: Path2D, matrix: Matrix, unit: number, color: string): void {
    const { surface } = map;
    surface.save();
    surface.transform(...matrix);
    surface.lineWidth = LINE_PX / unit;
    surface.lineJoin = "round";
    surface.strokeStyle = color;
    surface.stroke(path);
    surface.restore();
  }

  function drawPoint({ at, color }: CadPoint, matrix: Matrix, layerColor: string): void {
    const [x, y] = apply(matrix, ...at);
    if (!isInSight(x, y, POINT_PX)) return;
    map.surface.fillStyle = aciColor(color) ?? layerColor;
    map.surface.fillRect(x - POINT_PX / 2, y - POINT_PX / 2, POINT_PX, POINT_PX);
  }

  function drawText(entity: CadText, matrix: Matrix, unit: number, turn: number, layerColor: string): void {
    const { surface } = map;
    const px = entity.height * unit;
    if (!(px >= SMALLEST_TEXT)) return;
    const size = Math.min(px, LARGEST_TEXT);
    const [x, y] = apply(matrix, ...entity.at);
    if (!isInSight(x, y, size * (entity.text.length + 1))) return;
    surface.save();
    surface.translate(x, y);
    surface.rotate(((turn - entity.rotation) * Math.PI) / 180); // the file's angles run anticlockwise
    surface.font = `${size.toFixed(1)}px ${st.colors!.face}`;
    surface.textAlign = "left";
    surface.textBaseline = "alphabetic";
    surface.fillStyle = aciColor(entity.color) ?? layerColor;
    surface.fillText(entity.text.replaceAll("\n", " "), 0, 0);
    surface.restore();
  }

  function isInSight(x: number, y: number, reach: number): boolean {
    const { x0, y0, x1, y1 } = map.sight();
    return x > x0 - reach && x < x1 + reach && y > y0 - reach && y < y1 + reach;
  }

  return drawCad;
}

const directions = ([a, b, c, d]: Matrix) => [a, b, c, d] as const;
const meets = (a: Sight, b: Sight) => a.x0 <= b.x1 && a.x1 >= b.x0 && a.y0 <= b.y1 && a.y1 >= b.y0;

import type { MapContext } from "../../context";
import { aciColor } from "../../dxf/colors";
import type { Painter } from "../../parts";
import type { LoadEntry } from "../../state";
import type { MapLayer, Placement } from "../../types";
import { boxOf, type Sight } from "../../view/sight";
import { apply, inverse, type Matrix } from "../../view/transform";
import { type CadPoint, type CadText, shapesOf } from "./cad-shapes";

const LINE_PX = 1.3;
const POINT_PX = 4;
const SMALLEST_TEXT = 5;
const LARGEST_TEXT = 60;

/** CAD layers: a drawing's lines, points and texts in their own colours, or in the layer's. */
export function cadPainter(map: MapContext): Painter {
  const { st } = map;

  function drawCad(_: MapLayer, placement: Placement, { dxf }: LoadEntry, color: string): void {
    if (!dxf) return;
    const feet = placement.scale || dxf.feetPerUnit || 1;
    const paint = () => {
      const { strokes, points, texts } = shapesOf(dxf);
      const inSight = sightOf(placement, feet);
      for (const { color: own, origin, box, path } of strokes)
        if (meets(box, inSight)) strokePath(path, toCanvas(placement, feet, origin), feet, own ?? color);
      const matrix = toCanvas(placement, feet);
      for (const point of points) drawPoint(point, matrix, color);
      for (const text of texts) drawText(text, matrix, feet, placement.rotation ?? 0, color);
    };
    if (shapesOf(dxf).heavy) map.pictures.draw(dxf, [color, feet], placement, () => ({ paint }));
    else paint();
  }

  /** From drawing units, counted from an origin, to the canvas. */
  function toCanvas(placement: Placement, feet: number, [x, y]: readonly [number, number] = [0, 0]): Matrix {
    const [a, b, c, d, e, f] = map.layerMatrix(placement, [x * feet, y * feet]);
    return [a * feet, b * feet, c * feet, d * feet, e, f];
  }

  /** What the canvas shows, in drawing units. */
  function sightOf(placement: Placement, feet: number): Sight {
    const back = inverse(toCanvas(placement, feet));
    const { x0, y0, x1, y1 } = map.sight();
    return boxOf([[apply(back, x0, y0), apply(back, x1, y0), apply(back, x1, y1), apply(back, x0, y1)]]);
  }

  function strokePath(path: Path2D, matrix: Matrix, feet: number, color: string): void {
    const { surface } = map;
    surface.save();
    surface.transform(...matrix);
    surface.lineWidth = LINE_PX / (feet * st.view.k);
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

  function drawText(entity: CadText, matrix: Matrix, feet: number, turn: number, layerColor: string): void {
    const { surface } = map;
    const px = entity.height * feet * st.view.k;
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

const meets = (a: Sight, b: Sight) => a.x0 <= b.x1 && a.x1 >= b.x0 && a.y0 <= b.y1 && a.y1 >= b.y0;

import type { MapContext } from "../../context";
import type { MapColors } from "../../state";
import type { Pixel } from "../../types";
import type { Sight } from "../../view/sight";
import { widened } from "../../view/things";
import type { Matrix } from "../../view/transform";
import { DASH, edgeSub, inLots, STYLES, type styleOf } from "../edges";
import { drawMarks, lineStyle, type MarkKind } from "./marks";
import type { ReferenceModel } from "./model";

/** As far as the pointer reaches, and a little more. */
export const MARGIN_PX = 12;
const LABEL_REACH_PX = 140;
const LABELLED_FROM = 0.25;
/**
 * Where lines or parcel corners crowd closer, their halos and marks would hide the very land they show, and take most of
 * the time. The lines alone stay.
 */
const CROWDED_PX2 = 150;

/** A whole reference layer, lines first. Only what can be seen is traced. */
export function paintReference(map: MapContext, kind: MarkKind, model: ReferenceModel, toCanvas: Matrix): void {
  const { surface } = map;
  const colors = map.st.colors!;
  const sight = map.sight();
  const room = ((sight.x1 - sight.x0) * (sight.y1 - sight.y0)) / CROWDED_PX2;
  placeAll(model, toCanvas);
  surface.save();
  const area = widened(sight, MARGIN_PX);
  paintLines(surface, kind, model, area, room, colors);

  const labelled = kind === "control" && map.st.view.k > LABELLED_FROM;
  const seen = pointsIn(model, labelled ? { ...area, x0: area.x0 - LABEL_REACH_PX } : area);
  if (kind !== "gis" || seen.length <= room) {
    const spots = seen.map((i): Pixel => [model.x[i]!, model.y[i]!]);
    drawMarks(surface, kind, spots, kind === "gis" ? colors.muted : colors.text, colors.halo);
  }
  if (labelled) for (const i of seen) paintLabel(surface, model, i, colors);
  surface.restore();
}

/** One pass over thousands of points, without a call or an object for each. */
function placeAll({ u, v, x, y }: ReferenceModel, [a, b, c, d, e, f]: Matrix): void {
  for (let i = 0; i < u.length; i++) {
    x[i] = a * u[i]! + c * v[i]! + e;
    y[i] = b * u[i]! + d * v[i]! + f;
  }
}

type Style = ReturnType<typeof styleOf>;

function paintLines(
  surface: CanvasRenderingContext2D,
  kind: MarkKind,
  model: ReferenceModel,
  area: Sight,
  room: number,
  colors: MapColors,
): void {
  const { x, y, from, to } = model;
  const styles = linesIn(kind, model, area);
  const count = STYLES.reduce((sum, style) => sum + styles[style].length, 0);
  const strokeStyles = () => {
    for (const style of STYLES) {
      const lines = styles[style];
      surface.setLineDash(style === "approximate" ? DASH : []);
      inLots(surface, lines.length, (i) => {
        const [a, b] = [from[lines[i]!]!, to[lines[i]!]!];
        edgeSub(surface, x[a]!, y[a]!, x[b]!, y[b]!, style);
      });
    }
    surface.setLineDash([]);
  };
  surface.lineCap = "round";
  surface.lineJoin = "round";
  const alpha = surface.globalAlpha;
  if (count <= room) {
    surface.globalAlpha = alpha * 0.85 * 0.9;
    surface.strokeStyle = colors.halo;
    surface.lineWidth = 3.4;
    strokeStyles();
  }
  surface.globalAlpha = alpha * 0.85;
  surface.strokeStyle = kind === "gis" ? colors.muted : colors.text;
  surface.lineWidth = 1;
  strokeStyles();
  surface.globalAlpha = alpha;
}

function linesIn(kind: MarkKind, { x, y, lines, from, to }: ReferenceModel, area: Sight): Record<Style, number[]> {
  const { x0, y0, x1, y1 } = area;
  const styles: Record<Style, number[]> = { certain: [], approximate: [], uncertain: [] };
  for (let i = 0; i < from.length; i++) {
    const [ax, ay, bx, by] = [x[from[i]!]!, y[from[i]!]!, x[to[i]!]!, y[to[i]!]!];
    if ((ax < x0 && bx < x0) || (ax > x1 && bx > x1) || (ay < y0 && by < y0) || (ay > y1 && by > y1)) continue;
    const style = lineStyle(kind, lines[i]!.certainty);
    // A line no longer than its first dash is drawn whole: without dashes it takes a fraction of the time.
    const whole = style === "approximate" && Math.abs(bx - ax) + Math.abs(by - ay) <= DASH[0]!;
    styles[whole ? "certain" : style].push(i);
  }
  return styles;
}

function pointsIn({ x, y }: ReferenceModel, { x0, y0, x1, y1 }: Sight): number[] {
  const seen: number[] = [];
  for (let i = 0; i < x.length; i++) if (x[i]! >= x0 && x[i]! <= x1 && y[i]! >= y0 && y[i]! <= y1) seen.push(i);
  return seen;
}

/** A mark's designation is the first word of its name. */
function paintLabel(surface: CanvasRenderingContext2D, model: ReferenceModel, i: number, colors: MapColors): void {
  const text = (model.monuments[i]!.name || model.ids[i]!).trim().split(/\s+/)[0]!;
  const [x, y] = [model.x[i]! + 8, model.y[i]! + 3];
  surface.font = `600 10px ${colors.face}`;
  surface.lineWidth = 3;
  surface.strokeStyle = colors.halo;
  surface.strokeText(text, x, y);
  surface.fillStyle = colors.text;
  surface.fillText(text, x, y);
}

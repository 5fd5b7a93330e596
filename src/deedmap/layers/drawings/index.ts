import type { SolvedLine, SolvedPoint } from "../../../geometry/types";
import type { MapContext } from "../../context";
import type { Painter } from "../../parts";
import type { LoadEntry } from "../../state";
import type { Feature, MapLayer, Pixel, Placement } from "../../types";
import { apply, type Matrix } from "../../view/transform";
import { direction, featureAt, onCanvas, placeOf, type ScreenLine } from "./lines";
import { edgesOf, wordsOfLine, wordsOfNote, wordsOfPoint, write } from "./words";

// How firmly the deed states a line shows in its stroke.
const SUPPLIED = [12, 4, 2, 4];
const DASHES = new Map<SolvedLine["style"], number[]>([
  ["unknown-distance", [9, 6]],
  ["unknown-bearing", [9, 6]],
  ["unknown-both", [2, 5]],
]);

/** Deed drawings: their corners, calls, closed figures and notes. */
export function deedPainter(map: MapContext): Painter {
  const { st } = map;

  function drawDeed(layer: MapLayer, placement: Placement, { dd }: LoadEntry, color: string): void {
    if (!dd) return;
    const toCanvas = map.layerMatrix(placement);
    const lines = new Map(dd.lines.map((line) => [line.id, onCanvas(line, toCanvas, st.view.k)]));
    for (const figure of dd.figures) if (figure.closed && figure.chained) fillFigure(figure.lines, lines, color);
    for (const line of dd.lines) {
      const at = lines.get(line.id);
      if (at) drawLine(line, at, toCanvas, emphasis(layer, "line", line.id), color);
    }
    for (const note of dd.annotations) write(map, wordsOfNote(note, toCanvas, placement.rotation));
    for (const point of dd.points) drawPoint(point, toCanvas, emphasis(layer, "point", point.id), color);
  }

  function emphasis(layer: MapLayer, kind: Feature["kind"], id: string): "chosen" | "hovered" | null {
    const is = (feature: Feature | null) => feature?.layer === layer.id && feature.kind === kind && feature.id === id;
    if (is(st.sel)) return "chosen";
    return is(st.hover) ? "hovered" : null;
  }

  function fillFigure(ids: readonly string[], lines: ReadonlyMap<string, ScreenLine | null>, color: string): void {
    const sides = ids.map((id) => lines.get(id));
    if (!sides.length || sides.some((side) => !side)) return;
    const { surface } = map;
    surface.save();
    surface.globalAlpha *= 0.08;
    surface.fillStyle = color;
    surface.beginPath();
    surface.moveTo(...sides[0]!.a);
    for (const side of sides) trace(side!);
    surface.closePath();
    surface.fill();
    surface.restore();
  }

  function trace({ b, arc }: ScreenLine): void {
    if (arc) map.surface.arc(...arc.c, arc.r, arc.a0, arc.a1, arc.ccw);
    else map.surface.lineTo(...b);
  }

  function drawLine(
    line: SolvedLine,
    at: ScreenLine,
    toCanvas: Matrix,
    lit: ReturnType<typeof emphasis>,
    color: string,
  ): void {
    const { surface } = map;
    const { sel, conn } = st.colors!;
    const connector = line.style === "connector";
    const supplied = line.derived === "closure" || line.derived === "estimate";
    const ink = lit === "chosen" ? sel : connector ? conn : color;
    surface.save();
    if (line.provisional) surface.globalAlpha *= 0.6;
    surface.setLineDash(supplied ? SUPPLIED : (DASHES.get(line.style) ?? []));
    surface.strokeStyle = ink;
    surface.lineWidth = (connector ? 1.25 : 2.25) + (lit === "chosen" ? 2 : lit ? 1.25 : 0);
    surface.lineCap = "round";
    surface.beginPath();
    surface.moveTo(...at.a);
    trace(at);
    surface.stroke();
    if (line.style === "unknown-distance" && !supplied) arrowHead(at.a, at.b, ink);
    if (line.locus && !supplied) drawLocus(line.locus, at.b, toCanvas);
    surface.restore();
    for (const words of wordsOfLine(line, at, lit !== null)) write(map, words);
  }

  /** Half the circle on which the line's end could lie, its bearing being unknown. */
  function drawLocus({ c, r }: NonNullable<SolvedLine["locus"]>, end: Pixel, toCanvas: Matrix): void {
    const { surface } = map;
    const centre = apply(toCanvas, c.e, c.n);
    const towards = direction(centre, end);
    surface.globalAlpha *= 0.8;
    surface.setLineDash([3, 5]);
    surface.lineWidth = 1;
    surface.beginPath();
    surface.arc(...centre, r * st.view.k, towards - Math.PI / 2, towards + Math.PI / 2);
    surface.stroke();
  }

  function arrowHead(a: Pixel, b: Pixel, color: string): void {
    const { surface } = map;
    surface.save();
    surface.translate(...b);
    surface.rotate(direction(a, b));
    surface.fillStyle = color;
    surface.beginPath();
    surface.moveTo(4, 0);
    surface.lineTo(-8, 5);
    surface.lineTo(-8, -5);
    surface.fill();
    surface.restore();
  }

  function drawPoint(point: SolvedPoint, toCanvas: Matrix, lit: ReturnType<typeof emphasis>, color: string): void {
    const at = placeOf(point, toCanvas);
    if (!at) return;
    const radius = radiusOf(point) + (lit === "chosen" ? 2 : lit ? 1 : 0);
    drawMark(point, at, radius, lit === "chosen" ? st.colors!.sel : color);
    if (lit || isNamed(point, st.view.k)) write(map, wordsOfPoint(point, at, radius));
  }

  function drawMark({ provisional, monument }: SolvedPoint, [x, y]: Pixel, radius: number, color: string): void {
    const { surface } = map;
    const ring = (size: number) => {
      surface.beginPath();
      surface.arc(x, y, size, 0, 2 * Math.PI);
    };
    surface.save();
    surface.lineWidth = 2;
    surface.strokeStyle = color;
    surface.fillStyle = color;
    if (provisional) {
      ring(radius + 1);
      surface.fillStyle = st.colors!.bg;
      surface.fill();
      surface.setLineDash([2, 2]);
      surface.stroke();
      surface.fillStyle = color;
      surface.font = `bold 10px ${st.colors!.face}`;
      surface.textAlign = "center";
      surface.textBaseline = "middle";
      surface.fillText("?", x, y + 0.5);
    } else if (monument?.status === "set") {
      surface.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
    } else if (monument?.status === "found") {
      ring(radius);
      surface.fill();
      ring(radius + 3);
      surface.lineWidth = 1.2;
      surface.stroke();
    } else {
      ring(radius);
      surface.fillStyle = st.colors!.bg;
      surface.fill();
      surface.stroke();
    }
    surface.restore();
  }

  return drawDeed;
}

const radiusOf = ({ isStart }: SolvedPoint) => (isStart ? 6 : 4.5);

const isNamed = ({ label, isStart }: SolvedPoint, k: number) => !!label && (isStart || k > 0.25);

/** The deeds' drawings on the canvas, the lowest first. */
function shownDeeds({ st, placing }: MapContext) {
  return (st.doc?.layers ?? []).flatMap((layer) => {
    const { status, dd } = st.cache.get(layer.id) ?? {};
    const isShown = layer.visible && layer.type === "descdraw" && status === "ready";
    const placement = isShown && placing.placementOf(layer);
    return placement && dd ? [{ layer, dd, placement }] : [];
  });
}

/** The topmost deed drawing's point or line under a canvas point. */
export function drawingAt(map: MapContext, x: number, y: number): Feature | null {
  for (const { layer, dd, placement } of shownDeeds(map).reverse()) {
    const hit = featureAt(dd, map.layerMatrix(placement), map.st.view.k, x, y);
    if (hit) return { layer: layer.id, ...hit };
  }
  return null;
}

/** Lots' names keep clear of their words. They would flee from a deed that is being dragged. */
export const settledDeeds = (map: MapContext) => shownDeeds(map).filter(({ layer }) => layer.id !== map.st.place?.id);

/** The upper and lower edges of all that is written on them. */
export function deedsWords(map: MapContext): [Pixel, Pixel][] {
  const { k } = map.st.view;
  const words = settledDeeds(map).flatMap(({ dd, placement }) => {
    const toCanvas = map.layerMatrix(placement);
    const lines = dd.lines.flatMap((line) => {
      const at = onCanvas(line, toCanvas, k);
      return at ? [...wordsOfLine(line, at)] : [];
    });
    const notes = dd.annotations.map((note) => wordsOfNote(note, toCanvas, placement.rotation));
    const points = dd.points.flatMap((point) => {
      const at = isNamed(point, k) && placeOf(point, toCanvas);
      return at ? wordsOfPoint(point, at, radiusOf(point)) : [];
    });
    return [...lines, ...notes, ...points];
  });
  return words.flatMap((text) => edgesOf(map, text));
}

import type { SolvedDrawing, SolvedLine, SolvedPoint } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { widthOf } from "../../lots/labels";
import { middle } from "../../near";
import type { Pixel } from "../../types";
import { haloText } from "../../view/halo";
import { apply, type Matrix } from "../../view/transform";
import { arcMiddle, direction, type ScreenLine } from "./lines";

/** A text of a deed's drawing, turned about a point of the canvas. */
export interface Words {
  text: string;
  at: Pixel;
  turn: number;
  stands: keyof typeof PLACES;
  font: string;
  ink: "text" | "muted";
}

const PX = 12;

/** Where a text stands beside its point, and its upper edge there. */
const PLACES = {
  above: { align: "center", baseline: "bottom", y: -5, top: -5 - PX },
  below: { align: "center", baseline: "top", y: 5, top: 5 },
  over: { align: "center", baseline: "middle", y: 0, top: -PX / 2 },
  right: { align: "left", baseline: "bottom", y: 0, top: -PX },
} as const;

/** A shorter line has no room for its bearing and distance. */
const LABEL_PX = 90;

export function* wordsOfLine({ labels, style }: SolvedLine, { a, b, arc }: ScreenLine, isLit = false): Iterable<Words> {
  if (!isLit && Math.hypot(b[0] - a[0], b[1] - a[1]) < LABEL_PX) return;
  const { bearing, distance } = labels ?? {};
  const at = arc ? arcMiddle(arc) : middle(a, b);
  const font = `${isLit ? "600 " : ""}11.5px`;
  const all = { at, turn: upright(direction(a, b)), font, ink: style === "connector" ? "muted" : "text" } as const;
  if (bearing) yield { ...all, text: bearing, stands: "above" };
  if (distance) yield { ...all, text: distance, stands: "below" };
}

/** Text along a line never reads upside down. */
const upright = (angle: number) => (Math.abs(angle) > Math.PI / 2 ? angle + Math.PI : angle);

type Note = SolvedDrawing["annotations"][number];

export function wordsOfNote({ text, e, n, rotation }: Note, toCanvas: Matrix, layerTurn = 0): Words {
  const turn = (((rotation ?? 0) + layerTurn) * Math.PI) / 180;
  return { text, at: apply(toCanvas, e, n), turn, stands: "over", font: `italic ${PX}px`, ink: "muted" };
}

export function wordsOfPoint({ label, isStart }: SolvedPoint, [x, y]: Pixel, radius: number): Words {
  const font = `${isStart ? "600 " : ""}${PX}px`;
  return { text: label, at: [x + radius + 5, y - radius - 1], turn: 0, stands: "right", font, ink: "text" };
}

export function write({ surface, st }: MapContext, { text, at, turn, stands, font, ink }: Words): void {
  const { align, baseline, y } = PLACES[stands];
  surface.save();
  surface.translate(...at);
  surface.rotate(turn);
  surface.font = `${font} ${st.colors!.face}`;
  surface.textAlign = align;
  surface.textBaseline = baseline;
  surface.fillStyle = st.colors![ink];
  haloText(surface, st.colors!.halo, text, 0, y);
  surface.restore();
}

/** A text's upper and lower edge on the canvas. */
export function edgesOf({ surface, st }: MapContext, { text, at, turn, stands, font }: Words): [Pixel, Pixel][] {
  const { align, top } = PLACES[stands];
  const width = widthOf(surface, { text, font: `${font} ${st.colors!.face}` });
  const left = align === "center" ? -width / 2 : 0;
  const turned: Matrix = [Math.cos(turn), Math.sin(turn), -Math.sin(turn), Math.cos(turn), ...at];
  return [top, top + PX].map((y) => [apply(turned, left, y), apply(turned, left + width, y)]);
}

import type { MapColors } from "../state";
import type { Pixel } from "../types";
import { partIn } from "./room";

/** A line's ends on the canvas, and how surely the deeds place it. */
export interface Edge {
  a: Pixel;
  b: Pixel;
  certainty?: string;
}

export const DASH = [6, 4];

const JAG_PX = 6;
const MOST_JAG_PX = 2.4;

/** Adds one line to the path being built: an uncertain one runs in jags. */
export function edgeSub(path: CanvasPath, ax: number, ay: number, bx: number, by: number, certainty?: string): void {
  path.moveTo(ax, ay);
  if (certainty === "uncertain") addJags(path, ax, ay, bx, by);
  path.lineTo(bx, by);
}

function addJags(path: CanvasPath, ax: number, ay: number, bx: number, by: number): void {
  const dx = bx - ax;
  const dy = by - ay;
  const length = Math.hypot(dx, dy) || 1;
  const steps = Math.max(2, Math.round(length / JAG_PX));
  const push = Math.min(MOST_JAG_PX, length / 12) / length;
  const [first, last] = partIn(SCREENS, [ax, ay], [bx, by]);
  for (let i = Math.max(1, Math.floor(first * steps)); i <= Math.min(steps - 1, Math.ceil(last * steps)); i++) {
    const side = i % 2 ? push : -push;
    path.lineTo(ax + (dx * i) / steps - dy * side, ay + (dy * i) / steps + dx * side);
  }
}

/** What any screen can show: close up, a mile has a hundred thousand jags. */
const SCREENS = { x0: -10_000, y0: -10_000, x1: 10_000, y1: 10_000 };

/** Joined into one path, thousands of lines take many times as long as in small lots. */
const TOGETHER = 100;

/** Builds paths of things that look alike, `add` adding each to the path, and has `finish` ink them. */
export function inLots(
  surface: CanvasRenderingContext2D,
  count: number,
  add: (i: number) => void,
  finish: () => void = () => surface.stroke(),
): void {
  for (let start = 0; start < count; start += TOGETHER) {
    surface.beginPath();
    for (let i = start; i < Math.min(count, start + TOGETHER); i++) add(i);
    finish();
  }
}

const THIN_PX = 3.2;
const HALO_PX = 2.4;

/** Boundary lines, each in its certainty's style. Thin ones get a halo, so that they show over any basemap. */
export function strokeEdges(
  surface: CanvasRenderingContext2D,
  edges: readonly Edge[],
  color: string,
  width: number,
  { halo }: Pick<MapColors, "halo">,
): void {
  const strokeStyles = () => {
    for (const style of STYLES) {
      const same = edges.filter(({ certainty }) => styleOf(certainty) === style);
      surface.setLineDash(style === "approximate" ? DASH : []);
      inLots(surface, same.length, (i) => edgeSub(surface, ...same[i]!.a, ...same[i]!.b, style));
    }
  };
  surface.save();
  surface.lineCap = "round";
  surface.lineJoin = "round";
  if (width <= THIN_PX) {
    const alpha = surface.globalAlpha;
    surface.globalAlpha = alpha * 0.9;
    surface.strokeStyle = halo;
    surface.lineWidth = width + HALO_PX;
    strokeStyles();
    surface.globalAlpha = alpha;
  }
  surface.strokeStyle = color;
  surface.lineWidth = width;
  strokeStyles();
  surface.restore();
}

export const STYLES = ["certain", "approximate", "uncertain"] as const;

/** A certainty that this version doesn't know is drawn as a certain one. */
export const styleOf = (certainty?: string): (typeof STYLES)[number] =>
  certainty === "approximate" || certainty === "uncertain" ? certainty : "certain";

import type { Region } from "../finders/mask";
import type { ScaleBar } from "../finders/scale-bar";
import { numberOf } from "../numbers";
import type { SheetSize } from "../types";

/** Just under what an image reading reduces any image to. */
const OVERVIEW_PX = 1.15e6;
const CROP_PX = 1.1e6;
const MAX_CROP_RES = 4;
/** Fine enough for thin bars on large scans. */
const SEARCH_PX = 16e6;
const MAX_SEARCH_RES = 1.5;

// Pixels for one of the sheet's units.
export const overviewRes = ({ w, h }: SheetSize): number => Math.sqrt(OVERVIEW_PX / (w * h));
export const cropRes = ({ w, h }: SheetSize): number => Math.min(MAX_CROP_RES, Math.sqrt(CROP_PX / (w * h)));
export const searchRes = ({ w, h }: SheetSize): number => Math.min(MAX_SEARCH_RES, Math.sqrt(SEARCH_PX / (w * h)));

/** A box in thousandths of the frame, with a margin all round: `pad` of its own size, `least` of the frame's. */
export function boxToRect(box: unknown, frame: Region, pad: number, least: number): Region | null {
  if (!Array.isArray(box) || box.length !== 4) return null;
  const sides = box.map(numberOf);
  if (!sides.every(Number.isFinite)) return null;
  const [left, top, right, bottom] = sides as [number, number, number, number];
  const [x0, x1] = widened(left, right, frame.x, frame.w, pad, least);
  const [y0, y1] = widened(top, bottom, frame.y, frame.h, pad, least);
  return x1 - x0 > 1 && y1 - y0 > 1 ? { x: x0, y: y0, w: x1 - x0, h: y1 - y0 } : null;
}

function widened(a: number, b: number, start: number, size: number, pad: number, least: number): [number, number] {
  const from = start + (Math.min(a, b) / 1000) * size;
  const to = start + (Math.max(a, b) / 1000) * size;
  const margin = Math.max((to - from) * pad, size * least);
  return [Math.max(start, from - margin), Math.min(start + size, to + margin)];
}

/** Round a bar found on the whole sheet, with its labels. */
export function aroundBar({ x0, x1, y0, y1 }: ScaleBar, res: number, { w, h }: SheetSize): Region {
  const length = x1 - x0;
  const x = Math.max(0, (x0 - 0.25 * length) / res);
  const y = Math.max(0, (y0 - 0.2 * length) / res);
  return {
    x,
    y,
    w: Math.min(w - x, (1.5 * length) / res),
    h: Math.min(h - y, (y1 - y0 + 0.4 * length) / res),
  };
}

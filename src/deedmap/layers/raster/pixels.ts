import type { PdfDocument } from "../../../frame/types";
import type { LoadEntry } from "../../state";
import type { Sight } from "../../view/sight";

/** What a sheet's pictures are drawn from: a PDF's page, or a large picture. */
export interface Pixels {
  /** Draws a part of the sheet, with `res` pixels for one of its units. */
  draw(part: Sight, res: number): Drawing;
  /** How many are in memory. */
  held(): number;
  /** The next drawing reads them again. */
  letGo(): void;
  /** A large picture itself, for the caller to close. */
  readWhole?(): Promise<ImageBitmap>;
}

/** Part of a sheet, from its top left, `res` pixels for one of the sheet's units. */
export interface Part {
  x0: number;
  y0: number;
  w: number;
  h: number;
  res: number;
}

export interface Drawing extends Part {
  done: Promise<HTMLCanvasElement | ImageBitmap>;
  cancel(): void;
}

export type PdfPage = Awaited<ReturnType<PdfDocument["getPage"]>>;

export const pixelsOfPage = (page: PdfPage): Pixels => ({
  draw({ x0, y0, x1, y1 }, res) {
    const canvas = emptyCanvas((x1 - x0) * res, (y1 - y0) * res);
    const viewport = page.getViewport({ scale: res, offsetX: -x0 * res, offsetY: -y0 * res });
    const task = page.render({ canvas, viewport });
    const part = { x0, y0, w: canvas.width / res, h: canvas.height / res, res };
    return { ...part, done: task.promise.then(() => canvas), cancel: () => task.cancel() };
  },
  /** A scan's pictures. The lines of a drawn page are few, and slow to read again. */
  held: () => [...page.objs].reduce((sum, [, data]) => sum + (data?.width * data?.height || 0), 0),
  letGo: () => void page.cleanup(),
});

export function emptyCanvas(w: number, h: number): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.ceil(w));
  canvas.height = Math.max(1, Math.ceil(h));
  return canvas;
}

/** What a sheet's layer is painted from, and how to let go of what it holds outside the page's memory. */
export type Sheet = Pick<LoadEntry, "img" | "w" | "h" | "pages" | "pdfPage" | "baseRes" | "pixels"> & {
  close?(): void;
};

/** A sheet with a picture of all of it, `baseRes` pixels for one of its units. */
export async function withBase<Sheet extends { w: number; h: number; baseRes: number }>(pixels: Pixels, sheet: Sheet) {
  const img = await pixels.draw({ x0: 0, y0: 0, x1: sheet.w, y1: sheet.h }, sheet.baseRes).done;
  keepAtHand(pixels);
  return { ...sheet, img, pixels };
}

/** Those of two large plans, which take 640 MB. */
const MOST_HELD = 160e6;
/** The one drawn last comes last. */
const atHand = new Set<Pixels>();

/** Read again, a large plan is coarse for a second or two: those drawn last stay in memory. */
export function keepAtHand(pixels: Pixels): void {
  atHand.delete(pixels);
  atHand.add(pixels);
  let sum = 0;
  for (const one of [...atHand].reverse()) {
    sum += one.held();
    if (one === pixels || (one.held() && sum <= MOST_HELD)) continue;
    atHand.delete(one);
    if (one.held()) one.letGo();
  }
}

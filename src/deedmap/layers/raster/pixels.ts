import type { PdfDocument } from "../../../frame/types";
import type { LoadEntry, SharpPicture } from "../../state";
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

export interface Drawing extends SharpPicture {
  done: Promise<unknown>;
  cancel(): void;
}

export type PdfPage = Awaited<ReturnType<PdfDocument["getPage"]>>;

export const pixelsOfPage = (page: PdfPage): Pixels => ({
  draw(part, res) {
    const picture = emptyPicture(part, res);
    const { img, x0, y0 } = picture;
    const viewport = page.getViewport({ scale: res, offsetX: -x0 * res, offsetY: -y0 * res });
    const task = page.render({ canvas: img, viewport });
    return { ...picture, done: task.promise, cancel: () => task.cancel() };
  },
  /** A scan's pictures. The lines of a drawn page are few, and slow to read again. */
  held: () => [...page.objs].reduce((sum, [, data]) => sum + (data?.width * data?.height || 0), 0),
  letGo: () => void page.cleanup(),
});

export function emptyPicture({ x0, y0, x1, y1 }: Sight, res: number): SharpPicture {
  const img = document.createElement("canvas");
  img.width = Math.max(1, Math.ceil((x1 - x0) * res));
  img.height = Math.max(1, Math.ceil((y1 - y0) * res));
  return { img, x0, y0, w: img.width / res, h: img.height / res, res };
}

/** What a sheet's layer is painted from, and how to let go of what it holds outside the page's memory. */
export type Sheet = Pick<LoadEntry, "img" | "w" | "h" | "pages" | "pdfPage" | "baseRes" | "pixels"> & {
  close?(): void;
};

/** By then the map has asked for a sharp part, if it stands near. */
const SOON_MS = 1000;

/** A sheet with a picture of all of it, `baseRes` pixels for one of its units. */
export async function withBase<Sheet extends { w: number; h: number; baseRes: number }>(pixels: Pixels, sheet: Sheet) {
  const { img, done } = pixels.draw({ x0: 0, y0: 0, x1: sheet.w, y1: sheet.h }, sheet.baseRes);
  await done;
  keepAtHand(pixels, SOON_MS);
  return { ...sheet, img, pixels };
}

/** Together no more than those of one large plan, which take 320 MB and more. */
const MOST_HELD = 80e6;
const KEEP_MS = 10_000;
const atHand = new Map<Pixels, ReturnType<typeof setTimeout>>();

/** Whoever has just drawn something soon needs the next part, and reading a large plan again takes a second or two. */
export function keepAtHand(pixels: Pixels, ms = KEEP_MS): void {
  clearTimeout(atHand.get(pixels));
  atHand.delete(pixels);
  let sum = pixels.held();
  for (const one of [...atHand.keys()].reverse()) {
    sum += one.held();
    if (sum > MOST_HELD) letGo(one);
  }
  atHand.set(pixels, setTimeout(letGo, ms, pixels));
}

function letGo(pixels: Pixels): void {
  clearTimeout(atHand.get(pixels));
  atHand.delete(pixels);
  if (pixels.held()) pixels.letGo();
}

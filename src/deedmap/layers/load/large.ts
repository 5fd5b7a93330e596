import { drawSmall, giveBack } from "../../../base";
import { readTiff } from "../../../frame";
import type { SharpPicture } from "../../state";
import { pageIn } from "../layer";
import { emptyPicture, type Pixels, type Sheet, withBase } from "../raster/pixels";

/** A picture is its own base picture, unless it is larger than this. */
export const MOST_PIXELS = 8e6;

/**
 * Scans in TIFF files, and large photographs. A picture in its own size takes 300 MB, and the screen never shows so much of
 * it: its layer keeps a smaller one and the file, from which parts are drawn anew.
 */
interface Whole {
  width: number;
  height: number;
  cut(x: number, y: number, w: number, h: number): Promise<ImageBitmap>;
  /** Gives the memory back at once. */
  close(): void;
}

export function readPhotograph(first: ImageBitmap, file: Blob): Promise<Sheet> {
  const whole = (picture: ImageBitmap): Whole => ({
    width: picture.width,
    height: picture.height,
    cut: (...part) => createImageBitmap(picture, ...part),
    close: () => picture.close(),
  });
  return sheetOf(whole(first), async () => whole(await createImageBitmap(file)));
}

export async function readScan(file: Blob, page: number): Promise<Sheet> {
  let pages = 0;
  async function read(): Promise<Whole> {
    const images = await readTiff(await file.arrayBuffer());
    pages = images.length;
    if (!pages) throw new Error("This TIFF has no readable image.");
    const { width, height, data } = await images[pageIn(pages, page) - 1]!.decode();
    return { width, height, cut: cutter(data, width), close: () => giveBack(data) };
  }
  const sheet = await sheetOf(await read(), read);
  return { ...sheet, pages };
}

/** The browser gets copies of parts alone: what it has seen stays in memory until it tidies up. */
function cutter(data: Uint8ClampedArray, width: number): Whole["cut"] {
  let part = new ImageData(1, 1);
  return (x, y, w, h) => {
    if (part.width !== w || part.height !== h) part = new ImageData(w, h);
    for (let row = 0; row < h; row++) {
      const start = ((y + row) * width + x) * 4;
      part.data.set(data.subarray(start, start + w * 4), row * w * 4);
    }
    return createImageBitmap(part);
  };
}

async function sheetOf(whole: Whole, read: () => Promise<Whole>): Promise<Sheet> {
  const { width: w, height: h } = whole;
  let baseRes = 1;
  while (w * h * baseRes ** 2 > MOST_PIXELS) baseRes /= 2;
  if (baseRes < 1) {
    const pixels = pixelsOf(whole, read);
    return { ...(await withBase(pixels, { w, h, baseRes })), close: pixels.letGo };
  }
  const img = await whole.cut(0, 0, w, h);
  whole.close();
  return { img, w, h };
}

/** `first` is what `read` gave already. */
function pixelsOf(first: Whole, read: () => Promise<Whole>): Pixels {
  const { width, height } = first;
  let whole: Promise<Whole> | null = Promise.resolve(first);
  let drawing: Promise<void> = Promise.resolve();

  async function drawOn({ img, x0, y0, w, h, res }: SharpPicture): Promise<void> {
    whole ??= read().catch((error) => {
      whole = null;
      throw error;
    });
    const picture = await whole;
    const surface = img.getContext("2d")!;
    const wide = Math.min(Math.ceil(w), width - x0);
    const end = Math.min(Math.ceil(y0 + h), height);
    // Where each pixel drawn is some whole ones of the picture, that is cut into pieces, of which no seam shows.
    const rows = Number.isInteger(1 / res) ? ROWS_AT_ONCE : end - y0;
    for (let top = y0; top < end; top += rows) {
      const high = Math.min(rows, end - top);
      const piece = await picture.cut(x0, top, wide, high);
      drawSmall(surface, piece, [0, (top - y0) * res, wide * res, high * res]);
      piece.close();
    }
  }

  return {
    draw({ x0, y0, x1, y1 }, res) {
      // Halved once more on the screen, it is still made of the same pixels as the whole.
      const step = 2 * Math.round(1 / res);
      const [from, to] = [(at: number) => Math.floor(at / step) * step, (at: number) => Math.ceil(at / step) * step];
      const part = { x0: from(x0), y0: from(y0), x1: Math.min(width, to(x1)), y1: Math.min(height, to(y1)) };
      const result = emptyPicture(part, res);
      drawing = drawOn(result);
      return { ...result, done: drawing, cancel() {} };
    },
    held: () => (whole ? width * height : 0),
    letGo() {
      const read = whole;
      whole = null;
      void Promise.allSettled([drawing]).then(() => read?.then((picture) => picture.close()));
    },
    async readWhole() {
      const whole = await read();
      const picture = await whole.cut(0, 0, width, height);
      whole.close();
      return picture;
    },
  };
}

const ROWS_AT_ONCE = 256; // whole ones also of a picture that was halved eight times

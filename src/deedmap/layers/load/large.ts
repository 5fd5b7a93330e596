import { drawSmall, giveBack, shortTurns } from "../../../base";
import { readTiff } from "../../../frame";
import { pageIn } from "../layer";
import { emptyCanvas, type Part, type Pixels, type Sheet, withBase } from "../raster/pixels";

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
    cut: (...part) => cutFrom(picture, ...part),
    close: () => picture.close(),
  });
  return sheetOf(whole(first), async () => whole(await createImageBitmap(file)));
}

/** Drawn, since Chromium's createImageBitmap takes a wrong part of a photograph that its camera's notes say to turn. */
async function cutFrom(picture: ImageBitmap, x: number, y: number, w: number, h: number): Promise<ImageBitmap> {
  const canvas = new OffscreenCanvas(w, h);
  const surface = canvas.getContext("2d", { willReadFrequently: true })!; // else all of the picture goes to the graphics card first
  if (!takesInk(surface)) return createImageBitmap(picture, x, y, w, h);
  surface.drawImage(picture, -x, -y);
  return canvas.transferToImageBitmap();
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
  let drawing: Promise<unknown> = Promise.resolve();

  async function drawn({ x0, y0, w, h, res }: Part): Promise<HTMLCanvasElement | ImageBitmap> {
    whole ??= read().catch((error) => {
      whole = null;
      throw error;
    });
    const picture = await whole;
    if (res === 1) return picture.cut(x0, y0, w, h);
    const canvas = emptyCanvas(w * res, h * res);
    const surface = canvas.getContext("2d")!;
    if (!takesInk(surface)) throw new Error("There is no canvas of this size here.");
    // Where each pixel drawn is some whole ones of the picture, that is cut into pieces, of which no seam shows.
    const rows = Number.isInteger(1 / res) ? ROWS_AT_ONCE : h;
    const othersTurn = shortTurns();
    for (let top = 0; top < h; top += rows) {
      const piece = await picture.cut(x0, y0 + top, w, Math.min(rows, h - top));
      drawSmall(surface, piece, [0, top * res, w * res, piece.height * res]);
      piece.close();
      await othersTurn();
    }
    return canvas;
  }

  return {
    draw({ x0, y0, x1, y1 }, res) {
      // Halved once more on the screen, it is still made of the same pixels as the whole.
      const step = 2 * Math.round(1 / res);
      const from = (at: number) => Math.floor(at / step) * step;
      const size = (start: number, end: number, most: number) =>
        Math.min(most, Math.ceil(end / step) * step) - from(start);
      const [w, h] = [size(x0, x1, width), size(y0, y1, height)];
      const part = { x0: from(x0), y0: from(y0), w, h, res };
      const done = drawn(part);
      drawing = done;
      return { ...part, w: Math.ceil(w * res) / res, h: Math.ceil(h * res) / res, done, cancel() {} };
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

/** On a tablet, what is drawn on a canvas of more than 16 million pixels is lost without a word. */
function takesInk(surface: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D): boolean {
  const { width, height } = surface.canvas;
  if (width * height <= 16e6) return true;
  surface.fillRect(0, 0, 1, 1);
  const isInked = surface.getImageData(0, 0, 1, 1).data[3]! > 0;
  surface.clearRect(0, 0, 1, 1);
  return isInked;
}

const ROWS_AT_ONCE = 256; // whole ones also of a picture that was halved eight times

import type { SheetSource } from "../types";
import { betweenFrames, type Steps, stopIfAborted } from "./steps";

/** Part of a sheet, in the sheet's own units. */
export interface Region {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** One byte a pixel, row by row: 1 for ink, 0 for paper. */
export interface DarkMask {
  m: Uint8Array;
  w: number;
  h: number;
}

const INK_BELOW = 110;
/** Drawn and read back in a few milliseconds. */
const PIXELS_AT_ONCE = 1.5e5;
const SOURCE_PIXELS_AT_ONCE = 2e6;

/** The region drawn on white, `res` pixels for one of the sheet's units. */
export async function renderRegion(
  source: SheetSource,
  rect: Region,
  res: number,
  signal?: AbortSignal,
): Promise<HTMLCanvasElement> {
  const raster = document.createElement("canvas");
  raster.width = Math.max(1, Math.round(rect.w * res));
  raster.height = Math.max(1, Math.round(rect.h * res));
  const surface = raster.getContext("2d", { willReadFrequently: true })!;
  surface.fillStyle = "#ffffff";
  surface.fillRect(0, 0, raster.width, raster.height);
  if (source.pdfPage) await drawPage(source.pdfPage, raster, rect, res, signal);
  else if (source.img) await betweenFrames(drawPicture(surface, source.img, rect), signal);
  stopIfAborted(signal);
  return raster;
}

/** Strip by strip: a large scan takes a tenth of a second to be made small. */
function* drawPicture(surface: CanvasRenderingContext2D, img: CanvasImageSource, rect: Region): Steps<void> {
  const { width: w, height: h } = surface.canvas;
  surface.imageSmoothingQuality = "high";
  const count = Math.ceil((rect.w * rect.h) / SOURCE_PIXELS_AT_ONCE);
  for (let i = 0; i < count; i++) {
    const [y, end] = [Math.round((i * h) / count), Math.round(((i + 1) * h) / count)];
    surface.save();
    surface.beginPath();
    surface.rect(0, y, w, end - y);
    surface.clip();
    drawRows(surface, img, rect, { w, h }, y, end, 0);
    surface.restore();
    surface.getImageData(0, y, 1, 1); // the canvas would leave all of it for later
    yield;
  }
}

/** Some rows of a region's raster, `up` higher on the canvas; a few more than asked, since pixels are smoothed together. */
function drawRows(
  surface: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
  img: CanvasImageSource,
  rect: Region,
  { w, h }: { w: number; h: number },
  from: number,
  until: number,
  up: number,
): void {
  const unit = rect.h / h;
  const top = Math.max(0, from - 4);
  const tall = Math.min(h, until + 4) - top;
  surface.drawImage(img, rect.x, rect.y + top * unit, rect.w, tall * unit, 0, top - up, w, tall);
}

async function drawPage(
  page: NonNullable<SheetSource["pdfPage"]>,
  canvas: HTMLCanvasElement,
  { x, y }: Region,
  res: number,
  signal?: AbortSignal,
): Promise<void> {
  const viewport = page.getViewport({ scale: res, offsetX: -x * res, offsetY: -y * res });
  const task = page.render({ canvas, viewport });
  const stop = () => task.cancel();
  signal?.addEventListener("abort", stop);
  try {
    await task.promise;
  } finally {
    signal?.removeEventListener("abort", stop);
  }
}

/** What is ink in a region. A picture is never drawn whole: sixteen million pixels at once would hold the page up. */
export async function inkIn(source: SheetSource, rect: Region, res: number, signal?: AbortSignal): Promise<DarkMask> {
  const { pdfPage, img } = source;
  const steps =
    pdfPage || !img ? maskSteps(await renderRegion(source, rect, res, signal)) : pictureSteps(img, rect, res);
  return betweenFrames(steps, signal);
}

export function* maskSteps(raster: HTMLCanvasElement | OffscreenCanvas, threshold?: number): Steps<DarkMask> {
  const { width: w, height: h } = raster;
  const surface = raster.getContext("2d", { willReadFrequently: true }) as CanvasRenderingContext2D;
  const mask = { m: new Uint8Array(w * h), w, h };
  for (const [y, rows] of stripsOf(mask)) {
    inkOf(surface.getImageData(0, y, w, rows).data, mask.m.subarray(y * w), threshold || INK_BELOW);
    yield;
  }
  return mask;
}

/** The same as of the region's raster, strip by strip. */
function* pictureSteps(img: CanvasImageSource, rect: Region, res: number): Steps<DarkMask> {
  const w = Math.max(1, Math.round(rect.w * res));
  const h = Math.max(1, Math.round(rect.h * res));
  const mask = { m: new Uint8Array(w * h), w, h };
  const strip = new OffscreenCanvas(w, stripsOf(mask)[0]![1]);
  const surface = strip.getContext("2d", { willReadFrequently: true })!;
  surface.fillStyle = "#ffffff";
  surface.imageSmoothingQuality = "high";
  for (const [y, rows] of stripsOf(mask)) {
    surface.fillRect(0, 0, w, rows);
    drawRows(surface, img, rect, mask, y, y + rows, y);
    inkOf(surface.getImageData(0, 0, w, rows).data, mask.m.subarray(y * w), INK_BELOW);
    yield;
  }
  return mask;
}

function stripsOf({ w, h }: { w: number; h: number }): [y: number, rows: number][] {
  const rows = Math.min(h, Math.max(1, Math.floor(PIXELS_AT_ONCE / w)));
  return Array.from({ length: Math.ceil(h / rows) }, (_, i) => [i * rows, Math.min(rows, h - i * rows)]);
}

function inkOf(rgba: Uint8ClampedArray, ink: Uint8Array, threshold: number): void {
  for (let i = 0, at = 0; at < rgba.length; i++, at += 4)
    ink[i] = 0.299 * rgba[at]! + 0.587 * rgba[at + 1]! + 0.114 * rgba[at + 2]! < threshold ? 1 : 0;
}

import { h } from "../../frame";
import type { PdfDocument } from "../../frame/types";

/** One page of the open document, in its box. */
export interface ViewerPage {
  /** The page's own number, from 1. */
  n: number;
  box: HTMLElement;
  /** Width divided by height. */
  aspect: number;
  /** Whether that is the page's own shape, and not its neighbour's. */
  sized: boolean;
  /** An image or a TIFF page: it stands there from the start, and isn't drawn again. */
  image: boolean;
  canvas: HTMLCanvasElement | null;
  /** The drawing that stands there or is being made; none when the page must be drawn again. */
  drawing: AbortController | null;
}

const MAX_CANVAS_PX = 16_000_000;

/** Draws a page at this width in CSS pixels. The old drawing stays, stretched, until the new one is done. */
export async function drawPage(pdf: PdfDocument, page: ViewerPage, width: number): Promise<void> {
  if (page.drawing) return;
  const drawing = new AbortController();
  const { signal } = drawing;
  page.drawing = drawing;
  try {
    const source = await pdf.getPage(page.n);
    signal.throwIfAborted();
    const size = source.getViewport({ scale: 1 });
    setAspect(page, size);
    // The pane may stand in a window of its own, on another screen.
    const ratio = page.box.ownerDocument.defaultView?.devicePixelRatio || 1;
    const viewport = source.getViewport({ scale: drawingScale(size, width, ratio) });
    const canvas = h("canvas", { width: Math.ceil(viewport.width), height: Math.ceil(viewport.height) });
    const task = source.render({ canvas, viewport, background: "#fff" });
    signal.onabort = () => task.cancel();
    await task.promise;
    signal.onabort = null; // a finished one takes no cancelling
    signal.throwIfAborted();
    dropCanvas(page);
    page.canvas = canvas;
    page.box.prepend(canvas); // under the highlights
  } catch {
    // Overtaken, or a page that can't be drawn: its box stays as it is until it is drawn again.
  }
}

/** As sharp as the screen, as far as a drawing's size allows. */
export function drawingScale(page: { width: number; height: number }, width: number, ratio: number): number {
  return Math.min((width / page.width) * ratio, Math.sqrt(MAX_CANVAS_PX / (page.width * page.height)));
}

export function setAspect(page: ViewerPage, { width, height }: { width: number; height: number }): void {
  page.sized = true;
  const aspect = width / height;
  if (!(Math.abs(aspect - page.aspect) > 0.01)) return;
  page.aspect = aspect;
  page.box.style.aspectRatio = String(aspect);
}

/** The page must be drawn again. What it shows stays until then. */
export function forgetDrawing(page: ViewerPage): void {
  page.drawing?.abort();
  page.drawing = null;
}

/** Lets a page's pixels go. */
export function releasePage(page: ViewerPage): void {
  forgetDrawing(page);
  dropCanvas(page);
}

function dropCanvas(page: ViewerPage): void {
  if (!page.canvas) return;
  page.canvas.width = page.canvas.height = 0; // gives the memory back now, and not some time later
  page.canvas.remove();
  page.canvas = null;
}

/** What a map's canvas shows. */
export const inkOf = (canvas: HTMLCanvasElement): Uint8ClampedArray =>
  canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height).data;

/** How many colours are others. Where strokes meet, one may be a shade lighter. */
export const differing = (a: Uint8ClampedArray, b: Uint8ClampedArray): number =>
  a.reduce((count, ink, i) => count + Number(Math.abs(ink - b[i]!) > 8), 0);

/** How much of what the canvas shows looks different once everything is painted anew. */
export async function staleInk(canvas: HTMLCanvasElement): Promise<number> {
  const before = inkOf(canvas);
  document.documentElement.dataset.theme = "light";
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  delete document.documentElement.dataset.theme;
  return differing(before, inkOf(canvas));
}

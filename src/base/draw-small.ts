import { h } from "./element";

/** A picture halved once, twice and so on. As bitmaps: in Firefox each canvas would keep a copy of what was drawn on it. */
const halves = new WeakMap<CanvasImageSource, Map<number, ImageBitmap>>();

/**
 * Draws a picture so that a plan's lines stay whole in any size. Canvases of Firefox, Safari and Chrome before 130 leave
 * pixels out where they make one small: they get it halved as often as it takes.
 */
export function drawSmall(
  surface: CanvasRenderingContext2D,
  picture: CanvasImageSource,
  [x, y, w, high]: readonly [x: number, y: number, w: number, h: number],
): void {
  surface.imageSmoothingQuality = "high";
  const { a, b } = surface.getTransform();
  const wide = w * Math.hypot(a, b); // in the surface's pixels
  let { width, height } = picture as ImageBitmap;
  let times = 0;
  doesSmooth ??= smooths();
  for (; !doesSmooth && width >= 1.5 * wide && width > 1; times++) [width, height] = [width / 2, height / 2];
  surface.drawImage(halved(picture, times), 0, 0, width, height, x, y, w, high);
}

function halved(picture: CanvasImageSource, times: number): CanvasImageSource {
  if (!times) return picture;
  const kept = halves.get(picture) ?? new Map<number, ImageBitmap>();
  halves.set(picture, kept);
  const known = kept.get(times);
  if (known) return known;

  const { width, height } = picture as ImageBitmap;
  const half = halfOf(halved(picture, times - 1), width / 2 ** times, height / 2 ** times);
  kept.set(times, half);
  if (times === 2) {
    // The first takes a quarter of the picture's memory: it is kept only for a picture that is shown in its very size.
    kept.get(1)!.close();
    kept.delete(1);
  }
  return half;
}

/** Exactly by two, or pixels would be left out again: at an odd size the last one is covered by half. */
function halfOf(picture: CanvasImageSource, w: number, high: number): ImageBitmap {
  const half = new OffscreenCanvas(Math.ceil(w), Math.ceil(high));
  half.getContext("2d")!.drawImage(picture, 0, 0, 2 * w, 2 * high, 0, 0, w, high);
  return half.transferToImageBitmap();
}

let doesSmooth: boolean | undefined;

/** A dot in the middle of eight by eight pixels hardly shows where they become one, unless that is all that is looked at. */
function smooths(): boolean {
  const [dot, one] = [h("canvas", { width: 8, height: 8 }), h("canvas", { width: 1, height: 1 })];
  dot.getContext("2d")!.fillRect(3, 3, 2, 2);
  const surface = one.getContext("2d")!;
  surface.imageSmoothingQuality = "high";
  surface.drawImage(dot, 0, 0, 1, 1);
  return surface.getImageData(0, 0, 1, 1).data[3]! < 100;
}

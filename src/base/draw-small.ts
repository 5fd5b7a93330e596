import { h } from "./element";

// As bitmaps: in Firefox each canvas would keep a copy of what was drawn on it.
const halves = new WeakMap<CanvasImageSource, ImageBitmap>();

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
  let level = picture;
  doesSmooth ??= smooths();
  while (!doesSmooth && width >= 1.5 * wide && width > 1) {
    const half = halves.get(level) ?? halved(level, width, height);
    halves.set(level, half);
    [level, width, height] = [half, width / 2, height / 2];
  }
  surface.drawImage(level, 0, 0, width, height, x, y, w, high);
}

/** Exactly by two, or pixels would be left out again: at an odd size the last one is covered by half. */
function halved(picture: CanvasImageSource, width: number, height: number): ImageBitmap {
  const half = new OffscreenCanvas(Math.ceil(width / 2), Math.ceil(height / 2));
  half.getContext("2d")!.drawImage(picture, 0, 0, width, height, 0, 0, width / 2, height / 2);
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

import type { MapContext, Sight } from "../context";
import type { Placement } from "../types";
import { apply, inverse, joined, type Matrix } from "./transform";

/**
 * Pictures kept of heavy layers. While the hand moves the map, a layer's picture moves with it, which costs next to
 * nothing; once the view rests, the layer is painted afresh.
 */
export interface Pictures {
  /**
   * Draws a layer of thousands of shapes. `paint` draws it on the map's `surface` as ever, and may skip what lies
   * outside `sight()`. It runs when the view has come to rest, and when something of `stamp` is no longer the same:
   * what the drawing depends on beside the view, its place and the theme (the layer's model, what is lit).
   */
  draw(layer: object, stamp: readonly unknown[], placement: Partial<Placement>, paint: () => void): void;
  /** The area of the picture being painted, while one is. */
  sight(): Sight | null;
}

interface Picture {
  surface: CanvasRenderingContext2D;
  area: Sight;
  stamp: readonly unknown[];
  /** Where the layer lay on the canvas when it was painted, and when it was last shown. */
  painted: Matrix;
  shown: Matrix;
  paintedAt: number;
  movedAt: number;
  costMs: number;
}

/** How far a picture reaches beyond the canvas, as a part of its longer side. */
const MARGIN = 0.25;
const REST_MS = 120;
/** A hand that moves on past the picture's edge gets a fresh one, but painting takes a fifth of the time at most. */
const PAUSE_FACTOR = 5;

export function createPictures(map: MapContext): Pictures {
  const pictures = new WeakMap<object, Picture>();
  let area: Sight | null = null;
  let rest: ReturnType<typeof setTimeout> | undefined;

  function draw(layer: object, stamp: readonly unknown[], placement: Partial<Placement>, paint: () => void): void {
    const now = performance.now();
    const matrix = map.layerMatrix(placement);
    const wanted = [...stamp, map.st.colors, map.ratio()];
    let picture = pictures.get(layer);

    if (!picture || !same(picture.stamp, wanted)) {
      picture = repaint(picture, wanted, matrix, paint);
      pictures.set(layer, picture);
    } else if (!stillGood(picture, matrix)) {
      if (!same(picture.shown, matrix)) picture.movedAt = now;
      const rests = now - picture.movedAt >= REST_MS;
      const rested = now - picture.paintedAt >= PAUSE_FACTOR * picture.costMs;
      if (rests || (rested && !covers(picture, matrix, map.size()))) {
        picture = repaint(picture, wanted, matrix, paint);
        pictures.set(layer, picture);
      } else {
        clearTimeout(rest);
        rest = setTimeout(map.draw, REST_MS);
      }
    }
    show(map.surface, picture, matrix);
  }

  /** A picture that was only pushed along, by whole device pixels, is as crisp as a new one. */
  function stillGood(picture: Picture, matrix: Matrix): boolean {
    const [a, b, c, d, x, y] = drift(picture, matrix);
    const ratio = map.ratio();
    const pushed =
      [a - 1, b, c, d - 1].every((part) => Math.abs(part) < 1e-9) && isWhole(x * ratio) && isWhole(y * ratio);
    return pushed && covers(picture, matrix, map.size());
  }

  function repaint(old: Picture | undefined, stamp: readonly unknown[], matrix: Matrix, paint: () => void): Picture {
    const { w, h } = map.size();
    const ratio = map.ratio();
    const margin = Math.round(MARGIN * Math.max(w, h) * ratio) / ratio; // whole device pixels keep lines crisp
    const surface = old?.surface ?? map.els.root.ownerDocument.createElement("canvas").getContext("2d")!;
    surface.canvas.width = Math.round((w + 2 * margin) * ratio); // also clears it
    surface.canvas.height = Math.round((h + 2 * margin) * ratio);
    surface.setTransform(ratio, 0, 0, ratio, margin * ratio, margin * ratio);

    const paintedAt = performance.now();
    const canvas = map.surface;
    map.surface = surface;
    const { width, height } = surface.canvas;
    area = { x0: -margin, y0: -margin, x1: width / ratio - margin, y1: height / ratio - margin };
    const picture = { surface, area, stamp, painted: matrix, shown: matrix, paintedAt, movedAt: paintedAt, costMs: 0 };
    try {
      paint();
    } finally {
      map.surface = canvas;
      area = null;
    }
    // The platform draws after the calls return: the next frame tells how long it all took.
    map.els.root.ownerDocument.defaultView?.requestAnimationFrame(() => {
      picture.costMs = performance.now() - paintedAt;
    });
    return picture;
  }

  return { draw, sight: () => area };
}

const isWhole = (px: number) => Math.abs(px - Math.round(px)) < 1e-3;

const same = (a: readonly unknown[], b: readonly unknown[]) => a.length === b.length && a.every((it, i) => it === b[i]);

/** From the canvas as the picture was painted to the canvas now. */
const drift = ({ painted }: Picture, matrix: Matrix) => joined(matrix, inverse(painted));

function covers(picture: Picture, matrix: Matrix, { w, h }: { w: number; h: number }): boolean {
  const back = inverse(drift(picture, matrix));
  const { x0, y0, x1, y1 } = picture.area;
  return [apply(back, 0, 0), apply(back, w, 0), apply(back, w, h), apply(back, 0, h)].every(
    ([x, y]) => x >= x0 && x <= x1 && y >= y0 && y <= y1,
  );
}

function show(surface: CanvasRenderingContext2D, picture: Picture, matrix: Matrix): void {
  const { x0, y0, x1, y1 } = picture.area;
  surface.save();
  if (!same(picture.painted, matrix)) surface.transform(...drift(picture, matrix));
  surface.drawImage(picture.surface.canvas, x0, y0, x1 - x0, y1 - y0);
  surface.restore();
  picture.shown = matrix;
}

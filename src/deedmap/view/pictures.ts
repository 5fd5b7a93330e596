import { inTurns, nextTurn } from "../../base";
import type { MapContext } from "../context";
import type { Pixel, Placement } from "../types";
import { meet, type Sight } from "./sight";
import { changedAreas, pushed, same, type Things } from "./things";
import { apply, inverse, joined, type Matrix } from "./transform";

/**
 * Pictures kept of heavy layers. While the hand moves the map, a layer's picture moves with it, which costs next to
 * nothing; once the view rests, the layer is painted afresh.
 */
export interface Pictures {
  /**
   * Draws a layer of thousands of shapes. What `look` gives is painted when the view has come to rest, and when something
   * of `stamp` is no longer the same: what the drawing depends on beside the view, its place and the theme (the layer's
   * model, what is lit).
   */
  draw(layer: object, stamp: readonly unknown[], placement: Partial<Placement>, look: () => Look): void;
  /** The area of the picture being painted, while one is. */
  sight(): Sight | null;
  /** Whether something that lies there must be painted, while a picture is. */
  isWanted(box: Sight): boolean;
}

/** What a layer shows. */
export interface Look {
  /**
   * Draws on the map's `surface` as ever, and may skip what lies outside `sight()` and what isn't wanted. What takes longer
   * than a moment is drawn in steps, between which the page can be used.
   */
  paint(): Iterable<void> | void;
  /** All that it shows. Of a picture, only what changed is painted again. */
  things?(): Things;
}

interface Picture {
  surface: CanvasRenderingContext2D;
  area: Sight;
  /** The colours and the ratio. */
  theme: readonly unknown[];
  stamp: readonly unknown[];
  things?: Things;
  /** It is painted in steps, and still is. */
  inSteps: boolean;
  isGrowing: boolean;
  /** Takes its place once it is painted. */
  next?: Picture;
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
/** What takes longer goes on while the page is in use. */
const MOMENT_MS = 50;

export function createPictures(map: MapContext): Pictures {
  const pictures = new WeakMap<object, Picture>();
  let area: Sight | null = null;
  let parts: readonly Sight[] | null = null;
  let rest: ReturnType<typeof setTimeout> | undefined;

  const newSurface = () => map.els.root.ownerDocument.createElement("canvas").getContext("2d")!;
  const probe = newSurface();

  const theme = () => [map.st.colors, map.ratio()];

  function draw(layer: object, stamp: readonly unknown[], placement: Partial<Placement>, look: () => Look): void {
    const now = performance.now();
    const matrix = map.layerMatrix(placement);
    let picture = pictures.get(layer);

    if (!picture || !same(picture.theme, theme())) {
      picture = repaint(layer, stamp, matrix, look);
    } else if (!same(picture.stamp, stamp)) {
      if (!mend(picture, stamp, matrix, look)) picture = repaint(layer, stamp, matrix, look);
    } else if (!stillGood(picture.next ?? picture, matrix)) {
      if (!same(picture.shown, matrix)) picture.movedAt = now;
      const rests = now - picture.movedAt >= REST_MS;
      const rested = !beingPainted(picture)!.isGrowing && now - picture.paintedAt >= PAUSE_FACTOR * picture.costMs;
      if (rests || (rested && !covers(picture, matrix, map.size()))) {
        const fresh = repaint(layer, stamp, matrix, look);
        if (fresh.isGrowing) picture.next = fresh;
        else picture = fresh;
      } else {
        clearTimeout(rest);
        rest = setTimeout(map.draw, REST_MS);
      }
    }
    pictures.set(layer, picture);
    show(map.surface, picture, matrix);
  }

  const beingPainted = (picture: Picture | undefined) => picture?.next ?? picture;

  /** Goes on with a picture in short turns, until it is whole or another one is wanted. */
  async function grow(layer: object, picture: Picture, goOn: () => boolean): Promise<void> {
    await nextTurn();
    await inTurns(() => beingPainted(pictures.get(layer)) !== picture || goOn());
    if (picture.isGrowing) return;
    picture.costMs = performance.now() - picture.paintedAt;
    pictures.set(layer, picture);
    map.draw();
  }

  /** A picture that was only pushed along, by whole device pixels, is as crisp as a new one. */
  function stillGood(picture: Picture, matrix: Matrix): boolean {
    const [a, b, c, d, x, y] = drift(picture, matrix);
    const ratio = map.ratio();
    const pushed =
      [a - 1, b, c, d - 1].every((part) => Math.abs(part) < 1e-9) && isWhole(x * ratio) && isWhole(y * ratio);
    return pushed && covers(picture, matrix, map.size());
  }

  function repaint(layer: object, stamp: readonly unknown[], matrix: Matrix, look: () => Look): Picture {
    const old = pictures.get(layer);
    const { w, h } = map.size();
    const ratio = map.ratio();
    const margin = Math.round(MARGIN * Math.max(w, h) * ratio) / ratio; // whole device pixels keep lines crisp
    const surface = (!old?.inSteps && old?.surface) || newSurface();
    surface.canvas.width = Math.round((w + 2 * margin) * ratio); // also clears it
    surface.canvas.height = Math.round((h + 2 * margin) * ratio);
    surface.setTransform(ratio, 0, 0, ratio, margin * ratio, margin * ratio);

    const paintedAt = performance.now();
    const { width, height } = surface.canvas;
    const area = { x0: -margin, y0: -margin, x1: width / ratio - margin, y1: height / ratio - margin };
    const { steps, things } = onto(surface, area, () => {
      const shown = look();
      return { steps: shown.paint()?.[Symbol.iterator](), things: shown.things?.() };
    });
    const times = { paintedAt, movedAt: paintedAt, costMs: 0 };
    const picture: Picture = {
      surface,
      area,
      theme: theme(),
      stamp,
      things,
      inSteps: !!steps,
      isGrowing: !!steps,
      painted: matrix,
      shown: matrix,
      ...times,
    };
    if (steps) {
      const goOn = () => {
        picture.isGrowing = !onto(surface, area, () => steps.next()).done;
        drawNow(surface);
        return !picture.isGrowing;
      };
      while (!goOn() && performance.now() < paintedAt + MOMENT_MS);
      if (picture.isGrowing) void grow(layer, picture, goOn);
    }
    // The platform draws after the calls return: the next frame tells how long it all took.
    map.els.root.ownerDocument.defaultView?.requestAnimationFrame(() => {
      picture.costMs = performance.now() - paintedAt;
    });
    return picture;
  }

  /** The platform draws when a picture is shown: without this, all of a picture's steps at once. */
  function drawNow({ canvas }: CanvasRenderingContext2D): void {
    probe.canvas.width = 1; // also lets go of the last one
    probe.drawImage(canvas, 0, 0, 1, 1, 0, 0, 1, 1);
  }

  /** Has the layer painted on a picture, which shows this area of the canvas. */
  function onto<Result>(surface: CanvasRenderingContext2D, shown: Sight, paint: () => Result): Result {
    const canvas = map.surface;
    map.surface = surface;
    area = shown;
    try {
      return paint();
    } finally {
      map.surface = canvas;
      area = null;
    }
  }

  /** Paints again what changed in a picture that is otherwise as good as new. */
  function mend(picture: Picture, stamp: readonly unknown[], matrix: Matrix, look: () => Look): boolean {
    const { surface, things: before } = picture;
    if (!before || !stillGood(picture, matrix)) return false;
    const ratio = map.ratio();
    const [x, y] = apply(drift(picture, matrix), 0, 0);
    const by: Pixel = [Math.round(x * ratio) / ratio, Math.round(y * ratio) / ratio];
    const now = pushed(picture.area, by);
    return onto(surface, now, () => {
      const shown = look();
      const things = shown.things!();
      const changed = changedAreas(before, things, by)
        .map((part) => onWholePixels(part, now, ratio))
        .filter(({ x0, y0, x1, y1 }) => x0 < x1 && y0 < y1);
      if (sizeOf(changed) > sizeOf([now]) / 2) return false;
      Object.assign(picture, { stamp, things });
      if (!changed.length) return true;
      parts = changed;
      surface.save();
      surface.setTransform(ratio, 0, 0, ratio, -now.x0 * ratio, -now.y0 * ratio);
      surface.beginPath();
      for (const { x0, y0, x1, y1 } of changed) surface.rect(x0, y0, x1 - x0, y1 - y0);
      surface.clip();
      surface.clearRect(now.x0, now.y0, now.x1 - now.x0, now.y1 - now.y0);
      try {
        shown.paint();
      } finally {
        surface.restore();
        parts = null;
      }
      return true;
    });
  }

  return { draw, sight: () => area, isWanted: (box) => (parts ?? [area!]).some((part) => meet(part, box)) };
}

/** A clip along device pixels leaves no seam. */
function onWholePixels(part: Sight, within: Sight, ratio: number): Sight {
  const out = (at: number, from: number, round: (px: number) => number) => from + round((at - from) * ratio) / ratio;
  return {
    x0: Math.max(within.x0, out(part.x0, within.x0, Math.floor)),
    y0: Math.max(within.y0, out(part.y0, within.y0, Math.floor)),
    x1: Math.min(within.x1, out(part.x1, within.x0, Math.ceil)),
    y1: Math.min(within.y1, out(part.y1, within.y0, Math.ceil)),
  };
}

const sizeOf = (areas: readonly Sight[]) => areas.reduce((sum, { x0, y0, x1, y1 }) => sum + (x1 - x0) * (y1 - y0), 0);

const isWhole = (px: number) => Math.abs(px - Math.round(px)) < 1e-3;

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

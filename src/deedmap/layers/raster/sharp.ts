import type { MapContext } from "../../context";
import type { LoadEntry } from "../../state";
import type { MapLayer } from "../../types";
import type { Sight } from "../../view/sight";
import { type Drawing, keepAtHand, type Part } from "./pixels";
import { rectInSight } from "./sight";

const MOST_PIXELS = 24e6;
/** Device pixels for a PDF's point. */
const FINEST = 48;
/** Of a picture, cut out as it is. */
const MOST_CUT = 40e6;
/** While the map moves, the next part is cut out before this one's edge comes into sight. */
const EDGE = 0.1;

/** The part of a sheet that the screen shows, and how finely. */
interface Shown {
  part: Sight;
  res: number;
}

/**
 * What a sheet holds follows from how large it stands on the screen. It keeps a base picture. Where that is too coarse, a
 * sharp one of what is in sight lies over it: the function makes those that are missing.
 */
export function sharpPictures(map: MapContext) {
  const { st } = map;
  let rests = 0;
  let underWay: { entry: LoadEntry; drawing: Drawing; end: Promise<void> } | null = null;

  async function makeSharp(): Promise<void> {
    const mine = ++rests;
    const missing: [LoadEntry, Shown][] = [];
    for (const layer of st.doc?.layers ?? []) {
      const entry = st.cache.get(layer.id);
      if (!entry?.pixels) continue;
      const shown = shownOf(layer, entry);
      if (underWay?.entry === entry && !isGood(underWay.drawing, shown)) underWay.drawing.cancel();
      if (isGood(entry.sharp, shown)) continue;
      if (!shown || !layer.visible) drop(entry);
      else missing.unshift([entry, shown]); // the topmost first
    }
    await underWay?.end;
    // First those at hand: the others push them out.
    missing.sort(([a], [b]) => Number(!a.pixels!.held()) - Number(!b.pixels!.held()));
    for (const [entry, shown] of missing) {
      if (mine !== rests) return;
      if (isKept(entry) && !isGood(entry.sharp, shown)) await draw(entry, shown);
    }
  }

  /** While the map moves: a part of a picture whose pixels are at hand is cut out within a frame or two. */
  function follow(): void {
    for (const layer of st.doc?.layers ?? []) {
      const entry = st.cache.get(layer.id);
      if (underWay || !layer.visible || !entry?.sharp || entry.pdfPage || !entry.pixels!.held()) continue;
      const shown = shownOf(layer, entry);
      if (shown?.res !== 1) continue;
      const part = rectInSight(entry, map.placing.placementOf(layer)!, st.view, map.size(), EDGE);
      if (part && !isGood(entry.sharp, { ...shown, part })) void draw(entry, shown);
    }
  }

  /** Null where nothing is in sight, or the base picture does. */
  function shownOf(layer: MapLayer, entry: LoadEntry): Shown | null {
    const placement = map.placing.placementOf(layer);
    const part = placement && rectInSight(entry, placement, st.view, map.size());
    if (!part) return null;
    const wanted = (placement.scale || 1) * st.view.k * map.ratio();
    const area = (part.x1 - part.x0) * (part.y1 - part.y0);
    // What fits the memory is as good as it gets: a finer wish must not render the same picture for ever.
    const res = entry.pdfPage ? Math.min(wanted, FINEST, Math.sqrt(MOST_PIXELS / area)) : pictureRes(wanted, area);
    return res > 1.1 * entry.baseRes! ? { part, res } : null;
  }

  function draw(entry: LoadEntry, { part, res }: Shown): Promise<void> {
    const pixels = entry.pixels!;
    const drawing = pixels.draw(part, res);
    const end = drawing.done.then(
      (img) => {
        underWay = null;
        if (isKept(entry)) {
          const { x0, y0, w, h, res } = drawing;
          drop(entry);
          entry.sharp = { img, x0, y0, w, h, res };
          map.draw();
        }
        keepAtHand(pixels);
      },
      () => {
        underWay = null; // cancelled, or the page is damaged there: it keeps what it shows
      },
    );
    underWay = { entry, drawing, end };
    return end;
  }

  /** The layer may have been removed, or its file loaded again. */
  const isKept = (entry: LoadEntry) => [...st.cache.values()].includes(entry);

  return { makeSharp, follow };
}

/**
 * Browsers make a picture small from one that was halved until it is 1.4 to 2.8 times as fine as the screen: so it is here,
 * or the map would look softer than with the picture itself.
 */
function pictureRes(wanted: number, area: number): number {
  const fits = (res: number) => area * res ** 2 <= (res === 1 ? MOST_CUT : MOST_PIXELS);
  const res = 2 ** -Math.max(0, Math.floor(-Math.log2(wanted) - 0.5));
  if (fits(res)) return res;
  return res / 2 >= wanted && fits(res / 2) ? res / 2 : Math.sqrt(MOST_PIXELS / area);
}

/** Gives the memory back now, and not some time later. */
function drop(entry: LoadEntry): void {
  const img = entry.sharp?.img;
  if (img instanceof ImageBitmap) img.close();
  else if (img) img.width = 0;
  entry.sharp = null;
}

/** Whether a sharp picture serves: about as fine as wanted, and short of the part in sight by half a unit at most. */
function isGood(sharp: Part | null | undefined, shown: Shown | null): boolean {
  if (!sharp || !shown) return !sharp && !shown;
  if (sharp.res < 0.95 * shown.res || sharp.res > 1.6 * shown.res) return false;
  const { x0, y0, x1, y1 } = shown.part;
  const { x0: left, y0: top, w, h } = sharp;
  return left <= x0 + 0.5 && top <= y0 + 0.5 && left + w >= x1 - 0.5 && top + h >= y1 - 0.5;
}

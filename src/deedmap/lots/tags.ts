import type { MapContext } from "../context";
import type { Pixel } from "../types";
import { haloText } from "../view/halo";
import { meet, type Sight } from "../view/sight";
import { widthOf } from "./labels";

/** A small text whose bottom left is at a point of the canvas. */
export interface Tag {
  at: Pixel;
  text: string;
}

const PX = 11;

/**
 * Writes each tag that wouldn't lie on one before it, with a halo over whatever is drawn. Gives back their upper and
 * lower edges: lots' names keep clear of lines.
 */
export function writeTags({ surface, st }: MapContext, tags: readonly Tag[]): [Pixel, Pixel][] {
  const { face, text: ink, halo } = st.colors!;
  const font = `600 ${PX}px ${face}`;
  const written: Sight[] = [];
  surface.save();
  for (const { at, text } of tags) {
    const [x, y] = at;
    const box = { x0: x, y0: y - PX, x1: x + widthOf(surface, { text, font }), y1: y };
    if (written.some((other) => meet(box, other))) continue;
    written.push(box);
    surface.font = font;
    surface.textBaseline = "bottom";
    surface.fillStyle = ink;
    haloText(surface, halo, text, x, y);
  }
  surface.restore();
  return written.flatMap(({ x0, y0, x1, y1 }) =>
    [y0, y1].map((y): [Pixel, Pixel] => [
      [x0, y],
      [x1, y],
    ]),
  );
}

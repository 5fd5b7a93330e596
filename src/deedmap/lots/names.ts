import type { MapContext, Sight } from "../context";
import type { MapColors } from "../state";
import type { Pixel } from "../types";
import { insidePoly } from "../view/polygon";
import { drawLabel, type FitTag, labelSize, middleOf, type Wording, wordings } from "./labels";
import { boxOf, placeIn, Room } from "./room";

/** A lot to be named, where it lies on the canvas. */
export interface Named {
  label: string;
  owner: string;
  since: string;
  color: string;
  rings: readonly (readonly Pixel[])[];
  tag: FitTag | null;
}

/** What is drawn of a layer, on the canvas. */
export interface Ink {
  lines: readonly (readonly [Pixel, Pixel])[];
  discs: readonly Pixel[];
  radius: number;
  /** A point that moves with the layer. */
  origin: Pixel;
}

/** How far a label can reach from its lot's middle. */
const LABEL_PX = 250;

/** A lot's name in its place on the canvas. */
export interface Written {
  at: Pixel;
  size: Size;
  wording: Wording;
  color: string;
}

/** Names every lot that has room for its name, as fully as it has room for, and covers no line and no monument. */
export function writeNames(map: MapContext, lots: readonly Named[], ink: Ink): void {
  for (const name of placeNames(map, lots, ink)) if (name) writeName(map, name);
}

export function writeName({ surface, st }: MapContext, { at, wording, color }: Written): void {
  drawLabel(surface, at, wording, color, st.colors!);
}

/** Each lot's name, or null where it has no room. */
export function placeNames(map: MapContext, lots: readonly Named[], ink: Ink): (Written | null)[] {
  const { surface } = map;
  const colors = map.st.colors!;
  const outlines = lots.map(({ rings }) => ({ rings, box: boxOf(rings), middle: middleOf(rings) }));
  const area = areaOf(map.sight(), outlines);
  if (!(area.x0 < area.x1 && area.y0 < area.y1)) return []; // out of sight
  const room = new Room(area, ink.origin);
  for (const [a, b] of ink.lines) room.line(a, b);
  for (const at of ink.discs) room.disc(at, ink.radius);

  return lots.map((lot, i) => {
    const { box, rings, middle } = outlines[i]!;
    if (!middle || !lot.label || !room.holds(middle)) return null;
    /** A lot can lie in the midst of another. */
    const isOthers = (x: number, y: number) =>
      outlines.some((other) => isWithin(other.box, box) && other.rings.some((ring) => insidePoly(x, y, ring)));
    const refused: Size[] = [];
    for (const sized of sizedWordings(lot, colors)) {
      const { wording } = sized;
      sized.size ??= labelSize(surface, wording, colors);
      const { w, h } = sized.size;
      if (refused.some((least) => w >= least.w && h >= least.h)) continue; // no place is searched in vain twice
      const at = placeIn(room, { rings, box, middle }, { w, h }, isOthers);
      if (!at) {
        refused.push({ w, h });
        continue;
      }
      return { at, size: { w, h }, wording, color: lot.color };
    }
    return null;
  });
}

/** The canvas where lots are, and what is written at its edges. */
function areaOf({ x0, y0, x1, y1 }: Sight, outlines: readonly { box: Sight }[]): Sight {
  const around = boxOf(
    outlines.map(({ box }) => [
      [box.x0, box.y0],
      [box.x1, box.y1],
    ]),
  );
  return {
    x0: Math.max(x0 - LABEL_PX, around.x0),
    y0: Math.max(y0 - LABEL_PX, around.y0),
    x1: Math.min(x1 + LABEL_PX, around.x1),
    y1: Math.min(y1 + LABEL_PX, around.y1),
  };
}

const isWithin = (inner: Sight, outer: Sight) =>
  inner.x0 > outer.x0 && inner.x1 < outer.x1 && inner.y0 > outer.y0 && inner.y1 < outer.y1;

type Size = ReturnType<typeof labelSize>;

interface Sized {
  wording: Wording;
  /** Measured when it is first tried: most lots have room for one of their first wordings. */
  size?: Size;
}

const sized = new Map<string, Sized[]>();

/** Lots are named in every frame, and are called the same in most. */
function sizedWordings(lot: Named, colors: MapColors): readonly Sized[] {
  const { label, owner, since, tag } = lot;
  const key = [label, owner, since, tag?.sign, ...(tag?.words ?? []), colors.face, colors.namesFace].join("\n");
  let all = sized.get(key);
  if (!all) {
    if (sized.size > 10_000) sized.clear();
    all = [...wordings(label, owner, since, tag)].map((wording) => ({ wording }));
    sized.set(key, all);
  }
  return all;
}

import type { MapContext, Sight } from "../context";
import type { Pixel } from "../types";
import type { Look } from "../view/pictures";
import type { DrawnLots } from "./drawn";
import { NOTHING_LIT } from "./lit";
import { type Named, placeNames, type Written, writeName } from "./names";
import type { LotsPainter } from "./painting";
import { boxOf } from "./room";
import type { StoodLot } from "./standing";

/** A layer's lots as they are drawn on one date, with their names in their places. */
export class LotsLook implements Look {
  private readonly names: readonly (Written | null)[];
  /** Where the layer's own origin lies on the canvas. */
  private readonly origin: Pixel;

  constructor(
    private readonly map: MapContext,
    private readonly painter: LotsPainter,
    private readonly drawn: DrawnLots,
    named: readonly Named[],
  ) {
    const ink = painter.ink();
    this.origin = ink.origin;
    this.names = placeNames(map, named, ink);
  }

  paint(lit = NOTHING_LIT): void {
    this.painter.paint(lit);
    for (const name of this.names) if (name && this.map.isWanted(boxOfName(name))) writeName(this.map, name);
  }

  changes(before: Look): Sight[] | null {
    if (!(before instanceof LotsLook) || before.drawn.model !== this.drawn.model) return null;
    if (before.painter.radius !== this.painter.radius) return null;
    const areas: Sight[] = [];
    const addLand = (lot: StoodLot) => areas.push(widened(boxOf(lot.shapes.map(this.painter.ringOf))));
    const addName = (name: Written | null) => name && areas.push(boxOfName(name));

    const left = new Map(before.drawn.lots.map((lot, i) => [lot.id, { lot, name: this.moved(before, i) }]));
    for (const [i, lot] of this.drawn.lots.entries()) {
      const name = this.names[i] ?? null;
      const known = left.get(lot.id);
      if (known && isSameLand(known.lot, lot)) {
        left.delete(lot.id);
        if (isSameName(known.name, name)) continue;
        addName(known.name);
      } else addLand(lot);
      addName(name);
    }
    for (const { lot, name } of left.values()) {
      addLand(lot);
      addName(name);
    }
    return areas;
  }

  /** A name of another look, where it lies now: the map may have been moved since. */
  private moved({ names, origin }: LotsLook, i: number): Written | null {
    const name = names[i];
    if (!name) return null;
    const [x, y] = name.at;
    return { ...name, at: [x + this.origin[0] - origin[0], y + this.origin[1] - origin[1]] };
  }
}

const isSameLand = (a: StoodLot, b: StoodLot) =>
  a.color === b.color && a.shapes.length === b.shapes.length && a.shapes.every((shape, i) => shape === b.shapes[i]);

function isSameName(a: Written | null, b: Written | null): boolean {
  if (!a || !b) return a === b;
  const isThere = Math.abs(a.at[0] - b.at[0]) < 0.01 && Math.abs(a.at[1] - b.at[1]) < 0.01;
  return isThere && a.wording === b.wording && a.color === b.color;
}

const boxOfName = ({ at: [x, y], size: { w, h } }: Written): Sight =>
  widened({ x0: x - w / 2, y0: y - h / 2, x1: x + w / 2, y1: y + h / 2 });

/** How far boundaries, marks and a name's halo reach beyond a lot or a name. */
const REACH = 8;

const widened = ({ x0, y0, x1, y1 }: Sight): Sight => ({
  x0: x0 - REACH,
  y0: y0 - REACH,
  x1: x1 + REACH,
  y1: y1 + REACH,
});

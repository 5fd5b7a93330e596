import type { MapContext } from "../context";
import type { Look } from "../view/pictures";
import { boxOf } from "../view/sight";
import { type Thing, type Things, widened } from "../view/things";
import type { DrawnLots } from "./drawn";
import { NOTHING_LIT } from "./lit";
import { type Ink, type Named, placeNames, signOf, type Written, writeName } from "./names";
import type { LotsPainter } from "./painting";

/** A layer's lots as they stand on one date, with their names in their places. */
export class LotsLook implements Look {
  private readonly ink: Ink;
  private readonly names: readonly (Written | null)[];

  constructor(
    private readonly map: MapContext,
    private readonly painter: LotsPainter,
    private readonly drawn: DrawnLots,
    named: readonly Named[],
  ) {
    this.ink = painter.ink();
    this.names = placeNames(map, named, this.ink);
  }

  paint(lit = NOTHING_LIT): void {
    this.painter.paint(lit);
    for (const name of this.names) if (name) writeName(this.map, name);
  }

  /** Each lot with its boundaries and their ends, and each name. */
  things(): Things {
    const { drawn, ink, names, painter } = this;
    const things = new Map<string, Thing>();
    drawn.lots.forEach(({ id, color, shapes }, i) => {
      const box = widened(boxOf(shapes.map(painter.ringOf)), REACH);
      things.set(id, { box, sign: [drawn.model, ink.radius, color, ...shapes] });
      const name = names[i];
      if (name) things.set(`name ${id}`, { box: name.box, sign: signOf(name, ink) });
    });
    return things;
  }
}

/** How far boundaries and marks reach beyond a lot. */
const REACH = 8;

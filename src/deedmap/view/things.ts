import type { Pixel } from "../types";
import { boxOf, type Sight } from "./sight";

/** One of the things that a kept picture shows. */
export interface Thing {
  /** All that its look depends on, beside the view and the theme. */
  sign: readonly unknown[];
  /** What it covers of the canvas. */
  box: Sight;
}

/** By names of their own, or by the records that they show. */
export type Things = ReadonlyMap<unknown, Thing>;

/** What must be painted again where things came, went or look different. The picture was pushed since. */
export function changedAreas(before: Things, now: Things, by: Pixel): Sight[] {
  const areas: Sight[] = [];
  const leave = ({ box }: Thing) => areas.push(pushed(box, by));
  for (const [name, thing] of now) {
    const known = before.get(name);
    if (known && same(known.sign, thing.sign)) continue;
    if (known) leave(known);
    areas.push(thing.box);
  }
  for (const [name, thing] of before) if (!now.has(name)) leave(thing);
  return areas.length > MOST_AREAS ? [around(areas)] : areas;
}

/** Whatever is painted is looked up in each of them. */
const MOST_AREAS = 200;

export const around = (areas: readonly Sight[]): Sight =>
  boxOf([areas.map(({ x0, y0 }): Pixel => [x0, y0]), areas.map(({ x1, y1 }): Pixel => [x1, y1])]);

export const pushed = ({ x0, y0, x1, y1 }: Sight, [x, y]: Pixel): Sight => ({
  x0: x0 + x,
  y0: y0 + y,
  x1: x1 + x,
  y1: y1 + y,
});

export const same = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((it, i) => it === b[i]);

export const widened = ({ x0, y0, x1, y1 }: Sight, px: number): Sight => ({
  x0: x0 - px,
  y0: y0 - px,
  x1: x1 + px,
  y1: y1 + px,
});

import type { Pixel } from "../types";
import { insidePoly } from "../view/polygon";
import { meet, type Sight } from "../view/sight";

const CELL = 3;

/**
 * Where on the canvas there is no ink: a name written there covers neither a line nor a monument. The area is looked at
 * in small squares, which move with the map, so that names keep their places while it does.
 */
export class Room {
  private readonly x0: number;
  private readonly y0: number;
  private readonly columns: number;
  private readonly rows: number;
  /** A square's ink; once it is asked for, that of all the squares above it and to its left, too. */
  private readonly sums: Uint32Array;
  private counted = false;

  constructor(
    private readonly area: Sight,
    [x, y]: Pixel,
    private readonly taken: Sight[] = [],
  ) {
    this.x0 = area.x0 - CELL + ((((x - area.x0) % CELL) + CELL) % CELL);
    this.y0 = area.y0 - CELL + ((((y - area.y0) % CELL) + CELL) % CELL);
    this.columns = Math.ceil((area.x1 - this.x0) / CELL) + 1;
    this.rows = Math.ceil((area.y1 - this.y0) / CELL) + 1;
    this.sums = new Uint32Array(this.columns * this.rows);
  }

  line(a: Pixel, b: Pixel): void {
    const [first, last] = partIn(this.area, a, b);
    const [dx, dy] = [b[0] - a[0], b[1] - a[1]];
    const steps = Math.ceil((Math.hypot(dx, dy) * (last - first)) / (CELL / 2));
    for (let i = 0; i <= steps; i++) {
      const t = first + ((last - first) * i) / (steps || 1);
      this.dot(a[0] + dx * t, a[1] + dy * t);
    }
  }

  disc([x, y]: Pixel, radius: number): void {
    for (let dy = -radius; dy <= radius; dy += CELL)
      for (let dx = -radius; dx <= radius; dx += CELL) this.dot(x + dx, y + dy);
  }

  private dot(x: number, y: number): void {
    const column = Math.floor((x - this.x0) / CELL);
    const row = Math.floor((y - this.y0) / CELL);
    if (column >= 0 && row >= 0 && column < this.columns && row < this.rows) this.sums[row * this.columns + column] = 1;
  }

  holds([x, y]: Pixel): boolean {
    const { x0, y0, x1, y1 } = this.area;
    return x >= x0 && x <= x1 && y >= y0 && y <= y1;
  }

  /** Keeps a place from others. */
  take(box: Sight): void {
    this.taken.push(box);
  }

  isFree(box: Sight): boolean {
    return !this.inkIn(box) && !this.taken.some((other) => meet(box, other));
  }

  private inkIn({ x0, y0, x1, y1 }: Sight): number {
    if (!this.counted) this.count();
    const left = clamp(Math.floor((x0 - this.x0) / CELL) - 1, this.columns);
    const right = clamp(Math.floor((x1 - this.x0) / CELL), this.columns);
    const top = clamp(Math.floor((y0 - this.y0) / CELL) - 1, this.rows) * this.columns;
    const bottom = clamp(Math.floor((y1 - this.y0) / CELL), this.rows) * this.columns;
    const { sums } = this;
    return sums[bottom + right]! - sums[bottom + left]! - sums[top + right]! + sums[top + left]!;
  }

  private count(): void {
    this.counted = true;
    const { sums, columns, rows } = this;
    for (let row = 0; row < rows; row++) {
      let inRow = 0;
      for (let i = row * columns; i < (row + 1) * columns; i++) {
        inRow += sums[i]!;
        sums[i] = inRow + (row ? sums[i - columns]! : 0);
      }
    }
  }
}

const clamp = (place: number, count: number) => Math.max(0, Math.min(count - 1, place));

/** The part of a line that runs through an area: close up, the rest may be miles. */
export function partIn({ x0, y0, x1, y1 }: Sight, [ax, ay]: Pixel, [bx, by]: Pixel): [first: number, last: number] {
  let [first, last] = [0, 1];
  for (const [from, to, low, high] of [
    [ax, bx, x0, x1],
    [ay, by, y0, y1],
  ] as const) {
    if (from === to) {
      if (from < low || from > high) return [0, 0];
      continue;
    }
    const [one, other] = [(low - from) / (to - from), (high - from) / (to - from)];
    first = Math.max(first, Math.min(one, other));
    last = Math.min(last, Math.max(one, other));
  }
  return last > first ? [first, last] : [0, 0];
}

const REACH = 12;
const LEAST_STEP = 4;

/** Places around a middle, the nearest first. */
const AROUND = Array.from(
  { length: (2 * REACH + 1) ** 2 },
  (_, i) => [(i % (2 * REACH + 1)) - REACH, Math.floor(i / (2 * REACH + 1)) - REACH] as const,
).sort((a, b) => Math.hypot(...a) - Math.hypot(...b));

/** A lot on the canvas. */
export interface Outline {
  rings: readonly (readonly Pixel[])[];
  box: Sight;
  middle: Pixel;
}

/** The place for a box of this size that is nearest to a lot's middle; null where the lot has no room for it. */
export function placeIn(
  room: Room,
  { rings, box, middle }: Outline,
  { w, h }: { w: number; h: number },
  isOthers: (x: number, y: number) => boolean = () => false,
): Pixel | null {
  if (w > box.x1 - box.x0 || h > box.y1 - box.y0) return null;
  const step = Math.max(LEAST_STEP, Math.max(box.x1 - box.x0, box.y1 - box.y0) / (2 * REACH));
  for (const around of AROUND) {
    // Most places are passed over, so nothing is made for them.
    const x = middle[0] + around[0] * step;
    const y = middle[1] + around[1] * step;
    if (x - w / 2 < box.x0 || x + w / 2 > box.x1 || y - h / 2 < box.y0 || y + h / 2 > box.y1) continue;
    const wanted = { x0: x - w / 2, y0: y - h / 2, x1: x + w / 2, y1: y + h / 2 };
    // No line crosses it, so where its middle lies, it lies whole.
    if (!room.isFree(wanted) || !rings.some((ring) => insidePoly(x, y, ring)) || isOthers(x, y)) continue;
    room.take(wanted);
    return [x, y];
  }
  return null;
}

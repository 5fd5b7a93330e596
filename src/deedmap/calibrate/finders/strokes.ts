import type { DarkMask } from "./mask";
import type { Steps } from "./steps";

/** A long level line: the longest runs of ink of rows that follow each other, with nearly the same ends. */
export interface Stroke {
  x0: number;
  x1: number;
  y0: number;
  y1: number;
}

const ENDS_WITHIN = 3;
const ROWS_AT_ONCE = 256;

/** From the top down. */
export function* strokesOf({ m, w, h }: DarkMask, minLen: number): Steps<Stroke[]> {
  const strokes: Stroke[] = [];
  for (let y = 0; y < h; y++) {
    if (y % ROWS_AT_ONCE === 0) yield;
    const run = longestRun(m, y * w, w);
    if (run.length < minLen) continue;
    const x0 = run.start;
    const x1 = run.start + run.length - 1;
    const above = strokes.at(-1);
    if (above?.y1 === y - 1 && Math.abs(x0 - above.x0) <= ENDS_WITHIN && Math.abs(x1 - above.x1) <= ENDS_WITHIN) {
      above.y1 = y;
      above.x0 = Math.min(above.x0, x0);
      above.x1 = Math.max(above.x1, x1);
    } else strokes.push({ x0, x1, y0: y, y1: y });
  }
  return strokes;
}

function longestRun(m: Uint8Array, row: number, w: number): { start: number; length: number } {
  let start = 0;
  let length = 0;
  for (let x = 0; x < w; x++) {
    if (!m[row + x]) continue;
    const from = x;
    while (x < w && m[row + x]) x++;
    if (x - from > length) [start, length] = [from, x - from];
  }
  return { start, length };
}

import type { DarkMask } from "./mask";
import type { Candidate } from "./scale-bar";
import type { Steps } from "./steps";
import type { Stroke } from "./strokes";

const THICKEST = 7;
const MOST_TICKS = 60;
const STROKES_AT_ONCE = 64;

/** Single thin strokes with short ticks, one at each end. */
export function* tickBars(mask: DarkMask, strokes: readonly Stroke[], ragged: number): Steps<Candidate[]> {
  const found: Candidate[] = [];
  for (const [i, stroke] of strokes.entries()) {
    if (i % STROKES_AT_ONCE === 0) yield;
    const { x0, x1, y0, y1 } = stroke;
    const ticks = y1 - y0 < THICKEST ? ticksOn(mask, { x0, x1, y0: y0 - ragged, y1: y1 + ragged }) : null;
    const score = (x1 - x0) * (1 + Math.min(ticks?.length ?? 0, 12) / 4) * 0.9;
    if (ticks) found.push({ x0, x1, y0, y1, edges: () => ticks, style: "ticks", score });
  }
  return found;
}

/** The ticks' middle columns, or null as soon as it can't be a scale: most lines of a map are left at their first end. */
function ticksOn({ m, w, h }: DarkMask, { x0, x1, y0, y1 }: Stroke): number[] | null {
  const reach = Math.max(4, Math.round(0.012 * (x1 - x0)));
  const mostInked = 0.3 * (x1 - x0 + 1);
  const ticks: { from: number; to: number }[] = [];
  let inked = 0;

  const inkFrom = (x: number, y: number, step: 1 | -1): number => {
    let count = 0;
    while (count < reach && y >= 0 && y < h && m[y * w + x]) {
      count++;
      y += step;
    }
    return count;
  };

  for (let x = x0; x <= x1; x++) {
    if (!ticks.length && x > x0 + 4) return null;
    const longest = Math.max(inkFrom(x, y0 - 1, -1), inkFrom(x, y1 + 1, 1));
    if (longest && ++inked >= mostInked) return null;
    if (longest < reach) continue;
    const tick = ticks.at(-1);
    if (tick && x - tick.to <= 2) tick.to = x;
    else if (ticks.push({ from: x, to: x }) > MOST_TICKS) return null;
    const { from, to } = ticks.at(-1)!;
    if (to - from >= reach) return null; // as wide as it is long: a letter, or a wall
  }
  const middles = ticks.map(({ from, to }) => Math.round((from + to) / 2));
  const endsThere = Math.abs(middles[0]! - x0) <= 4 && Math.abs(middles.at(-1)! - x1) <= 4;
  return middles.length >= 3 && endsThere ? middles : null;
}

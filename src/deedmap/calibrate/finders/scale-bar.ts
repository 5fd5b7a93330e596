import { blockBars } from "./blocks";
import type { DarkMask } from "./mask";
import type { Steps } from "./steps";
import { strokesOf } from "./strokes";
import { tickBars } from "./ticks";

/** What looks like a graphic scale. In pixels; x1 and y1 are its last column and row. */
export interface ScaleBar {
  x0: number;
  x1: number;
  y0: number;
  y1: number;
  /** Where it is divided, from left to right: the ends and edges of blocks, or the middles of ticks. */
  edges: number[];
  style: "blocks" | "ticks";
  score: number;
}

/** Its edges are worked out once it is known to be kept: a hatched sheet has hundreds of thousands of near misses. */
export interface Candidate extends Omit<ScaleBar, "edges"> {
  edges(): number[];
}

/** The bars that lie level in the picture, the likeliest first. A thin line's edges may be `ragged` by so many pixels. */
export function* scaleBarSteps(mask: DarkMask, minLen?: number, ragged = 0): Steps<ScaleBar[]> {
  const strokes = yield* strokesOf(mask, minLen || Math.max(40, 0.04 * mask.w));
  const found = [...(yield* blockBars(mask, strokes)), ...(yield* tickBars(mask, strokes, ragged))];
  const kept: Candidate[] = [];
  for (const bar of found.sort((a, b) => b.score - a.score))
    if (!kept.some((other) => overlap(bar, other))) kept.push(bar);
  return kept.map((bar) => ({ ...bar, edges: bar.edges() }));
}

/** One bar is found in many ways, as by each pair of its strokes. */
const overlap = (a: Candidate, b: Candidate): boolean =>
  a.x0 < b.x1 && b.x0 < a.x1 && a.y0 <= b.y1 + 4 && b.y0 <= a.y1 + 4;

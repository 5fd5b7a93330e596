import type { DarkMask } from "./mask";
import type { Candidate, ScaleBar } from "./scale-bar";
import type { Steps } from "./steps";
import type { Stroke } from "./strokes";

/** What a frame line holds, map or text, is neither solid nor empty. */
const [FULL, EMPTY] = [0.85, 0.15];
const SOLID_SHARE = 0.85;
const PAIRS_AT_ONCE = 512;

/**
 * Boxes of solid and empty blocks between two strokes. A hatched sheet has hundreds of thousands of pairs of strokes, so
 * what is cheap is asked first, and what many pairs ask (a row's changes, the ink above a pixel) is counted once.
 */
export function* blockBars(mask: DarkMask, strokes: readonly Stroke[]): Steps<Candidate[]> {
  const found: Candidate[] = [];
  const changes = changesOf(mask);
  const ink = inkAbove(mask);
  let pairs = 0;
  for (const [i, top] of strokes.entries()) {
    const len = top.x1 - top.x0;
    const widest = Math.max(6, 0.08 * len);
    changes.forgetAbove(top.y1);
    for (let j = i + 1; j < strokes.length; j++) {
      const bottom = strokes[j]!;
      const gap = bottom.y0 - top.y1 - 1;
      if (gap > widest) break; // strokes come from the top down
      if (++pairs % PAIRS_AT_ONCE === 0) yield;
      if (gap < 2 || Math.abs(bottom.x0 - top.x0) > 4 || Math.abs(bottom.x1 - top.x1) > 4) continue;
      const middle = Math.round((top.y1 + bottom.y0) / 2);
      const inside = changes.between(middle, top.x0 + 2, top.x1 - 2);
      if (inside.length < 2) continue;
      yield* ink.countTo(bottom.y0);
      if (!isSolid(ink, inside, top, bottom.y0)) continue;
      found.push({
        x0: top.x0,
        x1: top.x1,
        y0: top.y0,
        y1: bottom.y1,
        edges: () => [top.x0, ...changesIn(mask, middle).filter((x) => x > top.x0 + 2 && x < top.x1 - 2), top.x1 + 1],
        style: "blocks",
        score: len * (1 + Math.min(inside.length, 12) / 4),
      });
    }
  }
  return found;
}

/** Whether nearly all blocks between the strokes are solid or empty. */
function isSolid(ink: Ink, inside: Int32Array, { x0, x1, y1 }: Stroke, until: number): boolean {
  const rows = until - y1 - 1;
  let blocks = 0;
  let solid = 0;
  for (let i = 0, left = x0; i <= inside.length; i++) {
    const right = inside[i] ?? x1 + 1;
    const width = right - left;
    if (width >= 3) {
      const share = inkIn(ink, left, width, y1 + 1, until) / (3 * rows);
      blocks++;
      if (share > FULL || share < EMPTY) solid++;
    }
    left = right;
  }
  return blocks >= 3 && solid / blocks >= SOLID_SHARE;
}

const inkIn = (ink: Ink, left: number, width: number, from: number, until: number): number =>
  ink.between(Math.round(left + 0.3 * width), from, until) +
  ink.between(Math.round(left + 0.5 * width), from, until) +
  ink.between(Math.round(left + 0.7 * width), from, until);

/** A block bar's edges by what most of each column holds: a scanner's specks may lie on any single row. */
export function columnEdges({ m, w }: DarkMask, bar: Pick<ScaleBar, "x0" | "x1" | "y0" | "y1">): number[] {
  const [x0, x1, y0, y1] = [bar.x0, bar.x1, bar.y0, bar.y1].map(Math.round) as [number, number, number, number];
  const isInk = (x: number) => {
    let ink = 0;
    for (let y = y0; y <= y1; y++) ink += m[y * w + x]!;
    return ink > (y1 - y0 + 1) / 2;
  };
  const edges = [x0];
  for (let x = x0 + 3, before = isInk(x0 + 2); x < x1 - 2; x++) {
    const now = isInk(x);
    if (now !== before) edges.push(x);
    before = now;
  }
  return [...edges, x1 + 1];
}

function changesIn({ m, w }: DarkMask, y: number): number[] {
  const changes: number[] = [];
  for (let x = 1, at = y * w + 1; x < w; x++, at++) if (m[at] !== m[at - 1]) changes.push(x);
  return changes;
}

/** The columns of a row where ink begins or ends. Rows already passed are let go. */
function changesOf(mask: DarkMask) {
  const rows: (Int32Array | undefined)[] = [];
  let passed = 0;
  return {
    between(y: number, after: number, before: number): Int32Array {
      rows[y] ??= Int32Array.from(changesIn(mask, y));
      const row = rows[y];
      return row.subarray(firstAbove(row, after), firstAbove(row, before - 1));
    },
    forgetAbove(y: number): void {
      while (passed < y) rows[passed++] = undefined;
    },
  };
}

function firstAbove(sorted: Int32Array, value: number): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sorted[middle]! > value) high = middle;
    else low = middle + 1;
  }
  return low;
}

type Ink = ReturnType<typeof inkAbove>;

/** The ink of a column between two rows, from running counts. They wrap at 65536, far beyond any bar's height. */
function inkAbove({ m, w, h }: DarkMask) {
  let counts: Uint16Array | null = null;
  let counted = 0;
  return {
    /** Makes rows ready to be asked for. */
    *countTo(row: number): Steps<void> {
      counts ??= new Uint16Array(w * (h + 1));
      for (; counted < row; counted++) {
        for (let at = counted * w, end = at + w; at < end; at++) counts[at + w] = counts[at]! + m[at]!;
        if (counted % 64 === 63) yield;
      }
    },
    /** From one row until just before the other. */
    between: (x: number, from: number, until: number): number =>
      (counts![until * w + x]! - counts![from * w + x]!) & 0xffff,
  };
}

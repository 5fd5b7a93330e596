import type { DarkMask } from "./mask";
import { type ScaleBar, scaleBarSteps } from "./scale-bar";
import type { Steps } from "./steps";

/** How far ink may stand off a thin line that a scanner frayed, or that was levelled by whole pixels. */
const RAGGED = 1;

/**
 * The likeliest bar. Drawn large, a bar's own outline has corners and edges that keep it from being one: where none
 * shows, it is looked for once more at half the size. On a whole sheet, what looks like ticks there is the sheet's frame.
 */
export function* barSteps(mask: DarkMask, minLen: number, isWhole = false): Steps<ScaleBar | null> {
  const [best] = yield* scaleBarSteps(mask, minLen);
  if (best) return best;
  const small = yield* scaleBarSteps(yield* halved(mask), minLen / 2, RAGGED);
  const bar = small.find(({ style }) => style === "blocks" || !isWhole);
  return bar ? doubled(bar) : null;
}

/** In degrees. A thin line is level to a tenth or not at all, and more than four are put right by whoever scans. */
const [STEP, MOST] = [0.1, 4];

/** The best bar of a sheet that lies askew. At half the size, which is quick, the thinnest lines may fall apart. */
export function* askewBarSteps(mask: DarkMask, minLen: number): Steps<ScaleBar | null> {
  const small = yield* slantingBar(yield* halved(mask), minLen / 2, RAGGED);
  return small ? doubled(small) : yield* slantingBar(mask, minLen, 2 * RAGGED);
}

/** Each slant is taken out in turn, and a bar shows once it is level. */
function* slantingBar(mask: DarkMask, minLen: number, ragged: number): Steps<ScaleBar | null> {
  let best: ScaleBar | null = null;
  for (let slant = -MOST; slant <= MOST; slant += STEP) {
    const level = levelled(mask, slant);
    yield;
    const [bar] = yield* scaleBarSteps(level, minLen, ragged);
    if (bar && bar.score > (best?.score ?? 0)) best = alongSlant(bar, slant);
  }
  return best;
}

function* halved({ m, w, h }: DarkMask): Steps<DarkMask> {
  const half = { m: new Uint8Array((w >> 1) * (h >> 1)), w: w >> 1, h: h >> 1 };
  for (let y = 0, to = 0; y < half.h; y++) {
    for (let x = 0, at = 2 * y * w; x < half.w; x++, at += 2)
      half.m[to++] = m[at]! + m[at + 1]! + m[at + w]! + m[at + w + 1]! >= 2 ? 1 : 0;
    if (y % 128 === 127) yield;
  }
  return half;
}

const doubled = (bar: ScaleBar): ScaleBar => ({
  ...bar,
  x0: 2 * bar.x0,
  x1: 2 * bar.x1 + 1,
  y0: 2 * bar.y0,
  y1: 2 * bar.y1 + 1,
  edges: bar.edges.map((x) => 2 * x),
});

const fallOf = (slant: number) => Math.tan((slant * Math.PI) / 180);

/** Columns are moved up or down, so what lies along the slant lies level. */
function levelled({ m, w, h }: DarkMask, slant: number): DarkMask {
  const level = new Uint8Array(m.length);
  const fall = fallOf(slant);
  for (let x = 0; x < w; ) {
    const down = Math.round(x * fall);
    const from = x;
    while (x < w && Math.round(x * fall) === down) x++;
    for (let y = Math.max(0, -down); y < Math.min(h, h - down); y++)
      level.set(m.subarray((y + down) * w + from, (y + down) * w + x), y * w + from);
  }
  return { m: level, w, h };
}

/** The bar as long as it is along the slant, about its own middle. */
function alongSlant(bar: ScaleBar, slant: number): ScaleBar {
  const middle = (bar.x0 + bar.x1 + 1) / 2;
  const along = (x: number) => middle + (x - middle) / Math.cos((slant * Math.PI) / 180);
  const down = middle * fallOf(slant);
  return {
    ...bar,
    x0: along(bar.x0),
    x1: along(bar.x1 + 1) - 1,
    y0: bar.y0 + down,
    y1: bar.y1 + down,
    edges: bar.edges.map(along),
  };
}

/** Tax map sheets of every kind, read as a host page's reading would: how many come out right, and none wrong. */
import { Calibrate } from "../src/deedmap";
import { findScaleBars } from "../src/deedmap/calibrate/finders";
import { between } from "../src/deedmap/calibrate/numbers";
import {
  type ArrowKind,
  type BarKind,
  type Mistakes,
  madeReading,
  madeSheet,
  type SheetKind,
} from "../src/deedmap/calibrate/sheets.fixture";
import { doubtOf, trustedScale } from "../src/deedmap/calibrate/trust";
import type { ImageReading, SheetSource } from "../src/deedmap/calibrate/types";
import { median, tellWithin } from "./shared/figures";
import { quiet } from "./shared/frames";

const { run } = Calibrate!;
const BARS: BarKind[] = ["blocks", "two rows", "ticks", "divided first block", "outlines only"];
const ARROWS: ArrowKind[] = ["plain", "needle", "compass", "half head", "long tail", "winged"];
const PLAIN: SheetKind = { dpi: 300, bar: "blocks", arrow: "plain" };

/** Every kind of bar and arrow on sheets that have this in common. */
const each = (common: Partial<SheetKind>): SheetKind[] => [
  ...BARS.map((bar) => ({ ...PLAIN, bar, ...common })),
  ...ARROWS.slice(1).map((arrow, i) => ({ ...PLAIN, arrow, north: 40 * i - 75, ...common })),
];
const TABLE: [name: string, kinds: SheetKind[], mistakes?: Mistakes][] = [
  ["150 dots an inch", each({ dpi: 150 })],
  ["300 dots an inch", each({})],
  ["600 dots an inch", each({ dpi: 600 })],
  ["hatched lots", each({ hatched: true })],
  ["words all over", each({ wordy: true })],
  ["a scanner's noise", each({ noise: 1 })],
  ["half a degree askew", each({ skew: 0.5 })],
  ["three degrees askew", each({ skew: -3 })],
  ["numbers at the ends alone", each({ sparse: true })],
  ["the arrow seen head for tail", each({}), { reversed: true }],
  ["the last number misread", each({}), { lastLabel: 400 }],
];

/** Right, left to the hand, or wrong. */
type Outcome = "right" | "asked" | "wrong";
const judge = (value: number | null, isRight: (value: number) => boolean): Outcome =>
  value === null ? "asked" : isRight(value) ? "right" : "wrong";

let wrong = 0;
const holds: number[] = [];
for (const [name, kinds, mistakes] of TABLE) {
  const scales: Outcome[] = [];
  const norths: Outcome[] = [];
  for (const [seed, kind] of kinds.entries()) {
    const sheet = madeSheet(kind);
    const found = await watched(sheet.source, madeReading(sheet, mistakes, seed + 1));
    const { north } = found;
    scales.push(
      judge(trustedScale(found, false).feet ?? null, (scale) => Math.abs(scale / sheet.feetPerPx - 1) <= 0.005),
    );
    norths.push(
      judge(north && doubtOf(north) === null ? north.bearing : null, (at) => between(at, sheet.north) <= 0.5),
    );
  }
  const right = (outcomes: Outcome[]) => outcomes.filter((outcome) => outcome === "right").length;
  wrong += [...scales, ...norths].filter((outcome) => outcome === "wrong").length;
  console.log(
    `${name.padEnd(30)} scale ${right(scales)} of ${kinds.length}, north ${right(norths)} of ${kinds.length}`,
  );
}
console.log(`Wrong answers applied without asking: ${wrong || "none"}${wrong ? "  MISSED" : ""}`);
tellWithin("The page's thread is held for", median(holds), 33);

/** Reads a sheet, and notes for how long at most nothing else could be done meanwhile. */
async function watched(source: SheetSource, sample: ImageReading) {
  (globalThis as { gc?(): void }).gc?.(); // the sheet before it was as large
  await quiet(50);
  let last = performance.now();
  let longest = 0;
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    port2.postMessage(null);
  };
  port2.postMessage(null);
  try {
    return await run(source, { sample });
  } finally {
    port1.close();
    holds.push(longest);
  }
}

const hatched = { m: new Uint8Array(16e6), w: 4000, h: 4000 };
for (let y = 0; y < 4000; y += 5) hatched.m.fill(1, y * 4000 + 100, y * 4000 + 3900);
const began = performance.now();
findScaleBars(hatched);
tellWithin("4,000 × 4,000 pixels of hatching, searched", performance.now() - began, 1500);
document.title = "done";

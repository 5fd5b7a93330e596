/** Tax map sheets as scanners and drawing programs leave them, each with what is true of it. */
import { boxToRect } from "./run/regions";
import type { ImageReading, SheetSource } from "./types";

export interface SheetKind {
  dpi: number;
  bar: BarKind;
  arrow: ArrowKind;
  /** Numbers at the bar's ends alone: nothing says whether it was measured whole. */
  sparse?: boolean;
  /** The arrow's bearing from the sheet's top. */
  north?: number;
  /**
   * 100 where it is left out.
   */
  feetPerInch?: number;
  /** Nothing but the bar and the arrow. */
  bare?: boolean;
  hatched?: boolean;
  /** Words all over, also close to the bar. */
  wordy?: boolean;
  /** Grey paper, specks, and lines that a scanner broke. */
  noise?: number;
  /** Degrees that the paper lay askew. */
  skew?: number;
}

export type BarKind = "blocks" | "two rows" | "ticks" | "divided first block" | "outlines only";
export type ArrowKind = "plain" | "needle" | "compass" | "half head" | "long tail" | "winged";

export interface MadeSheet {
  source: SheetSource;
  /**
   * Along the bar itself, also where the sheet is askew.
   */
  feetPerPx: number;
  /**
   * The arrow's own bearing plus the skew, so as it is seen in the image.
   */
  north: number;
  /** The bar's ends, in pixels. */
  ends: [Spot, Spot];
  /**
   * Signed, unlike the numbers drawn: the part left of zero is negative.
   */
  labels: number[];
  /** What the bar and the arrow cover, in thousandths of the sheet, and the arrow's ends in pixels. */
  barBox: Box;
  /**
   * Room for any of the arrows and its letters; it doesn't turn with the arrow's bearing, only
   * with the skew.
   */
  arrowBox: Box;
  tip: Spot;
  tail: Spot;
}

type Spot = [x: number, y: number];
type Box = [left: number, top: number, right: number, bottom: number];
type Pen = OffscreenCanvasRenderingContext2D;

/** In inches. */
const [WIDTH, HEIGHT] = [12, 9];
/**
 * The bar's left end, at its upper edge or, for ticks, on their base line.
 */
const BAR: Spot = [1.2, 8.1];
/**
 * The point that the arrow turns about, halfway between its tip and tail.
 */
const ARROW: Spot = [10.6, 2.1];

/**
 * Draws in inches, with the pen scaled and turned once for everything, then works out the same
 * turn by hand to tell where things came to lie in pixels. A change to the pen's transform has to
 * be made in onSheet too, or the sheet's stated truth no longer fits its picture.
 */
export function madeSheet(kind: SheetKind): MadeSheet {
  const { dpi, skew = 0, feetPerInch = 100 } = kind;
  const canvas = new OffscreenCanvas(WIDTH * dpi, HEIGHT * dpi);
  const pen = canvas.getContext("2d", { willReadFrequently: true })!;
  pen.fillStyle = "#fff";
  // Painted before the pen is scaled and turned, so the paper fills the canvas to its corners at
  // any skew.
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.scale(dpi, dpi);
  // The shift to the middle and back makes the sheet turn about its centre and not its top left
  // corner.
  pen.translate(WIDTH / 2, HEIGHT / 2);
  pen.rotate((skew * Math.PI) / 180);
  pen.translate(-WIDTH / 2, -HEIGHT / 2);
  pen.fillStyle = pen.strokeStyle = "#141414";
  if (!kind.bare) drawLand(pen, kind);
  const { length, labels } = drawBar(pen, kind.bar, feetPerInch);
  const north = kind.north ?? 0;
  const { tip, tail } = drawArrow(pen, kind.arrow, north);
  // Last, so that the noise lies over the ink as well as the paper.
  if (kind.noise) scan(pen, canvas, kind.noise);

  // From inches on the paper to pixels in the image. Without skew at 200 dpi, the bar's left end
  // at (1.2, 8.1) gives (240, 1620).
  const onSheet = ([x, y]: Spot): Spot => {
    const turn = (skew * Math.PI) / 180;
    const [u, v] = [x - WIDTH / 2, y - HEIGHT / 2];
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    return [(WIDTH / 2 + u * cos - v * sin) * dpi, (HEIGHT / 2 + u * sin + v * cos) * dpi];
  };
  // All four corners are turned, since on a skewed sheet any of them may be the outermost.
  // Unskewed, the bar's box is about [92, 867, 367, 922].
  const boxOf = (x0: number, y0: number, x1: number, y1: number): Box => {
    const corners = [onSheet([x0, y0]), onSheet([x1, y0]), onSheet([x1, y1]), onSheet([x0, y1])];
    const [xs, ys] = [corners.map(([x]) => x / canvas.width), corners.map(([, y]) => y / canvas.height)];
    return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)].map((part) => 1000 * part) as Box;
  };
  const [x, y] = BAR;
  // The bitmap takes the canvas's pixels away but leaves its size, which boxOf still needs. A
  // sparse sheet has all its numbers drawn; only the labels told to the reading are cut to the
  // first and last.
  return {
    source: { w: canvas.width, h: canvas.height, img: canvas.transferToImageBitmap(), pdfPage: null },
    feetPerPx: feetPerInch / dpi,
    north: north + skew,
    ends: [onSheet(BAR), onSheet([x + length, y])],
    labels: kind.sparse ? [labels[0]!, labels.at(-1)!] : labels,
    barBox: boxOf(x - 0.1, y - 0.3, x + length + 0.2, y + 0.2),
    arrowBox: boxOf(ARROW[0] - 0.7, ARROW[1] - 0.8, ARROW[0] + 0.7, ARROW[1] + 0.8),
    tip: onSheet(tip),
    tail: onSheet(tail),
  };
}

function path(pen: Pen, width: number, ...spots: Spot[]): void {
  pen.lineWidth = width;
  pen.beginPath();
  // On an empty path the first lineTo only sets the starting point.
  for (const spot of spots) pen.lineTo(...spot);
  pen.stroke();
}

/**
 * The spot is the middle of the text's baseline, the size is in inches, and the turn is clockwise
 * in degrees.
 */
function words(pen: Pen, text: string, [x, y]: Spot, size: number, turn = 0): void {
  pen.save();
  pen.translate(x, y);
  pen.rotate((turn * Math.PI) / 180);
  pen.scale(0.01, 0.01); // fonts of a few hundredths of a pixel aren't drawn
  pen.font = `${size * 100}px "Liberation Sans", Arial, sans-serif`;
  pen.textAlign = "center";
  pen.fillText(text, 0, 0);
  pen.restore();
}

/** A frame, a road, a dozen lots with their numbers and lengths, and a title block. */
function drawLand(pen: Pen, { hatched, wordy }: SheetKind): void {
  pen.lineWidth = 0.03;
  pen.strokeRect(0.4, 0.4, WIDTH - 0.8, HEIGHT - 0.8);
  path(pen, 0.012, [0.4, 4.2], [5, 4.35], [11.6, 3.9]);
  path(pen, 0.012, [0.4, 4.6], [5, 4.75], [11.6, 4.3]);
  words(pen, "S H O R E   R O A D", [5, 4.6], 0.14, 1);
  for (let i = 0; i < 6; i++) {
    const x = 1 + 1.5 * i;
    path(pen, 0.01, [x, 1.1 + 0.1 * i], [x + 0.2, 4.25], [x + 1.6, 4.22]);
    // The last lot's upper line ends at (10, 1.7), just inside the arrow's box, which starts at
    // 9.9: the arrow's close-up holds a line that isn't its own.
    path(pen, 0.01, [x, 1.1 + 0.1 * i], [x + 1.5, 1.2 + 0.1 * i]);
    path(pen, 0.01, [x + 0.1, 4.7], [x - 0.1, 7.2], [x + 1.4, 7.15]);
    words(pen, String(11 + i), [x + 0.8, 2.8], 0.24);
    words(pen, `${(1.2 + i * 0.37).toFixed(1)} Ac.`, [x + 0.8, 3], 0.1);
    words(pen, `${148 + 13 * i}'`, [x + 0.75, 4.15], 0.1, -1);
    words(pen, String(31 + i), [x + 0.7, 6], 0.24);
  }
  pen.lineWidth = 0.016;
  pen.strokeRect(8.2, 7.3, 3.4, 1.3);
  path(pen, 0.01, [8.2, 8.1], [11.6, 8.1]);
  path(pen, 0.01, [10.4, 8.1], [10.4, 8.6]);
  words(pen, "TOWN OF WESCOMBE", [9.9, 7.75], 0.2);
  words(pen, "PROPERTY MAP", [9.9, 7.98], 0.13);
  words(pen, "TRACED FROM AIR PHOTOGRAPHS", [9.3, 8.4], 0.1);
  words(pen, "MAP 3", [11, 8.45], 0.22);
  if (hatched) {
    pen.save();
    pen.beginPath();
    pen.rect(2.6, 4.9, 4.2, 2.1);
    // Without the clip the level lines would run on to 9.04 inches, straight through the bar at
    // 8.1.
    pen.clip();
    for (let i = 0; i < 70; i++) path(pen, 0.008, [2.6, 4.9 + 0.06 * i], [6.8, 4.9 + 0.06 * i]);
    for (let i = 0; i < 60; i++) path(pen, 0.008, [1 + 0.12 * i, 4.8], [3 + 0.12 * i, 7.2]);
    pen.restore();
  }
  if (wordy) {
    for (let i = 0; i < 26; i++)
      words(pen, "ASSESSORS' LOT, SEE DEED BOOK 211 PAGE 38", [3 + (i % 2) * 4, 5 + 0.09 * i], 0.09);
    words(pen, "GRAPHIC SCALE IN FEET", [BAR[0] + 1.5, BAR[1] + 0.32], 0.11);
  }
}

function drawBar(pen: Pen, kind: BarKind, feetPerInch: number): { length: number; labels: number[] } {
  const [x, y] = BAR;
  const tall = 0.1;
  const part = 0.75;
  const count = 4;
  // Rounding clears the tiny errors of adding and subtracting x. Choose a feetPerInch whose three
  // quarters are whole: 50 would make 37.5 feet a block, and its label would be half a foot off.
  const feet = (inches: number) => Math.round(inches * feetPerInch);
  const marks = Array.from({ length: count + 1 }, (_, i) => x + i * part);
  const labels = marks.map((at) => feet(at - x));
  const write = (text: string, at: number) => words(pen, text, [at, y - 0.06], 0.12);

  if (kind === "ticks") {
    path(pen, 0.01, [x, y], [x + count * part, y]);
    for (const at of marks) path(pen, 0.01, [at, y - 0.08], [at, y]);
    // Higher than the other bars' numbers, to clear the ticks that stand 0.08 above the line.
    for (const [i, at] of marks.entries()) words(pen, String(labels[i]), [at, y - 0.12], 0.12);
    return { length: count * part, labels };
  }
  // Five marks bound four blocks, so the last mark starts none.
  for (const [i, at] of marks.slice(0, -1).entries()) {
    if (kind === "two rows") pen.fillRect(at, y + (i % 2 ? tall / 2 : 0), part, tall / 2);
    else if (kind === "outlines only") path(pen, 0.01, [at, y], [at, y + tall]);
    else if (kind === "divided first block" && i === 0)
      for (let k = 0; k < 4; k += 2) pen.fillRect(at + (k * part) / 4, y, part / 4, tall);
    else if (i % 2 === Number(kind === "divided first block")) pen.fillRect(at, y, part, tall);
  }
  pen.lineWidth = 0.01;
  // Where the last block is left white, this outline alone shows the bar's right end.
  pen.strokeRect(x, y, count * part, tall);
  if (kind === "two rows") path(pen, 0.008, [x, y + tall / 2], [x + count * part, y + tall / 2]);
  // A first block that is divided finely lies left of the zero.
  const shown = kind === "divided first block" ? labels.map((label) => label - feet(part)) : labels;
  // Printed without a sign, as 75, 0, 75, 150, 225 for a divided first block, while the labels
  // returned keep -75.
  for (const [i, at] of marks.entries()) write(String(Math.abs(shown[i]!)), at);
  return { length: count * part, labels: shown };
}

/**
 * Each kind is drawn pointing straight up about (0, 0), with its tip at -0.55; the pen's shift and
 * turn put it in place.
 */
function drawArrow(pen: Pen, kind: ArrowKind, north: number): { tip: Spot; tail: Spot } {
  pen.save();
  pen.translate(...ARROW);
  pen.rotate((north * Math.PI) / 180);
  const head = (wide: number, long: number, half = false) => {
    pen.beginPath();
    pen.moveTo(0, -0.55);
    pen.lineTo(wide, -0.55 + long);
    pen.lineTo(half ? 0 : -wide, -0.55 + long);
    pen.fill();
  };
  // Stops 0.05 short of the tip, so that its blunt end doesn't spoil the head's point.
  const shaft = (from = 0.55, to = -0.5) => path(pen, 0.018, [0, from], [0, to]);
  const draw: Record<ArrowKind, () => void> = {
    plain() {
      shaft();
      head(0.08, 0.22);
      words(pen, "N", [0, -0.6], 0.2);
    },
    // Has no shaft. Its long sides lean 0.12 over 1.05, about 6.5 degrees to either side of north,
    // so a line fitted to one side alone gives a wrong bearing.
    needle() {
      pen.lineWidth = 0.012;
      pen.beginPath();
      pen.moveTo(0, -0.55);
      pen.lineTo(0.12, 0.5);
      pen.lineTo(0, 0.35);
      pen.closePath();
      pen.stroke();
      pen.beginPath();
      pen.moveTo(0, -0.55);
      pen.lineTo(-0.12, 0.5);
      pen.lineTo(0, 0.35);
      pen.fill();
      words(pen, "N", [0, -0.6], 0.2);
    },
    compass() {
      pen.lineWidth = 0.01;
      pen.beginPath();
      // 7 radians is more than a full turn (about 6.28), which closes the circle.
      pen.arc(0, 0, 0.32, 0, 7);
      pen.stroke();
      path(pen, 0.01, [-0.4, 0], [0.4, 0]);
      shaft();
      head(0.07, 0.2);
      words(pen, "N", [0, -0.6], 0.2);
    },
    "half head"() {
      shaft();
      head(0.1, 0.3, true);
      words(pen, "N", [-0.18, 0.05], 0.22);
    },
    "long tail"() {
      shaft(0.65);
      head(0.06, 0.16);
      for (const at of [0.4, 0.48, 0.56]) path(pen, 0.01, [-0.06, at + 0.06], [0, at], [0.06, at + 0.06]);
      words(pen, "N", [0, -0.6], 0.2);
    },
    winged() {
      shaft();
      path(pen, 0.018, [-0.12, -0.3], [0, -0.55], [0.12, -0.3]);
      // The word stands beyond the tail, so lettering doesn't tell which end is north.
      words(pen, "NORTH", [0, 0.75], 0.12);
    },
  };
  draw[kind]();
  pen.restore();
  const turn = (north * Math.PI) / 180;
  // The pen's turn again, by hand, in inches before any skew: at 12 degrees the tip is about
  // (10.71, 1.56).
  const at = (up: number): Spot => [ARROW[0] + up * Math.sin(turn), ARROW[1] - up * Math.cos(turn)];
  // The same ends for each kind, though the needle stops at 0.5 and the long tail reaches 0.65;
  // the direction holds for all.
  return { tip: at(0.55), tail: at(-0.55) };
}

function scan(pen: Pen, { width, height }: OffscreenCanvas, amount: number): void {
  // A fixed seed, so a sheet gets the same noise each time.
  const random = randomFrom(7);
  pen.resetTransform();
  // Taken in strips, so that a large sheet's pixels needn't all be held in one array.
  const rows = 256;
  for (let top = 0; top < height; top += rows) {
    const part = pen.getImageData(0, top, width, Math.min(rows, height - top));
    const { data } = part;
    for (let at = 0; at < data.length; at += 4) {
      // About 860 specks on a sheet at 200 dpi with noise 1, dark on paper and light on ink.
      const speck = random() < 0.0002 * amount ? (data[at]! > 128 ? -200 : 200) : 0;
      // White paper becomes about 243 and ink about 32, each up to 30 off at noise 1; the pixel
      // array clamps what leaves 0 to 255. Red stands for all three channels, as everything is
      // drawn in grey.
      const grey = data[at]! * 0.9 + 14 + (random() - 0.5) * 60 * amount + speck;
      data[at] = data[at + 1] = data[at + 2] = grey;
    }
    pen.putImageData(part, 0, top);
  }
}

/**
 * Gives the same row of numbers, from 0 to just under 1, for the same seed. The product stays
 * below 2 ** 53, so it is exact before >>> 0 cuts it to 32 bits. Seed 1 starts with about 0.236.
 */
export function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1664525 + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** Reads as such readings do: right about what it sees, and only roughly about where. */
export interface Mistakes {
  /** Head for tail. */
  reversed?: boolean;
  /** The last label, misread. */
  lastLabel?: number;
  /**
   * Only an explicit false hides something.
   */
  sees?: { arrow?: boolean; bar?: boolean };
}

/**
 * The boxes are shaken once, here, so each overview answer is the same. The arrow's bearing and
 * ends are shaken anew at each question, so they depend on how often it was asked.
 */
export function madeReading(sheet: MadeSheet, { reversed, lastLabel, sees }: Mistakes = {}, seed = 1): ImageReading {
  const random = randomFrom(seed);
  const about = (value: number, by: number) => value + (random() - 0.5) * 2 * by;
  const { w, h } = sheet.source;
  const northArrow = sees?.arrow === false ? null : { box: sheet.arrowBox.map((side) => about(side, 6)) };
  const scaleBar = sees?.bar === false ? null : { box: sheet.barBox.map((side) => about(side, 6)) };
  // The tip and tail are told within this rectangle, so they are right only while the search cuts
  // out the arrow with the same 0.6 and 0.03.
  const closeUp = northArrow && boxToRect(northArrow.box, { x: 0, y: 0, w, h }, 0.6, 0.03)!;
  // Needs the close-up, so the arrow may not be asked about where it wasn't seen.
  const inCloseUp = ([x, y]: Spot): Spot => [
    about(((x - closeUp!.x) / closeUp!.w) * 1000, 12),
    about(((y - closeUp!.y) / closeUp!.h) * 1000, 12),
  ];
  return {
    limits: async () => ({ images: true }),
    async json(prompt) {
      // Must be tested first: the overview prompt also contains "graphic scale bar".
      if (prompt.includes("one sheet")) return { northArrow, scaleBar, writtenScale: null };
      if (prompt.includes("graphic scale bar")) {
        const labels = lastLabel === undefined ? sheet.labels : [...sheet.labels.slice(0, -1), lastLabel];
        return { found: true, labels, unit: "Feet", barBox: null, writtenScale: null };
      }
      const [tip, tail] = reversed ? [sheet.tail, sheet.tip] : [sheet.tip, sheet.tail];
      // Not brought back into 0 to 360: a reversed arrow at 200 gives about 380, and one at 0 may
      // give -5.
      const bearing = Math.round(about(sheet.north + (reversed ? 180 : 0), 5));
      return { found: true, bearing, tip: inCloseUp(tip), tail: inCloseUp(tail), style: "an arrow" };
    },
  };
}

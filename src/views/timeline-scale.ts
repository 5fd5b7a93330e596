/** Dates across a view: fractional years spread evenly, or so that every deed gets its own room. */

/** Every view has today at its left edge, so that a drag the same way moves the date the same way everywhere. */
export const PRESENT_ON_LEFT = true;

const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const STEPS = [1, 2, 5, 10, 20, 25, 50, 100, 200];
const TICK_GAP = 44;

/** "Jun 1975"; empty for what is no date. */
export function format(date: number | null | undefined): string {
  if (typeof date !== "number" || !Number.isFinite(date)) return "";
  const year = Math.floor(date);
  // To the nearest millisecond, or the key of 1 June could read as the last moment of May.
  const ms = Math.round((date - year) * (yearStart(year + 1) - yearStart(year)));
  return `${MONTHS[new Date(yearStart(year) + ms).getUTCMonth()]} ${year}`;
}

/** `Date.UTC` would take the years below 100 for 1900 and on. */
function yearStart(year: number): number {
  return new Date(0).setUTCFullYear(year, 0, 1);
}

/** The fewest years between ticks that keep them `minGapPx` apart. */
export function tickStep(span: number, widthPx: number, minGapPx?: number): number {
  return STEPS.find((step) => (widthPx * step) / span >= (minGapPx || TICK_GAP)) ?? 500;
}

export function ticks(min: number, max: number, widthPx: number, minGapPx?: number): number[] {
  const step = tickStep(max - min, widthPx, minGapPx);
  const years: number[] = [];
  for (let year = Math.ceil(min / step) * step; year <= max; year += step) years.push(year);
  return years;
}

/** Where dates stand from the oldest (0) to the newest (1), each of `knots` with its place in `places`. */
export interface Spread {
  knots: number[];
  places: number[];
}

/** Every deed date gets the same room, half of it at the ends, whatever the years between. */
export function spreadEvenly(min: number, max: number, deedDates: readonly number[]): Spread {
  const knots = [min, ...deedDates.filter((date) => min < date && date < max), max];
  const last = knots.length - 1;
  const steps = knots.map((_, at) => (at === 0 ? 0 : at === 1 || at === last ? 0.5 : 1));
  let sum = 0;
  const places = steps.map((step) => (sum += step));
  return { knots, places: places.map((place) => place / sum) };
}

/** The value at `x` on the line through the points (`xs`, `ys`), level beyond its ends. */
export function lerp(xs: readonly number[], ys: readonly number[], x: number): number {
  let [low, high] = [0, xs.length - 1];
  if (x <= xs[low]!) return ys[low]!;
  if (x >= xs[high]!) return ys[high]!;
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (xs[middle]! <= x) low = middle;
    else high = middle;
  }
  return ys[low]! + ((x - xs[low]!) / (xs[high]! - xs[low]!)) * (ys[high]! - ys[low]!);
}

export const clamp = (value: number, min: number, max: number): number => Math.max(min, Math.min(max, value));

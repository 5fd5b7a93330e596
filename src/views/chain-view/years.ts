import type { Timeline } from "../timeline";
import type { Shown } from "../timeline-input";
import { tickStep, ticks } from "../timeline-scale";

export interface YearLabel {
  x: number;
  year: number;
}

export interface Axis {
  timeline: Pick<Timeline, "min" | "max" | "knots" | "fromFrac">;
  shown: Shown;
  zoomed: boolean;
  xOf(date: number): number;
  /** The track's edges, and the drawing's width. */
  left: number;
  right: number;
  width: number;
}

const YEAR_GAP = 46;
const DEED_GAP = 34;
const BETWEEN_GAP = 40;

/** The years along the foot of the drawing. */
export function yearsOf(axis: Axis): YearLabel[] {
  const { timeline, zoomed, left, right } = axis;
  const labels = timeline.knots ? deedYears(axis, timeline.knots) : evenYears(axis);
  return zoomed ? labels.filter(({ x }) => left + 6 <= x && x <= right) : labels;
}

function evenYears({ timeline, shown, zoomed, xOf, left, right }: Axis): YearLabel[] {
  const ends = zoomed ? [timeline.fromFrac(shown.f0), timeline.fromFrac(shown.f1)] : [timeline.min!, timeline.max!];
  const years = ticks(Math.min(...ends), Math.max(...ends), right - left, YEAR_GAP);
  return years.map((year) => ({ x: xOf(year), year }));
}

/** The deeds' own years where they have room; zoomed, also years in the stretches between deeds. */
function deedYears({ zoomed, xOf, left, width }: Axis, knots: readonly number[]): YearLabel[] {
  const labels: YearLabel[] = [];
  const deeds = knots.slice(1, -1).map((date) => ({ x: xOf(date), year: Math.floor(date) }));
  for (const deed of deeds.sort((a, b) => a.x - b.x)) {
    const last = labels.at(-1);
    if (!last || (deed.year !== last.year && deed.x >= last.x + DEED_GAP)) labels.push(deed);
  }
  if (!zoomed) return labels;

  const labelled = new Set(labels.map(({ year }) => year));
  for (let at = 1; at < knots.length; at++) {
    const [a, b] = [knots[at - 1]!, knots[at]!];
    const [from, to] = [xOf(a), xOf(b)].sort((one, other) => one - other) as [number, number];
    if (to < left || from > width) continue;
    const step = tickStep(b - a, to - from, YEAR_GAP);
    for (let year = Math.floor(a / step) * step + step; year < b; year += step) {
      const x = xOf(year);
      if (labelled.has(year) || labels.some((label) => Math.abs(label.x - x) < BETWEEN_GAP)) continue;
      labels.push({ x, year });
      labelled.add(year);
    }
  }
  return labels;
}

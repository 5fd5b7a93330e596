import { CorvaneReport } from "../frame";
import { clamp, lerp, PRESENT_ON_LEFT, type Spread, spreadEvenly } from "./timeline-scale";

export type ScaleMode = "fixed" | "adaptive";

/** A date that every view points out: when the document in the Document Viewer was signed. */
export interface TimelineMark {
  /** The date as a fractional year. */
  key: number;
  /** "Signed 3 June 1975" */
  label: string;
  /** A longer sentence, for tooltips. */
  title?: string;
  /** The instrument whose document is open. */
  event?: string;
}

/**
 * `source` says what changed: "range", "clear", "mark" and "scale" are what they say; any other word says who moved the
 * date ("snap", "key", "deedmap", "chain", "flow", "replay" or nothing).
 */
export type TimelineListener = (value: number | null, source: string) => void;

/** The one date that every view of a chain shows. Dates are fractional years. */
export interface Timeline {
  readonly min: number | null;
  readonly max: number | null;
  readonly value: number | null;
  readonly mark: TimelineMark | null;
  readonly scaleMode: ScaleMode;
  readonly presentOnLeft: boolean;
  /** It has a range; before that no date can be set. */
  readonly ready: boolean;
  /** The adaptive scale's dates, oldest first; null while years are evenly spaced. */
  readonly knots: readonly number[] | null;
  readonly atMark: boolean;
  /** Keeps the date where it is, unless `value` is given or it falls outside. */
  setRange(min: number, max: number, value?: number | null): void;
  clear(): void;
  set(value: number | null | undefined, source?: string): void;
  on(listener: TimelineListener): () => void;
  setMark(mark: TimelineMark | null | undefined): void;
  snapToMark(): void;
  /** Where a date stands across a view: 0 at its left edge, 1 at its right. */
  frac(date: number): number;
  fromFrac(place: number): number;
  /** The deed dates of the open chain, which the adaptive scale spreads out. */
  setDates(dates?: readonly number[] | null): void;
  setScaleMode(mode: string): void;
  /** Moves by years the way an arrow points: -1 is left. */
  nudge(screenDir: number, years: number): void;
  /** Moves from deed to deed; false where years are evenly spaced and there is nothing to step to. */
  step(screenDir: number, count?: number): boolean;
}

/** Two dates closer than this are one: about 30 milliseconds. */
const SAME = 1e-9;

export function create(): Timeline {
  const listeners = new Set<TimelineListener>();
  let min: number | null = null;
  let max: number | null = null;
  let value: number | null = null;
  let mark: TimelineMark | null = null;
  let scaleMode: ScaleMode = "fixed";
  let deedDates: number[] = [];
  let spread: Spread | null = null;

  const isReady = () => min !== null && max !== null && max > min;

  function notify(source: string): void {
    for (const listener of [...listeners]) {
      try {
        listener(value, source);
      } catch (error) {
        // The date has moved, and the other views still have to follow.
        CorvaneReport.note("error", `The timeline: ${error instanceof Error ? (error.stack ?? error.message) : error}`);
      }
    }
  }

  function adaptive(): Spread | null {
    if (scaleMode !== "adaptive" || deedDates.length === 0 || !isReady()) return null;
    spread ??= spreadEvenly(min!, max!, deedDates);
    return spread;
  }

  function set(date: number | null | undefined, source = ""): void {
    if (!isReady() || typeof date !== "number" || !Number.isFinite(date)) return;
    const moved = clamp(date, min!, max!);
    if (moved === value && source !== "range") return;
    value = moved;
    notify(source);
  }

  const mirror = (place: number) => (PRESENT_ON_LEFT ? 1 - place : place);

  return {
    get min() {
      return min;
    },
    get max() {
      return max;
    },
    get value() {
      return value;
    },
    get mark() {
      return mark;
    },
    get scaleMode() {
      return scaleMode;
    },
    presentOnLeft: PRESENT_ON_LEFT,
    get ready() {
      return isReady();
    },
    get knots() {
      return adaptive()?.knots ?? null;
    },
    get atMark() {
      return mark !== null && value !== null && isReady() && Math.abs(value - clamp(mark.key, min!, max!)) <= SAME;
    },

    setRange(oldest, newest, date) {
      [min, max, spread] = [oldest, newest, null];
      set(Number.isFinite(date) ? date : (value ?? newest), "range");
    },

    clear() {
      min = max = value = spread = null;
      notify("clear");
    },

    set,

    on(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },

    setMark(next) {
      const wanted = next && Number.isFinite(next.key) ? next : null;
      // Two deeds signed on one day are two marks: the views and the workspace ask the mark which deed is open.
      if (wanted?.key === mark?.key && wanted?.label === mark?.label && wanted?.event === mark?.event) return;
      mark = wanted;
      notify("mark");
    },

    snapToMark() {
      if (mark) set(mark.key, "snap");
    },

    frac(date) {
      const scale = adaptive();
      return mirror(scale ? lerp(scale.knots, scale.places, date) : (date - min!) / (max! - min!));
    },

    fromFrac(place) {
      const scale = adaptive();
      const age = mirror(clamp(place, 0, 1));
      return scale ? lerp(scale.places, scale.knots, age) : min! + age * (max! - min!);
    },

    setDates(dates) {
      const next = [...new Set((dates ?? []).filter(Number.isFinite))].sort((a, b) => a - b);
      if (next.length === deedDates.length && next.every((date, at) => date === deedDates[at])) return;
      [deedDates, spread] = [next, null];
      if (scaleMode === "adaptive") notify("scale");
    },

    setScaleMode(mode) {
      const next = mode === "adaptive" ? "adaptive" : "fixed";
      if (next === scaleMode) return;
      scaleMode = next;
      notify("scale");
    },

    nudge(screenDir, years) {
      if (value !== null) set(value + (PRESENT_ON_LEFT ? -1 : 1) * screenDir * years, "key");
    },

    step(screenDir, count) {
      const scale = adaptive();
      if (!scale || value === null) return false;
      const at = value;
      const toLater = screenDir < 0 === PRESENT_ON_LEFT;
      const ahead = toLater
        ? scale.knots.filter((knot) => knot > at + SAME)
        : scale.knots.filter((knot) => knot < at - SAME).reverse();
      set(ahead[Math.min(count || 1, ahead.length) - 1], "key");
      return true;
    },
  };
}

import { describe, expect, test, vi } from "vitest";
import { Chain } from "../chain";
import { CorvaneReport } from "../frame";
import { create } from "./timeline";
import { dateAt } from "./timeline-input";
import { format, tickStep, ticks } from "./timeline-scale";
import { ticksOf } from "./timeline-strip";

const WHOLE = { f0: 0, f1: 1 };

function timeline(min: number, max: number, deeds: number[] = []) {
  const made = create();
  made.setRange(min, max);
  made.setDates(deeds);
  if (deeds.length) made.setScaleMode("adaptive");
  const heard: [number | null, string][] = [];
  made.on((value, source) => void heard.push([value, source]));
  return { made, heard };
}

test("nothing moves before there is a range", () => {
  const { made, heard } = timeline(2000, 2000);
  made.set(1990);
  made.nudge(-1, 1);
  expect([made.ready, made.value, heard]).toEqual([false, null, []]);
});

test("a new range is told even when the date stays, and keeps the date inside", () => {
  const { made, heard } = timeline(1950, 2024.5);
  made.setRange(1950, 2024.5);
  made.set(1960);
  made.set(1960);
  made.setRange(1970, 2020);
  made.set(3000, "chain");
  made.set(3000, "chain");
  made.set(Number.NaN);
  made.clear();
  expect(heard).toEqual([
    [2024.5, "range"],
    [1960, ""],
    [1970, "range"],
    [2020, "chain"],
    [null, "clear"],
  ]);
});

test("a listener that fails stops nobody else", () => {
  const { made, heard } = timeline(1950, 2000);
  const later = vi.fn();
  made.on(() => {
    throw new Error("window gone");
  });
  made.on(later);
  made.set(1980);
  expect(heard).toHaveLength(1);
  expect(later).toHaveBeenCalledWith(1980, "");
  expect(CorvaneReport.lines().at(-1)?.text).toContain("window gone");
});

describe("the adaptive scale", () => {
  test("gives every deed the same room", () => {
    const { made } = timeline(1940, 2020, [1960, 1950, 1950, Number.NaN]);
    expect(made.knots).toEqual([1940, 1950, 1960, 2020]);
    expect([2020, 1960, 1950, 1940].map(made.frac)).toEqual([0, 0.25, 0.75, 1]);
    expect(made.fromFrac(0.5)).toBe(1955);
    expect(ticksOf(made, 400)).toEqual([
      { x: 100, year: 1960 },
      { x: 300, year: 1950 },
    ]);
  });

  test("is even where no deed lies inside the range, and off without deeds", () => {
    expect(timeline(1940, 2020, [1900]).made.frac(1980)).toBe(0.5);
    const { made, heard } = timeline(1940, 2020);
    made.setDates([1960]);
    expect(heard).toEqual([]);
    made.setDates([]);
    made.setScaleMode("adaptive");
    expect([made.knots, made.step(-1), heard]).toEqual([null, false, [[2020, "scale"]]]);
  });

  test("steps from deed to deed the way the arrow points, and stays at the ends", () => {
    const { made } = timeline(1940, 2020, [1950, 1960]);
    const go = (screenDir: number, count?: number) => {
      expect(made.step(screenDir, count)).toBe(true);
      return made.value;
    };
    expect([go(-1), go(1), go(1), go(-1, 5), go(1, 2)]).toEqual([2020, 1960, 1950, 2020, 1950]);
  });
});

test("places and dates are each other's inverse on both scales", () => {
  for (const deeds of [[], [1801.3, 1850, 1850.01, 1999]]) {
    const { made } = timeline(1790, 2026.9, deeds);
    for (let place = 0; place <= 1; place += 1 / 64) expect(made.frac(made.fromFrac(place))).toBeCloseTo(place, 9);
  }
});

test("the arrow to the left moves to later dates", () => {
  const { made } = timeline(1940, 2020);
  made.set(1980);
  made.nudge(-1, 10);
  expect(made.value).toBe(1990);
});

test("a mark counts by its date, label and deed, and a date outside the range snaps to the nearer end", () => {
  const { made, heard } = timeline(1940, 2020);
  const mark = { key: 1930, label: "Signed 1930", title: "Deed of Roe", event: "a1" };
  made.setMark(mark);
  made.setMark({ ...mark, title: "another" });
  expect([made.mark?.title, made.atMark]).toEqual(["Deed of Roe", false]);
  made.setMark({ ...mark, event: "a2" }); // signed the same day
  expect(made.mark?.event).toBe("a2");
  made.snapToMark();
  expect(made.atMark).toBe(true);
  made.setMark({ ...mark, key: Number.NaN });
  expect(heard).toEqual([
    [2020, "mark"],
    [2020, "mark"],
    [1940, "snap"],
    [1940, "mark"],
  ]);
});

test("a drag stays in the part shown and lands on a mark within 8 pixels", () => {
  const { made } = timeline(1900, 2000);
  expect(dateAt(200, 400, made, { f0: 0.25, f1: 0.5 })).toBe(made.fromFrac(0.375));
  expect(dateAt(-50, 400, made, { f0: 0.25, f1: 0.5 })).toBe(1975);
  made.setMark({ key: 1950, label: "Signed" });
  expect([dateAt(208, 400, made, WHOLE), dateAt(209, 400, made, WHOLE)]).toEqual([1950, 1947.75]);
});

test("a date's own key reads as its month", () => {
  for (let year = 1960; year < 2030; year++) expect(format(Chain.dateKey(`${year}-06-01`))).toBe(`Jun ${year}`);
  expect([format(null), format(Number.NaN)]).toEqual(["", ""]);
});

test("years are ticked as closely as they can be read", () => {
  expect([tickStep(80, 400, 44), tickStep(2000, 100)]).toEqual([10, 500]);
  expect(ticks(1951.3, 2024.5, 400, 44)).toEqual([1960, 1970, 1980, 1990, 2000, 2010, 2020]);
});

import { expect, test } from "vitest";
import { sharesOf } from "./storage";

const GB = 1024 ** 3;

test.each([
  [100, 5, true],
  [500, 60, false],
  [5, 0.8, true],
])("of %i GB, %s GB free are little: %s", (total, free, isLow) => {
  expect(sharesOf({ total: total * GB, free: free * GB }).isLow).toBe(isLow);
});

test("no part of the bar is wider than the bar, and what nobody names is everything else", () => {
  const widths = (answer: object) => sharesOf({ total: 100, free: 10, ...answer }).parts.map(({ percent }) => percent);
  expect(widths({ projects: 20, documents: 30, deleted: 5 })).toEqual([20, 30, 5, 35]);
  expect(widths({ projects: 300, documents: 30 })).toEqual([100, 30, 0, 0]);
});

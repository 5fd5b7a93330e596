import { expect, test } from "vitest";
import { drawingScale } from "./draw";
import { fitting } from "./open";

const MILLION = 1_000_000;
const images = (...millions: number[]) =>
  millions.map((pixels) => ({ width: 1000, height: 1000 * pixels, tooLarge: pixels > 80 }));

test("a scan shows the pages that fit together, also after one that doesn't", () => {
  expect(fitting(images(70, 70, 30, 10))).toEqual({ shown: [1, 2, 4], cut: 1 });
});

test("one page too large fails the whole scan, by its number", () => {
  expect(() => fitting(images(1, 100, 1))).toThrow(
    "Page 2 of this scan is too large to show in the browser (1000 × 100000).",
  );
});

test("pages are drawn as sharp as the screen, but never above 16 million pixels", () => {
  expect(drawingScale({ width: 600, height: 800 }, 900, 2)).toBe(3);
  expect(5000 ** 2 * drawingScale({ width: 5000, height: 5000 }, 2928, 2) ** 2).toBeCloseTo(16 * MILLION);
});

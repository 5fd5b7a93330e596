import { expect, test } from "vitest";
import { edgeSub } from "./edges";

function pathOf(...edge: Parameters<typeof edgeSub> extends [unknown, ...infer Rest] ? Rest : never) {
  const points: number[][] = [];
  const add = (x: number, y: number) => void points.push([x, y]);
  edgeSub({ moveTo: add, lineTo: add } as unknown as CanvasPath, ...edge);
  return points;
}

test("an uncertain line runs in jags, first to the right of its way, and ends on its monuments", () => {
  expect(pathOf(0, 0, 24, 0, "uncertain")).toEqual([
    [0, 0],
    [6, 2],
    [12, -2],
    [18, 2],
    [24, 0],
  ]);
  expect(pathOf(5, 5, 5, 5, "uncertain").flat().every(Number.isFinite)).toBe(true);
});

test("close up, only the jags that a screen can show are traced", () => {
  const points = pathOf(-1e7, 300, 1e7, 300, "uncertain");
  expect(points.length).toBeLessThan(5000);
  expect(points.filter(([x]) => x! > 0 && x! < 600).length).toBeGreaterThan(95);
});

import { expect, test } from "vitest";
import { areaOf } from "./outline";

test.each([
  ["a square", "0,0 100,0 100,100 0,100", 10_000],
  ["two corners taken in the wrong order", "0,0 100,100 100,0 0,100", null],
  ["a corner beyond the far side", "0,0 200,0 200,100 100,-50 0,100", null],
  [
    "a way to the rest of the lot",
    "0,0 100,0 100,50 200,50 200,0 300,0 300,100 200,100 200,50 100,50 100,100 0,100",
    20_000,
  ],
  ["two triangles that touch in a corner", "0,0 100,0 50,50 100,100 0,100 50,50", 5_000],
  ["two triangles whose sides cross in a corner", "0,0 100,0 50,50 0,100 100,100 50,50", null],
  ["walked round twice", "0,0 100,0 100,100 0,100 0,0 100,0 100,100 0,100", null],
  ["the first corner again at the end", "0,0 100,0 100,100 0,100 0,0", 10_000],
])("%s", (_, corners, area) => {
  const outline = corners.split(" ").map((corner) => {
    const [e, n] = corner.split(",").map(Number);
    return [e! + 3_049_600.25, n! + 10_500_000.75];
  });
  for (const way of [outline, outline.toReversed()])
    expect(areaOf(way)).toEqual(area === null ? null : expect.closeTo(area, 3));
});

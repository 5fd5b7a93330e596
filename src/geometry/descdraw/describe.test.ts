/*
 * Checks what is told about a drawing once it is solved: labels and styles, the locus of an open
 * end, the centres and extent of curves, areas, and the written report. Each test solves a small
 * drawing from shorthand and compares one part of the result. Curves are tried between fixed
 * corners first, then as sides of lots, where their bulge counts towards the area. An area is
 * expected only where the corners are certain and the sides don't cross; otherwise a reason takes
 * its place.
 */
import { expect, test } from "vitest";
import { curve, drawing, lot, UNKNOWN } from "./drawing-notation";
import * as DescDraw from "./reader";

const solve = DescDraw.solve;

test.each<[string, string, [string, string]]>([
  ["A>B Due N, about 4 chains", "approx", ["N 00°00'00\" E", "≈ 4 chains (264.00')"]],
  ["A>B Due N, 4 chains and 25 links", "known", ["N 00°00'00\" E", "280.50'"]],
  ["A>B ? by the fence, 100", "unknown-bearing", ["?° (by the fence)", "100.00'"]],
  ["A>B Due E, ?", "unknown-distance", ["Due E", "? ft"]],
  ["A>B", "connector", ["", ""]],
])("the label of %s", (line, style, [bearing, distance]) => {
  expect(solve(drawing([line])).lines[0]).toMatchObject({ style, labels: { bearing, distance } });
});

// The circle is centred on the line's start with the stated 80 ft as radius; "westerly" is no
// bearing but survives as the hint of 270.
test("a line whose bearing alone is unknown may end anywhere on a circle", () => {
  expect(solve(drawing(["A>B ? westerly, 80"])).lines[0]!.locus).toEqual({ c: { e: 0, n: 0 }, r: 80, az: 270 });
});

/** A curve between two corners that stand fixed, whatever the deed says of its chord. */
const between = (a: [number, number], b: [number, number], elements: object) =>
  solve(
    drawing([curve("A", "B", elements)], {
      points: Object.entries({ A: a, B: b }).map(([id, [e, n]]) => ({ id, coords: { e, n } })),
    }),
  );

// The ends lie 100 ft apart, running east. A right-hand curve of less than a half circle has its
// centre to the south, a left-hand one to the north, and past a half circle the side changes. At a
// half circle it is the midpoint. A radius of 20 can't span 100 ft, so it is raised to 50, half
// the distance.
test.each<[string, object, [number, number], number]>([
  ["right", { radius: 50, delta: 180 }, [50, 0], 50],
  ["right, a quarter", { radius: 100 / Math.SQRT2, delta: 90 }, [50, -50], 70.71],
  ["left, a quarter", { radius: 100 / Math.SQRT2, delta: 90, direction: "left" }, [50, 50], 70.71],
  ["right, three quarters", { radius: 100 / Math.SQRT2, delta: 270 }, [50, 50], 70.71],
  ["too short for its ends", { radius: 20, delta: 90 }, [50, 0], 50],
])("a curve's centre: %s", (_, elements, [e, n], radius) => {
  const { arc } = between([0, 0], [100, 0], elements).lines[0]!;
  expect(arc!.c.e).toBeCloseTo(e);
  expect(arc!.c.n).toBeCloseTo(n);
  expect(arc!.r).toBeCloseTo(radius, 2);
});

// Heading east, a right-hand half circle bulges north and a left-hand one south. The whole circle
// would reach 50 ft both ways, so the 0 on the other side shows that only the arc itself is
// counted.
test("the extent takes in a curve's bulge, not the rest of its circle", () => {
  const half = { radius: 50, delta: 180 };
  const { bounds } = between([0, 0], [100, 0], half);
  expect(Object.values(bounds!).map(Math.round)).toEqual([0, 0, 100, 50]);
  const left = between([0, 0], [100, 0], { ...half, direction: "left" }).bounds!;
  // Rounding a tiny negative number gives −0, which toEqual tells apart from 0; the "|| 0" evens
  // that out.
  expect(Object.values(left).map((v) => Math.round(v) || 0)).toEqual([0, -50, 100, 0]);
});

// The outward half circle of radius 25 adds π · 625 / 2, about 981.75 sq ft, to the rectangle's
// 5,000. Listing that side from its other end and as left-hand describes the same arc, so the area
// must not change. The circle has just two corners, so its area comes wholly from the arcs.
test.each<[string, (string | object)[], number]>([
  ["a rectangle", ["A>B Due N, 50", "B>C Due E, 100", "C>D Due S, 50", "D>A Due W, 100"], 5000],
  [
    "one side bulging out",
    [
      "A>B Due N, 50",
      "B>C Due E, 100",
      curve("C", "D", { radius: 25, delta: 180, chord_bearing: "Due S" }),
      "D>A Due W, 100",
    ],
    5000 + (Math.PI * 25 ** 2) / 2,
  ],
  [
    "the same listed against that side, which is then a left-hand curve",
    [
      "A>B Due N, 50",
      "B>C Due E, 100",
      curve("D", "C", { radius: 25, delta: 180, chord_bearing: "Due N", direction: "left" }),
      "D>A Due W, 100",
    ],
    5000 + (Math.PI * 25 ** 2) / 2,
  ],
  [
    "a circle of two half circles",
    [
      curve("A", "B", { radius: 50, delta: 180, chord_bearing: "Due E" }),
      curve("B", "A", { radius: 50, delta: 180, chord_bearing: "Due W" }),
    ],
    Math.PI * 50 ** 2,
  ],
])("area: %s", (_, lines, sqft) => {
  const [figure] = solve(drawing(lines, lot(lines.length))).figures;
  expect(figure!.area!.sqft).toBeCloseTo(sqft, 3);
  expect(figure!.area!.acres).toBeCloseTo(sqft / 43560, 6);
});

// With crossed sides the corner sum would mislead: in the first case the two halves cancel to
// exactly 0. In the second, the arc reaches 50 ft inwards in a lot only 20 ft deep. In the last,
// both gaps are drawn, but their equal split is inferred, so the call between them may lie
// elsewhere.
test.each<[string, (string | object)[], string]>([
  [
    "two corners in the wrong order",
    ["A>B Due E, 100", "B>C N 45 W, 141.42", "C>D Due E, 100", "D>A S 45 W, 141.42"],
    "its sides cross",
  ],
  [
    "a curve that cuts through the far side",
    [
      "A>B Due N, 20",
      "B>C Due E, 100",
      "C>D Due S, 20",
      curve("D", "A", { radius: 50, delta: 180, chord_bearing: "Due W", direction: "left" }),
    ],
    "its sides cross",
  ],
  [
    "a curve without a radius",
    ["A>B Due N, 50", "B>C Due E, 100", curve("C", "D", { arc: 60 }), "D>A Due W, 100"],
    "a curve in it can't be computed",
  ],
  [
    "two bearings missing",
    ["A>B Due N, 50", "B>C ?, 100", "C>D ?, 50", "D>A Due W, 100"],
    "the deed leaves out too much to be sure of every corner",
  ],
  [
    "a stated call between two that only share the gap",
    ["A>B Due N, 300", "B>C ?, ?", "C>D Due S, 50", "D>A ?, ?"],
    "the deed leaves out too much to be sure of every corner",
  ],
])("no area: %s", (_, lines, noArea) => {
  const [figure] = solve(drawing(lines, lot(lines.length))).figures;
  expect(figure).toMatchObject({ noArea });
  // The key itself has to be absent; a null area would fail here.
  expect(figure).not.toHaveProperty("area");
});

test("the report of a lot closed by its last course", () => {
  const lines = [
    "A>B Due N, 50",
    "B>C Due E, 100",
    "C>D Due S, 50",
    { from: "D", to: "A", call: { bearing: UNKNOWN, distance: UNKNOWN } },
  ];
  const figures = [{ id: "F1", name: "Lot 3", lines: ["L1", "L2", "L3", "L4"] }];
  // Compared as a whole, line breaks included. The closing course's unknown bearing and distance
  // stay listed as infos even though closure has supplied both.
  expect(DescDraw.report(solve(drawing(lines, { figures, meta: { title: "Lot 3" } })), "lot.descdraw")).toBe(
    `lot.descdraw - descdraw 0.2 - "Lot 3"
Points 4 (1 fixed, 3 computed, 0 provisional, 0 unresolved) · Lines 4
Figure F1 "Lot 3" closed: closing course computed from closure. Misclosure 0.00 ft. Area 5,000 sq ft (0.115 ac)
  L4 solved by closure: Due W, 100.00'
0 errors, 0 warnings
  info L4: Bearing unknown.
  info L4: Distance unknown.`,
  );
});

// The sides add up to 999.5 ft, and a miss of 0.5 ft makes that 1 in 1,999.
test("the report tells how far a figure misses, and what is wrong", () => {
  const lines = ["A>B Due N, 250", "B>C Due E, 250", "C>D Due S, 250", "D>A Due W, 249.5"];
  const text = DescDraw.report(solve(drawing(lines, lot(4))));
  expect(text).toContain('Figure F "F" closed. Misclosure 0.50 ft (1:1,999). Area 62,500 sq ft (1.435 ac)');
  // Input that is no object still gives a drawing with an error in it, so it can be reported like
  // any other; with no file name passed, the report calls it "drawing".
  expect(DescDraw.report(solve(null))).toBe(
    "drawing - descdraw 0.2\nPoints 0 (0 fixed, 0 computed, 0 provisional, 0 unresolved) · Lines 0\n1 error, 0 warnings\n  error: The file is not a JSON object.",
  );
});

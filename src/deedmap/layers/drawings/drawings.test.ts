import { expect, test } from "vitest";
import { loadDescDraw } from "../../../geometry";
import { curve, drawing } from "../../../geometry/descdraw/drawing-notation";
import type { SolvedDrawing } from "../../../geometry/types";
import { layerMatrix } from "../../view/transform";
import { arcMiddle, featureAt, onCanvas } from "./lines";

const DescDraw = await loadDescDraw();

/** North is up, a foot is a pixel, and the drawing begins at (0, 0). */
const CANVAS = layerMatrix({ e: 0, n: 0, k: 1 }, { w: 0, h: 0 }, {});

const solved = (lines: (string | object)[], more?: object) =>
  DescDraw.solve(drawing(lines, more)) as unknown as SolvedDrawing;

test.each([
  [[8, 3], "point A"],
  [[10, 0], "line L1"],
  [[50, 6.99], "line L1"],
  [[50, 7.01], undefined],
  [[96, 0], "point B"], // the nearer C is listed later
])("the pointer at %j finds %s", ([x, y], found) => {
  const dd = solved(["A>B Due E, 100", "B>C Due W, 3"]);
  const hit = featureAt(dd, CANVAS, 1, x!, y!);
  expect(hit ? `${hit.kind} ${hit.id}` : undefined).toBe(found);
});

test("a corner that the deed doesn't place is neither drawn nor found", () => {
  const dd = solved(["A>B Due E, 100"], { points: [{ id: "A", coords: { e: 50, n: 0 } }, { id: "B" }, { id: "X" }] });
  expect(dd.points).toHaveLength(3);
  expect(featureAt(dd, CANVAS, 1, 0, 0)).toBeNull();
});

test("a curve is found along its arc, and has its middle there, not across the gap", () => {
  const [line] = solved([curve("A", "B", { radius: 100, delta: 270, direction: "left" }, { bearing: "Due E" })]).lines;
  const { arc } = onCanvas(line!, CANVAS, 1)!;
  const [x, y] = arcMiddle(arc!);
  expect(Math.hypot(x - arc!.c[0], y - arc!.c[1])).toBeCloseTo(100);
  const dd = { points: [], lines: [line!] } as unknown as SolvedDrawing;
  expect(featureAt(dd, CANVAS, 1, x, y)).toEqual({ kind: "line", id: "L1" });
  expect(featureAt(dd, CANVAS, 1, 2 * arc!.c[0] - x, 2 * arc!.c[1] - y)).toBeNull();
});

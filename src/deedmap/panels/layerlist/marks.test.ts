/*
 * Checks the badge and the colour mark of a layer on plain objects, without a page. Layers and
 * load entries are cut down to the fields that decide each case.
 */
import { expect, test } from "vitest";
import type { LoadEntry, MapState } from "../../state";
import type { MapLayer } from "../../types";
import { markerOf, statusBadge } from "./marks";

const drawing = (dd: object) =>
  ({ status: "ready", dd: { issues: [], points: [], ...dd } }) as unknown as Partial<LoadEntry>;
const error = { level: "error" };

// The cases follow the order in which the states are tested, and each sets just enough to get past
// the earlier ones. An "info" issue isn't counted as an error.
test.each<[Partial<MapLayer>, Partial<LoadEntry> | undefined, string | undefined]>([
  [{ type: "tiles" }, undefined, "Needs location"],
  [{ type: "raster" }, undefined, "Loading…"],
  [{ type: "raster" }, { status: "error" }, "Error"],
  [{ type: "heat" }, { status: "newer" }, "Version Mismatch"],
  [{ type: "lots" }, { status: "ready" }, "Unplaced"],
  [{ type: "raster", locked: true, calibration: { ambiguous: true } }, { status: "ready" }, "Approximate"],
  [{ type: "descdraw", locked: true }, drawing({ issues: [error, { level: "info" }] }), "1 error"],
  [{ type: "descdraw", locked: true }, drawing({ issues: [error, error] }), "2 errors"],
  [{ type: "descdraw", locked: true }, drawing({ points: [{ provisional: true }] }), "Provisional"],
  [{ type: "descdraw", locked: true }, drawing({}), undefined],
])("the badge of %j, loaded as %j", (layer, entry, text) => {
  // No location in any case, which only the tiles row depends on.
  expect(statusBadge({ id: "a", ...layer } as MapLayer, entry as LoadEntry, false)?.text).toBe(text);
});

const lots = (...lines: string[]): MapLayer => ({ id: "lots", type: "lots", lots: lines.map((line) => ({ line })) });
/**
 * Works on a plain colour and on a gradient alike, as a mark can be either.
 */
const colorsIn = (css = "") => css.match(/#\w+/g);

test("lots of five lines are marked in four sectors", () => {
  expect(markerOf(lots("A", "B", "C", "D", "E"), 0, null)?.bg).toMatch(
    /^conic-gradient\(#\w+ 0% 25%, #\w+ 25% 50%, #\w+ 50% 75%, #\w+ 75% 100%\)$/,
  );
});

test("a lot has its line's colour, wherever it stands in the layer", () => {
  const lines = new Map([
    ["A", { lane: 0 }],
    ["B", { lane: 7 }],
    ["C", { lane: 1 }],
  ]);
  // The expectations need lane 7 to come round to the colour of lane 0. A and B then share one
  // colour, the repeat is dropped, and C's comes second. Taken by place instead, B alone and C
  // alone would look the same.
  const timeline = { graph: { lines, order: [] }, key: 1871 } as unknown as MapState["timeline"];
  const [first, second] = colorsIn(markerOf(lots("A", "B", "C"), 0, timeline)?.bg)!;
  expect(markerOf(lots("B"), 0, timeline)?.bg).toBe(first);
  expect(markerOf(lots("C"), 0, timeline)?.bg).toBe(second);
});

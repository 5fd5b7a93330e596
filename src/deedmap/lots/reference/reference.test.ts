import { expect, test } from "vitest";
import type { MapLayer, Monument } from "../../types";
import { lotHit } from "../hits";
import { refModel } from "./model";
import { referenceNote } from "./notes";
import { gisParcels } from "./parcels";
import { referenceScene } from "./scene";

const corner = (id: string, e: number, n: number, more: Partial<Monument> = {}): Monument => ({
  id,
  at: [e, n],
  ...more,
});

const town = (): MapLayer => ({
  id: "gis",
  type: "lots",
  source: "gis",
  placement: { e: 1000, n: 0 },
  monuments: [
    corner("g7_10", 0, 9, { name: "corner (007-012-000) " }),
    corner("g7_2", 9, 0),
    corner("g7_1", 0, 0),
    corner("g8_1", 0, 0),
    corner("g8_2", 9, 0),
    corner("g9_1", 5, 5),
    corner("g9_2", 6, 5),
    corner("g9_3", 6, 6, { name: "()" }),
  ],
  lines: [{ id: "l1", from: "g7_1", to: "g7_2" }],
});

test("GIS corners make parcels, in their corners' order, where the layer lies now", () => {
  const layer = town();
  const parcels = gisParcels(layer);
  expect(parcels.map(({ id }) => id)).toEqual(["007-012-000", "parcel 9"]);
  expect(parcels[0]!.ring).toEqual([
    [1000, 0],
    [1009, 0],
    [1000, 9],
  ]);
  expect(gisParcels(layer)).toBe(parcels);
  layer.placement!.e = 2000;
  expect(gisParcels(layer)[0]!.ring[0]).toEqual([2000, 0]);
});

test.each<[string, (layer: MapLayer) => void]>([
  ["a monument moves", ({ monuments }) => Object.assign(monuments![2]!, { at: [1, 1] })],
  ["a monument has another id", ({ monuments }) => Object.assign(monuments![2]!, { id: "g7_3" })],
  ["a monument takes another's place", ({ monuments }) => monuments!.splice(0, 1, corner("new", 0, 0))],
  ["a line ends elsewhere", ({ lines }) => Object.assign(lines![0]!, { to: "g8_1" })],
  ["a line is added", ({ lines }) => lines!.push({ id: "l2", from: "g8_1", to: "g8_2" })],
])("the model is kept until %s", (_, change) => {
  const layer = town();
  const model = refModel(layer);
  expect(refModel(layer)).toBe(model);
  change(layer);
  expect(refModel(layer)).not.toBe(model);
});

test("of the points of one id and the lines between the same two, the last stands in the first one's place", () => {
  const line = (id: string, from: string, to: string) => ({ id, from, to });
  const { monuments, lines, from, to } = refModel({
    id: "x",
    type: "lots",
    monuments: [corner("a", 0, 0), corner("b", 1, 0), corner("c", 2, 0), corner("d", 3, 0), corner("a", 9, 9)],
    lines: [line("1", "a", "d"), line("2", "b", "c"), line("3", "d", "a"), line("4", "a", "gone"), line("5", "a", "c")],
  });
  expect(monuments.map(({ at }) => at[0])).toEqual([9, 1, 2, 3]);
  expect(lines.map(({ id }) => id)).toEqual(["3", "2", "5"]);
  expect([[...from], [...to]]).toEqual([
    [3, 1, 0],
    [0, 2, 2],
  ]);
});

test("the nearest point or line is found as it lies on the canvas, also in a layer that is turned", () => {
  // 2 pixels a foot, a quarter turn: layer east runs down the canvas.
  const { near, monuments, lines } = referenceScene("gis", refModel(town()), [0, 2, 2, 0, 100, 100], {
    w: 130,
    h: 110,
  });
  expect(near!.monument(104, 120, 9)).toMatchObject({
    feature: { id: "g7_2", x: 100, y: 118 },
    distance: Math.sqrt(20),
  });
  expect(near!.monument(104, 120, 4)).toBeNull();
  expect(near!.line(105, 109, 6)).toMatchObject({ feature: { id: "l1", a: [100, 100], b: [100, 118] }, distance: 5 });
  expect([monuments.length, lines.length]).toEqual([8, 1]);
});

test("of two points in one place, the upper layer's is found wherever the pointer comes from", () => {
  const upper = referenceScene("gis", refModel(town()), [2.345, 0, 0, -2.345, 60.3, 70.7], { w: 200, h: 200 });
  const [x, y] = [60.3, 70.7];
  const mark = { id: "m1", name: "m1", kind: "", certainty: "certain", x, y };
  const lower = { layer: "lots", groups: [], lines: [], monuments: [mark] };
  const found = Array.from({ length: 49 }, (_, i) =>
    lotHit([upper, lower], x + (i % 7) - 3, y + Math.floor(i / 7) - 3),
  );
  expect(new Set(found.map((hit) => hit?.layer))).toEqual(new Set(["gis"]));
});

test.each([
  [
    { source: "gis" },
    "From the town or county GIS parcel layer (deeds): a guide drawn from deeds and tax maps, not a survey.",
  ],
  [{ source: "ngs" }, "Survey control mark: deeds, at its published position."],
  [{}, "From deeds."],
  [{ lots: [{}] }, null],
])("a point of %o says where it comes from", (more, note) => {
  const monuments = [corner("P1", 0, 0, { source: "deeds" })];
  const layer = { id: "x", type: "lots", monuments, ...more };
  expect(referenceNote(layer, { layer: "x", kind: "monument", id: "P1", name: "1" })).toBe(note);
});

import { describe, expect, test } from "vitest";
import type { LotShape, MapLayer } from "../types";
import { edgeKey, isReference, lotModel } from "./lotmodel";

const at = { a: [0, 0], b: [9, 0], c: [9, 9] } as const;

const layerOf = (more: Partial<MapLayer>): MapLayer => ({
  id: "lots",
  type: "lots",
  monuments: Object.entries(at).map(([id, at]) => ({ id, at })),
  ...more,
});

const RING = [
  [1, 1],
  [2, 1],
  [2, 2],
] as const;

describe("a lot's outline", () => {
  test.each<[string, LotShape, readonly (readonly number[])[] | undefined]>([
    ["follows its corners", { corners: ["a", "b", "c"], ring: [...RING] }, Object.values(at)],
    ["is its ring when a corner isn't there", { corners: ["a", "b", "gone"], ring: [...RING] }, RING],
    ["is missing with two corners and no ring", { corners: ["a", "b"] }, undefined],
    ["is missing when its ring is damaged", { ring: [[1, 1], [2, 1], null] as never }, undefined],
  ])("%s", (_, shape, ring) => {
    expect(lotModel(layerOf({ lots: [shape] })).lots[0]?.ring).toEqual(ring);
  });
});

test("a lot that a file names by a number has that name as text", () => {
  const [lot] = lotModel(layerOf({ lots: [{ line: 17, label: 4, ring: [...RING] } as never] })).lots;
  expect(lot).toMatchObject({ line: "17", label: "4" });
});

test("an edge has the last line listed for it, from either end, whatever its ids hold", () => {
  const first = { id: "l1", from: "a|", to: "b" };
  const last = { id: "l2", from: "b", to: "a|" };
  const other = { id: "l3", from: "a", to: "|b" };
  const { lines } = lotModel(layerOf({ lines: [first, last, other, { id: "l4", from: "a", to: "" }] }));
  expect([...lines.values()]).toEqual([last, other]);
  expect(lines.get(edgeKey("a|", "b"))).toBe(last);
});

test("a monument listed twice is where its last entry puts it; one without a place is passed over", () => {
  const monuments = [{ id: "m1", at: [0, 0] }, { id: "m2" }, { id: "m3", at: [3, 3] }, { id: "m1", at: [1, 1] }, null];
  const model = lotModel(layerOf({ monuments: monuments as never }));
  expect([...model.monuments]).toEqual([
    ["m1", { id: "m1", at: [1, 1] }],
    ["m3", { id: "m3", at: [3, 3] }],
  ]);
});

test.each([
  [{ source: "gis", lots: [{}] }, true],
  [{}, true],
  [{ monuments: [] }, false],
  [{ lots: [{}] }, false],
])("whether %o is a reference layer", (more, answer) => {
  expect(isReference(layerOf(more))).toBe(answer);
});

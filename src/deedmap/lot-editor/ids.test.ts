import { expect, test } from "vitest";
import { newIds } from "./ids";

const layerOf = (...ids: string[]) => ({
  id: "lots",
  type: "lots",
  monuments: ids.map((id) => ({ id, at: [0, 0] as const })),
  lines: [],
  lots: [],
});

test.each([
  { ids: ["m1", "m2", "m9"], named: ["m10"], next: "m11", why: "after the highest, and after what a deed names" },
  { ids: ["m1", "m2"], named: ["m3"], next: "m4", why: "a deleted monument's name stays its own" },
  { ids: ["P4", "g3_1", "m2x"], named: [], next: "m1", why: "other names don't count" },
  { ids: ["m2", "m99999999999999999999"], named: [], next: "m3", why: "nor do numbers too long to count on from" },
])("$next: $why", ({ ids, named, next }) => {
  expect(newIds(layerOf(...ids), () => new Set(named))("m")).toBe(next);
});

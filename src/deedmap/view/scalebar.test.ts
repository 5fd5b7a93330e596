import { expect, test } from "vitest";
import { scaleBar } from "./scalebar";

test.each([
  { k: 1, unit: "ft", perFoot: 1, bar: "100 px: 100 ft" },
  { k: 0.02, unit: "sft", perFoot: 1, bar: "100 px: 5,000 sft" },
  { k: 0.01, unit: "ft", perFoot: 1, bar: "100 px: 1.9 mi" },
  { k: 0.01, unit: "m", perFoot: 0.3048, bar: "65.6 px: 2 km" },
  { k: 40, unit: "ch", perFoot: 1 / 66, bar: "132 px: 0.05 ch" },
  { k: 200, unit: "ft", perFoot: 1, bar: "100 px: 0.5 ft" },
])("$bar at $k pixels a foot", ({ k, unit, perFoot, bar }) => {
  const { px, label } = scaleBar(k, unit, perFoot);
  expect(`${Number(px.toFixed(1))} px: ${label}`).toBe(bar);
});

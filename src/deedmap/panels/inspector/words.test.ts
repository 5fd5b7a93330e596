/*
 * Pins the exact English that the inspector prints for solved courses and figures. The cases are
 * partial objects cast to the solved types, so each holds just the fields its sentence depends on.
 * Numbers and bearings go through the real geometry formatter, which means that a change of
 * notation there fails here too.
 */
import { expect, test } from "vitest";
import type { SolvedFigure, SolvedLine } from "../../../geometry/types";
import { ambiguityText, bearingText, distanceText, figureText, workingText } from "./words";

const line = (more: object) => ({ kind: "straight", placed: true, style: "known", ...more }) as SolvedLine;
/**
 * A value the deed doesn't state, with the number worked out for it. The default 90 serves both
 * uses: as a bearing it reads "Due E", as a distance "90.00 sft".
 */
const from = (source: string, working = 90) => ({ status: "unknown", source, working });

// A bearing found by closure is settled and gets no sentence about the dashed arc; a placeholder
// one does. With both values missing, `derived` picks the wording, not the two sources.
test.each<[object, string]>([
  [{ style: "known" }, ""],
  [
    { style: "unknown-bearing", bearing: from("closure") },
    "The deed gives no bearing for this course. Closure gives Due E.",
  ],
  [
    { style: "unknown-bearing", bearing: from("fallback") },
    "The deed gives no bearing for this course. Drawn with a placeholder direction, so every corner after it is" +
      " provisional. The dashed arc shows every place the corner could be at the stated distance.",
  ],
  [
    { style: "unknown-distance", distance: from("estimate") },
    "The deed gives no distance for this course. Working value 90.00 sft (estimate).",
  ],
  [
    {
      style: "unknown-both",
      derived: "inferred",
      inferredOf: 3,
      bearing: from("inferred"),
      distance: from("inferred", 12),
    },
    "The deed gives neither a bearing nor a distance. Inferred as an indefinite line, Due E, 12.00 sft:" +
      " the 3 calls like it share equally the gap the stated calls leave.",
  ],
])("what a deed leaves open: %j", (more, text) => {
  expect(ambiguityText(line(more))).toBe(text);
});

// A unit other than feet is shown first with its value in feet after it; a distance in feet isn't
// written twice.
test.each([
  [{ status: "unknown", text: "easterly" }, 'Not stated ("easterly")'],
  [{ status: "unknown" }, "Not stated"],
  [{ status: "known", ft: 330, unit: "ch", value: 5 }, "5 ch = 330.00 sft"],
  [{ status: "approximate", ft: 100, unit: "ft", value: 100 }, "≈ 100.00 sft"],
])("the distance %j", (distance, text) => {
  expect(distanceText(line({ distance }))).toBe(text);
});

// 45° less 7.5° gives the 37.5° drawn. The variation has no `trueNorth` here, which counts as 0
// and adds no words about it.
test("a compass bearing shows beside the one drawn", () => {
  const variation = { deg: -7.5, text: "7°30' W", from: "layer" } as const;
  const bearing = { status: "known", az: 37.5, magnetic: 45 };
  expect(bearingText(line({ bearing }), variation)).toMatch(
    /^N 45.* E magnetic, drawn N 37°30.* E \(variation 7°30' W\)$/,
  );
});

test("a value from the deed is no working value", () => {
  expect(workingText({ working: 5, source: "deed" }, String)).toBe("");
  expect(workingText({ working: 5, source: "fallback" }, String)).toBe("5 (placeholder)");
});

// A misclosure of 0.004 is below the 0.005 limit and goes unmentioned, since the figure was solved
// by closure; 0.5 is reported.
test.each<[object, string]>([
  [{ closed: true, solved: "complete" }, "Closed figure."],
  [{ closed: false }, "Open figure."],
  [
    { solved: "distance computed from closure", misclosure: { ft: 0.004, precision: null }, noArea: "its sides cross" },
    "Distance computed from closure. No area: its sides cross.",
  ],
  [
    { solved: "bearing computed from closure", misclosure: { ft: 0.5, precision: 12345 }, provisional: true },
    "Bearing computed from closure. Misclosure 0.50 sft (1:12,345). Includes provisional positions.",
  ],
])("the figure %j", (figure, text) => {
  expect(figureText(figure as SolvedFigure)).toBe(text);
});

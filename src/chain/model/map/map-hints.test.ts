import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { Fields } from "../../types";
import { build } from "../graph";
import { magneticBasis, magneticWords } from "./compass";
import { certaintyHints, fixedAlong, partialDeeds } from "./map-hints";

test.each<[quote: string, along: string | null]>([
  ["thence along the street 100 feet", "along the street"],
  ["by land of Roe, then Day, then Fry and then the wall, 6 rods", null],
  ["by the old stone wall, six (6) rods", "by the old stone wall"],
  ["along Brook Road 1,200.5 ft", "along Brook Road"],
  ["along the brook 100 feet", null],
  ["along the street about 100 feet", null],
  ["along the street", null],
  ["along the street to the bank, 100 feet", null],
])("%s runs along %s", (quote, along) => {
  expect(fixedAlong(quote)).toBe(along);
});

const documents = (...links: [kind: string, id: string, quote: string, certainty?: string][]) => ({
  documents: [
    {
      path: "deed.pdf",
      sha256: "0",
      annotations: links.map(([kind, id, quote, certainty = "direct"], at) => {
        return { id: `n${at + 1}`, page: 1, quote, certainty, target: { kind, ids: [id] } };
      }),
    },
  ],
});

/** What is said of line l1, drawn so, between monuments m1 and m2, described by these words. */
function hintOf(drawn: string, ...wordings: [quote: string, certainty?: string][]): string | undefined {
  const deed = documents(
    ...wordings.map(([quote, certainty]) => ["line", "l1", quote, certainty] as const satisfies unknown[]),
  );
  const lines = [{ id: "l1", from: "m1", to: "m2", certainty: drawn }];
  const deedmap = {
    layers: [
      { type: "lots", source: "gis", lines: [{ id: "l2" }] },
      { type: "lots", lines, monuments: [{ id: "m1" }, { id: "m2" }] },
    ],
  };
  return certaintyHints(build(sketch("A: 1900 Roe > Day", { a1: deed })), deedmap)[0]?.message;
}

test.each<[hint: RegExp, drawn: string, wordings: [quote: string, certainty?: string][]]>([
  [/^No deed in the chain describes this line yet\.$/, "certain", []],
  [/^Runs by the wall for an exact distance \(a1 n1\): /, "approximate", [["by the wall 9 rods"]]],
  [/^Runs by the wall for an exact distance \(a1 n2\): /, "certain", [["north"], ["by the wall 9 rods", "uncertain"]]],
  [/^Runs between two set monuments \(m1, m2\), and a1 n1 says /, "approximate", [["to a stake", "approximate"]]],
  [/^Drawn certain, but its best wording \(a1 n1\) is approximate\.$/, "certain", [["about north", "approximate"]]],
])("%s", (hint, drawn, wordings) => {
  expect(hintOf(drawn, ...wordings)).toMatch(hint);
});

test("a line drawn as its words are gets no hint, nor does one whose deeds say about where it runs", () => {
  expect(hintOf("certain", ["by the wall 9 rods"])).toBeUndefined();
  expect(hintOf("approximate", ["to a stake", "approximate"], ["9 rods more or less", "approximate"])).toBeUndefined();
});

test.each<[text: string, words: string | null]>([
  ["the bearings are magnetic north to the lane", "magnetic"],
  ["S 40 E (mag. 1912)", "E (mag."],
  ["bearings of mag. 1912", "mag."],
  ["N 4 W, M.N. 1890", "M.N."],
  ["surveyed by the needle", "by the needle"],
  ["on Magnetic Cove Road to Compass Point Lane", null],
  ["land of Mag Roe", null],
  ["land of M. N. Day", null],
])("compass words of %s", (text, words) => {
  expect(magneticWords(text)).toBe(words);
});

const LOTS = { type: "lots", id: "lots", monuments: [{ id: "m1" }] };
const tied = (note: string) => ({ layers: [{ ...LOTS, tie: { note } }] });

test.each<[what: string, deedmap: Fields, hints: number]>([
  ["as drawn", { layers: [LOTS] }, 1],
  ["without monuments", { layers: [{ ...LOTS, monuments: [] }] }, 0],
  ["turned", { layers: [{ ...LOTS, placement: { rotation: -12.5 } }] }, 0],
  ["fitted with a turn", { geo: { method: "fit", rotation: 3 }, layers: [LOTS] }, 0],
  ["fitted with next to no turn", { geo: { method: "fit", rotation: 0.4 }, layers: [LOTS] }, 1],
  ["beside a deed turned by its variation", { layers: [LOTS, { type: "descdraw", variation: "12 W" }] }, 0],
  ["beside a deed with no variation", { layers: [LOTS, { type: "descdraw", variation: "0.0" }] }, 1],
  ["with a small declination", tied("declination 0° 15' E"), 0],
  ["with one called small", tied("Declination: then less than half a degree"), 0],
  ["with a greater one", tied("declination 0° 45' W"), 1],
  ["with half a degree", tied("declination 0.5"), 1],
  ["with whole degrees", tied("declination 12° 0' W"), 1],
  ["with none", tied("declination none noted"), 1],
])("lots %s, their deeds by the compass", (_, deedmap, hints) => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry", {
    a1: { description: "N 4 E by the compass" },
    a2: { description: "magnetic", status: "missing" },
  });
  expect(magneticBasis(doc, deedmap)).toHaveLength(hints);
});

test("a compass note on the map counts as a deed's words do", () => {
  const deedmap = { layers: [{ ...LOTS, note: "Bearings by compass." }] };
  expect(magneticBasis(sketch("A: 1900 Roe > Day"), deedmap)).toMatchObject([
    { event: "the lots layer lots's note", words: "by compass" },
  ]);
});

/** A deed that links lot A with so many lines. */
const calls = (count: number) =>
  documents(
    ["parcel", "A", "the lot"],
    ...Array.from({ length: count }, (_, at) => ["line", `l${at}`, "north"] as [string, string, string]),
  );

test.each([
  [1, 2, 0],
  [1, 3, 1],
  [2, 4, 0],
  [0, 3, 1],
])("a deed with %i calls linked beside one with %i", (few, many, hints) => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry", { a1: calls(few), a2: calls(many) });
  expect(partialDeeds(doc).map(({ event, fullest }) => [event, fullest])).toEqual(hints ? [["a1", "a2"]] : []);
});

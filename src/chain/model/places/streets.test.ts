import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainDoc, EventNode, Fields } from "../../types";
import { build } from "../graph";
import { lotSideConflicts, lotSideProblem, lotSideStreet, lotSides, lotSideWords } from "./lot-sides";
import { landConflicts, lineTieOf, unreadDeed, whereLand } from "./streets";

/** "elm road east, oak street": the streets that words name, with the side of each that the land lies on. */
function place(words: string): string {
  const { sides, streets } = whereLand(words);
  return [...new Set([...sides.keys(), ...streets])]
    .map((street) => (sides.has(street) ? `${street} ${sides.get(street)}` : street))
    .join(", ");
}

test.each([
  ["on the easterly side of Elm Road", "elm road east"],
  ["on the South side-line of said Elm Road", "elm road"],
  ["on the southern sideline of\nsaid Elm Road", "elm road south"],
  ["bounded westerly by Elm Road", "elm road east"],
  ["having a frontage northerly on the Pine Hill Rd.", "pinehill road south"],
  ["fronting easterly on Elm Road, being on the east side of Elm Road", "elm road east"],
  ["on the west side of Elm Road and the north side of Oak Street", "elm road west, oak street north"],
  ["ON THE NORTH SIDE OF ELM ROAD", "elm road north"],
  ["on the north side of Elm Road. Also land by Oak Ct.", "elm road north"],
  ["bounded southerly by Elm Road; excepting Wm. Ash's lot on the southerly side of Elm Road", "elm road north"],
  ["with all easements thereto belonging, situated on the easterly side of Elm Road", "elm road east"],
  ["with all easements, except one, situated on the easterly side of Elm Road", "elm road"],
  ["subject to a right of way to Howe, lying on the easterly side of Elm Road", "elm road"],
  ["on the north side of Elm Road, the lot on the south side of Elm Road being excepted", "elm road"],
  ["one lot on the north side of Elm Road, one on the south side of Elm Road", "elm road"],
  ["on the north side of Elm Road. A second parcel, bounded northerly by Elm Road", "elm road"],
  ["on the north side of Elm Road, and another lot on the south side of said road", "elm road"],
  ["on the north side of Elm Road, and another lot on the opposite side of the road", "elm road"],
  ["on the north side of said Street, then by the New Road", ""],
  ["the road to Elm, near Town Road", ""],
])("'%s' lies at %s", (words, expected) => {
  expect(place(words)).toBe(expected);
});

test.each([
  ["Mt. Vernon St.", "mountvernon street"],
  ["Pinehill Road", "pinehill road"],
  ["Pine Hill Rd", "pinehill road"],
  ["N. Elm St", "northelm street"],
  ["S Elm Road", "southelm road"],
  ["St. Ann Road", "saintann road"],
  ["On St. Mark Road", "saintmark road"],
  ["O'Brien Ave.", "obrien avenue"],
  ["Elm", ""],
])("every spelling of a street gives one key: %s", (street, key) => {
  expect(lotSideStreet(street)).toBe(key);
});

test("a street's short form ends its own name, and begins no saint's", () => {
  expect([...whereLand("from Oak St. Pine Street").names.values()]).toEqual(["Oak Street", "Pine Street"]);
});

test("a lot's own side is read when it says a street and a side, the last one standing", () => {
  expect(lotSideProblem([])).toBe(`A lot's side should be { "street", "side", "source" }; it is ignored.`);
  expect(lotSideProblem({ street: "Elm Road", side: "up" })).toBe(
    `Its side "up" isn't east, west, north or south; it is ignored.`,
  );
  expect(lotSideProblem({ street: "Elm", side: "east" })).toBe(
    `Its street "Elm" isn't a street's name ("Oak Road"); it is ignored.`,
  );
  const sides = [{ street: "Elm Rd", side: "east", source: "card" }, null, { street: "Elm Road", side: "west" }];
  expect([...lotSides({ id: "A", name: "A", sides } as never)]).toEqual([
    ["elm road", { side: "west", source: "", name: "Elm Road" }],
  ]);
});

test("a deed whose words lie across the street from its lot is told", () => {
  const doc = sketch("12: 1900 Roe > Day; 1910 Day > Fry; 1920 Fry > Poe", {
    "12": { sides: [{ street: "Elm Rd.", side: "west", source: "gis" }] },
    "121": { description: "on the east side of Elm Road", status: "missing" },
    "122": { notes: "on the east side of Elm Road" },
    "123": { description: "on the west side of Elm Road", notes: "Searched: his lot on the east side of Elm Road" },
  });
  doc.events.push(null as never);
  const conflicts = lotSideConflicts(doc, "12");
  expect(conflicts.map((conflict) => lotSideWords(conflict, "12"))).toEqual([
    "122 puts its land on the east side of Elm Road, and lot 12 is on the west side (its GIS)",
  ]);
});

test("lots across a street from each other are not one land", () => {
  const conflictsOf = (name: string, words: string) => {
    const doc: ChainDoc = sketch("A: 1900 Roe > Day\nB: 1890 Poe > Fry; 1895 Fry > Roe", {
      A: { name: "10 Elm Road" },
      B: { name },
      a1: { description: "on the north side of Elm Road" },
      b2: { description: words },
    });
    const { lines } = build(doc);
    const [a, b] = [lines.get("A")!, lines.get("B")!];
    return landConflicts(a.events[0]!, a, b, doc);
  };
  expect(conflictsOf("15 Elm Rd.", "facing northerly on Elm Rd.")).toEqual({
    conflicts: ["a1 is on the north side of Elm Road, b2 on B is on the south side"],
    parity: true,
  });
  expect(conflictsOf("12 Elm Road", "on Elm Road")).toEqual({ conflicts: [], parity: false });
  expect(conflictsOf("15 Oak Road", "")).toEqual({ conflicts: [], parity: false });
});

test.each([
  [
    { tie: "order:o-7", why: " as  asked " },
    { order: "o-7", why: "as asked" },
  ],
  [{ tie: "e7" }, { event: "e7" }],
  [{ tie: true, why: "w".repeat(400) }, { why: "w".repeat(300) }],
  [{ tie: true, why: " " }, null],
])("what ties a line to the job is read from %o", (fields, tie) => {
  expect(lineTieOf(fields)).toEqual(tie);
});

test("a deed is unread while its scan has no words and no land marked on it", () => {
  const unread = (more: Fields, ...kinds: string[]) => {
    const annotations = kinds.map((kind) => ({ target: { kind, ids: [] } }));
    return unreadDeed({ src: { documents: [{ path: "a.pdf", annotations }], ...more } } as unknown as EventNode);
  };
  expect(unread({}, "name")).toBe(true);
  expect(unread({}, "name", "parcel")).toBe(false);
  expect(unread({ description: "a lot" })).toBe(false);
  expect(unread({ status: "missing" })).toBe(false);
  expect(unread({ kind: "plan" })).toBe(false);
  expect(unread({ documents: [] })).toBe(false);
});

/*
 * Pins down how quoted words in deeds are checked, matched to map features and weighed against
 * each other, and what keeps a lot from being removed. Most chains come from `sketch`, which turns
 * a line of text into a document and lays extra fields over the records named by id. The checks
 * and link readers take raw values or documents, while `evidence` needs the graph from `build`.
 * Messages are compared whole and in order, so a change of wording or of the order of checks fails
 * here too.
 */
import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainDoc, Fields } from "../../types";
import { build } from "../graph";
import { checkAnnotations, evidence } from "./annotations";
import { brokenLinks } from "./broken-links";
import { lineUses } from "./line-uses";

/**
 * `more` is spread last, so it can replace the whole target. Tests of another kind pass `ids` as
 * an empty list and give their own target.
 */
const words = (id: string, quote: string, ids: string[], more: Fields = {}) => ({
  id,
  page: 1,
  quote,
  target: { kind: "line", ids },
  ...more,
});
/**
 * Puts all the annotations in one document, which is why the expected results say document 1.
 */
const documents = (...annotations: Fields[]) => ({ documents: [{ path: "deed.pdf", sha256: "0", annotations }] });

/**
 * Raises no issue as it stands. The rows below spread it and spoil one part, so what is reported
 * comes from that part.
 */
const WHOLE = { id: "n1", page: 1, quote: "a stake", target: { kind: "monument", ids: ["m1"] } };

// An empty `rects` list stands in for a quote in the first row. Entries without a usable id are
// called by their place from 1, but "a b" by its own bad text. A missing kind ends the check of
// the target, so the empty id beside it goes unreported; an unknown kind only warns, and the ids
// are still checked.
test.each<[what: string, annotations: unknown, issues: string[]]>([
  ["whole", [WHOLE, { ...WHOLE, id: 2, quote: undefined, rects: [] }], []],
  ["no list", {}, ['error d: "annotations" must be a list.']],
  [
    "without ids",
    [null, { ...WHOLE, id: "" }, { ...WHOLE, id: "a b" }],
    ["1", "2", "a b"].map((id) => `error d annotation ${id}: Annotation ids are letters, digits, - or _.`),
  ],
  ["one id for two", [WHOLE, WHOLE], ["error d annotation n1: Duplicate annotation id."]],
  [
    "nowhere on the page",
    [{ ...WHOLE, page: "1", quote: " " }],
    [
      'error d annotation n1: "page" must be a page number (1 or more).',
      'error d annotation n1: Needs the exact "quote" from the page (or "rects" for a scan with no text).',
    ],
  ],
  [
    "odd boxes and certainty",
    [{ ...WHOLE, rects: [[0, 0, 1]], certainty: "sure" }],
    [
      'warning d annotation n1: "rects" should be a list of [x0, y0, x1, y1] boxes (fractions of the page); they are ignored.',
      'warning d annotation n1: Unknown certainty "sure" (known: direct, approximate, uncertain).',
    ],
  ],
  [
    "no kind",
    [{ ...WHOLE, target: { ids: [""] } }],
    ["error d annotation n1: target.kind must be monument, line, parcel, name."],
  ],
  [
    "a newer kind without ids",
    [{ ...WHOLE, target: { kind: "well", ids: [""] } }],
    [
      'warning d annotation n1: Unknown target kind "well" (known: monument, line, parcel, name); kept as it is.',
      "error d annotation n1: target.ids must list the map feature ids.",
    ],
  ],
])("annotations: %s", (_, annotations, expected) => {
  const issues: string[] = [];
  // The level goes into the text, so one list shows both severities in the order they were told.
  const tell = (level: string) => (ref: string, message: string) => void issues.push(`${level} ${ref}: ${message}`);
  checkAnnotations(annotations, "d", tell("error"), tell("warning"));
  expect(issues).toEqual(expected);
});

/**
 * Holds odd entries on purpose: a lot without a line, a null boundary line, and "l9" in a layer
 * that isn't of lots.
 */
const MAP = {
  title: "Elm Road",
  layers: [
    { type: "lots", name: "Town parcels", source: "gis", monuments: [{ id: "m1" }], lots: [{ line: "A" }, {}] },
    { type: "descdraw", lines: [{ id: "l9" }] },
    { type: "lots", lines: [{ id: "l1" }, null] },
  ],
};

// "l1" is found in the third layer, but "l9" is drawn only in the `descdraw` layer and so counts
// as lost. "x" is on no layer either, yet gives nothing, as the kind "name" has no set of features
// to be looked up in.
test("words that name what the map lacks are broken links; a person's name never is", () => {
  const doc = sketch("A: 1900 Roe > Day", {
    a1: documents(
      words("n1", "north", ["l1", "l9"]),
      words("n2", "a stake", [], { target: { kind: "monument", ids: ["m1", "m2"] } }),
      words("n3", "Roe", [], { target: { kind: "name", ids: ["x"], role: "grantor" } }),
    ),
  });
  expect(brokenLinks(doc, MAP)).toEqual([
    { event: "a1", document: 1, annotation: "n1", kind: "line", id: "l9" },
    { event: "a1", document: 1, annotation: "n2", kind: "monument", id: "m2" },
  ]);
});

// Lot A's own `sides` names A in the first row and is no reason, as a lot's own line is passed
// over. Six instruments show five ids and an ellipsis. Reasons come in a fixed order: its
// instruments, side notes, listings, other lines, then events with their documents.
test.each<[what: string, doc: ChainDoc, reasons: string[]]>([
  ["nothing", sketch("A:\nB: 1900 Roe > Day", { A: { sides: ["A"] } }), []],
  [
    "its instruments",
    sketch("A: 1900 Roe > Day; 1901 Day > X; 1902 X > Y; 1903 Y > Z; 1904 Z > W; 1905 W > V"),
    ["it has 6 instruments (a1, a2, a3, a4, a5…)"],
  ],
  [
    "side notes, listings, lots and deeds",
    {
      ...sketch("A:\nB from A: 1900 Roe > Day", {
        b1: { merges: ["A"], ...documents(words("n1", "the lot", [], { target: { kind: "parcel", ids: ["A"] } })) },
      }),
      asides: [{ id: "x1", about: "A" }],
      current_listings: [{ id: "c1", line: "A", event: "b1" }],
    },
    [
      "side note x1 is about it",
      "current listing c1 is about it",
      "line B splits from it",
      "instrument b1 merges it",
      "instrument b1 document 1 annotation n1 links its words to it",
    ],
  ],
  [
    "a newer version's fields, at any depth",
    sketch("A:\nB: 1900 Roe > Day", {
      B: { ended: { date: "1950", heirs: { to: ["A"] } } },
      b1: {
        whole: ["A"],
        ...documents(words("n1", "a well", [], { target: { kind: "well", ids: ["A"], near: "A" } })),
      },
    }),
    [
      `line B's end's "heirs", a field this version of Corvane doesn't know, names it`,
      `instrument b1's "whole", a field this version of Corvane doesn't know, names it`,
      `instrument b1 document 1 annotation n1's target's "near", a field this version of Corvane doesn't know, names it`,
      `instrument b1 document 1 annotation n1, of a kind this version of Corvane doesn't know ("well"), names it`,
    ],
  ],
])("a lot is kept by %s", (_, doc, reasons) => {
  expect(lineUses(doc, "A")).toEqual(reasons);
});

test("a lot drawn on the map is kept, also by the town's own parcels", () => {
  // Without a name passed in, the map goes by its title; the next call shows that a given name
  // wins.
  expect(lineUses(sketch("A:"), "A", MAP)).toEqual(['the map "Elm Road" still draws it (layer "Town parcels")']);
  expect(lineUses(sketch("A:"), "A", MAP, "Elm")[0]).toMatch(/^the map "Elm"/);
});

test("a lot called like another lot's deed can go, though that deed is named", () => {
  // The first deed of lot 7-1 gets the id 7-11, which is a lot here too. Each mention below sits
  // in a field that names deeds.
  const doc: ChainDoc = {
    ...sketch("7-1: 1900 Roe > Day\n7-2 from 7-1:\n7-11:", {
      "7-2": { at: "7-11", tie: { event: "7-11" } },
      "7-11": { draw: { same_as: "7-11" } },
    }),
    current_listings: [{ line: "7-1", event: "7-11" }],
  };
  expect(lineUses(doc, "7-11")).toEqual([]);
  // Within `tie` only `event` names a deed. The same text under `order` means the lot, so one
  // reason appears.
  doc.lines[1]!.tie!.order = "7-11";
  expect(lineUses(doc, "7-11")).toHaveLength(1);
  doc.events[0]!.id = "d1"; // now nothing but the lot is called so
  expect(lineUses(doc, "7-11")).toHaveLength(3);
});

/** Which of two wordings is the best: the older deed's "n1" or the newer one's "n2". */
const bestOf = (older: Fields, newer: Fields) => {
  // a1 is the deed of 1900 and a2 that of 1910, so "n2" wins when nothing but age differs.
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry", { a1: documents(older), a2: documents(newer) });
  return evidence(build(doc), "line", "l1").best?.annotation;
};

// Each row ties on the tests before its own. In the first three the older deed wins, which shows
// that certainty, figures and a lone target each outweigh age; in the last only age is left.
test.each<[why: string, older: Fields, newer: Fields, best: string]>([
  [
    "more definite",
    words("n1", "by the wall", ["l1"]),
    words("n2", "99 feet", ["l1"], { certainty: "approximate" }),
    "n1",
  ],
  ["with a figure", words("n1", "99 feet", ["l1"]), words("n2", "by the wall", ["l1"]), "n1"],
  ["for this line alone", words("n1", "99 feet", ["l1"]), words("n2", "99 feet", ["l1", "l2"]), "n1"],
  ["the newer", words("n1", "99 feet", ["l1"]), words("n2", "98 feet", ["l1"]), "n2"],
])("the best of two wordings is the one %s", (_, older, newer, best) => {
  expect(bestOf(older, newer)).toBe(best);
});

test("the original wording is the oldest deed's, whatever the file's order", () => {
  // Ids follow the order of the text, so a1 is the deed of 1910 and a2 that of 1900.
  const doc = sketch("A: 1910 Day > Fry; 1900 Roe > Day", {
    a1: documents(words("n1", "99 feet", ["l1"])),
    a2: documents(words("n2", "six rods", ["l1"]), words("n3", "to the wall", ["l1"])),
  });
  const graph = build(doc);
  const { original, all } = evidence(graph, "line", "l1");
  // "n2" and "n3" are of one deed and keep their order in its document; "n1" comes last, being of
  // the later deed.
  expect([original?.quote, all.map(({ annotation }) => annotation)]).toEqual(["six rods", ["n2", "n3", "n1"]]);
  // The same id under another kind is another feature: it has no words, and gets nulls and an
  // empty list.
  expect(evidence(graph, "monument", "l1")).toEqual({
    kind: "monument",
    id: "l1",
    original: null,
    best: null,
    all: [],
  });
});

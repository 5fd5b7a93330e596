import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { type FromOutside, sketch } from "../sketch.fixture";
import type { ChainDoc, Fields } from "../types";
import { SETTLE_WRITE } from "./finish";

const Chain = await loadChainEditing();
const ops = Chain.ops as FromOutside;

const why = "it conveys nothing";
const name = { kind: "name", role: "grantor", ids: ["a2"] };
const parked = "Meeting parked: Book 103 Page 1 (open: why; waiting on: more)";

/** Frozen through and through: whoever writes into it fails. Changed chains share what they didn't change. */
function frozen<T>(value: T): T {
  if (typeof value === "object" && value !== null) Object.values(Object.freeze(value)).forEach(frozen);
  return value;
}

const chain: ChainDoc = frozen({
  ...sketch("A: 1900 Roe > Day; 1910 Day > Fry; 1920 Fry > Orr\nB: 1905 Poe > Lee\nC:", {
    a1: {
      notes: parked,
      documents: [{ path: "a.pdf", annotations: [{ id: "n1", page: 1, quote: "Day", target: name }] }],
    },
    a3: { notes: "read", note_by: { [Chain.noteKey("read")]: "user" }, old_style: { signed: "1919" } },
    A: { sides: [{ street: "Elm Road", side: "west", source: "gis" }], ended: { date: "1950" } },
  }),
  asides: [{ id: "x1", about: "A", date: "1911", instrument: { book: "9", page: "9" }, why }],
  lot_names: [{ members: ["A", "C"], name: "Both" }],
});

const meeting = { lot: "A", held_by: "b1" };
const deed = { date: "1930", grantor: "Lee", grantee: "Ames" };
const changes: [op: keyof FromOutside, fields: Fields][] = [
  ["target", { target: "A" }],
  ["add", { ...deed, line: "B", book: "103", page: "1" }],
  ["split", { ...deed, from: "B", new: "D", after: "B" }],
  ["merge", { into: "A", from: "B", event: "a3" }],
  ["merge", { ...deed, into: "A", from: "B" }],
  ["amend", { event: "a3", add_note: "more", book: "7", signed: "1920", clear: "grantee" }],
  ["order", { event: "a3", before: "a3b" }],
  ["remove", { event: "a2" }],
  ["aside", { event: "a2", why }],
  ["unaside", { aside: "x1", line: "A" }],
  ["asideFile", { book: "101", page: "1", why, date: "1912", number: "4" }],
  ["asideFile", { id: "x1", number: "4", old_style: { date: "1911" } }],
  ["asideAttach", { aside: "x1", document: { path: "x.pdf" } }],
  ["lineAdd", { id: "D" }],
  ["lineNote", { id: "A", add_note: "wet" }],
  ["lineSide", { id: "A", street: "Elm Road", side: "east", source: "card" }],
  ["lineRename", { id: "A", name: "Home farm" }],
  ["lotName", { members: ["A", "C"], name: "" }],
  ["lineMove", { id: "C", before: "A" }],
  ["lineEnd", { id: "A", reason: "flooded" }],
  ["lineRemove", { id: "C" }],
  ["attach", { event: "a1", document: { path: "a.pdf", watermarked: false } }],
  ["detach", { event: "a1" }],
  ["annotate", { event: "a1", annotation: { id: "n1", page: 2, quote: "Day", target: name } }],
  ["unannotate", { event: "a1" }],
  ["revert", { to: chain }],
  ["notException", { event: "a1", words: "the barn lot", why: "a rule of law", by: "user" }],
  ["rebase", { id: "C", onto: "A" }],
  ["ruleOut", { ...meeting, why: "other land" }],
  ["park", { ...meeting, why: "two plans", needs: "the plan" }],
  ["setAside", { ...meeting, needs: "read the plan" }],
  ["reopenMeeting", meeting],
  ["join", { event: "b1", lines: "A" }],
  ["markCurrent", { line: "B", event: "b1", kind: "gis", source: "GIS", read: "2026-01-05", by: "user" }],
  [
    "record",
    {
      list: "recitals",
      entry: { event: "a2", key: "100/1", citation: "Book 100 Page 1", page: 2, quote: "being the same premises" },
      __settling: SETTLE_WRITE,
    },
  ],
];

test.each(changes)("%s leaves the chain it was given as it was", (op, fields) => {
  const given = op === "order" ? sameDay() : chain;
  const { doc } = ops[op](given, frozen(fields));
  expect(doc.rev).toBe(2);
  expect(Chain.validate(doc).ok).toBe(true);
});

const sameDay = () => frozen({ ...chain, events: [...chain.events, { ...chain.events[2]!, id: "a3b", notes: "" }] });

test("a field that holds something odd stops no change", () => {
  const odd = { toString: 1 }; // As text it throws, unless it is read with care.
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry\nB: 1900 Roe > Day; 1920 Day > Poe", {
    A: { name: odd },
    B: { name: odd },
    a1: { instrument: { book: odd, page: odd }, grantor: odd, grantee: odd, notes: odd, status: odd },
    b1: { documents: [{ path: "a.pdf", pages: odd, label: odd }] },
  });
  const annotation = { page: 1, quote: "a stone", target: { kind: "monument", ids: ["M1"] } };
  const odds: typeof changes = [
    ["amend", { event: "a1", number: "7" }],
    ["annotate", { event: "b1", annotation }],
    ["join", { event: "a1", lines: "B" }],
    ["lineRename", { id: "A", name: "Lot 1" }],
    ["lotName", { members: ["A", "B"], name: "Farm" }],
  ];
  for (const [op, fields] of odds) expect(() => ops[op](doc, fields), op).not.toThrow();
});

test.each<[op: keyof FromOutside, fields: Fields]>([
  [
    "add",
    { ...deed, line: "A", merges: ["B"], instrument: { book: "7" }, shares: [{ name: "Ames" }, { name: "Lee" }] },
  ],
  [
    "amend",
    { event: "b1", interest: { holder: "Poe", share: "1/2" }, old_style: { signed: "1699" }, clear: ["notes"] },
  ],
  ["lotName", { members: ["A", "B"], name: "Farm" }],
  ["attach", { event: "a1", document: { path: "b.pdf" } }],
  ["annotate", { event: "a1", annotation: { page: 1, quote: "Day", target: name } }],
])("%s takes records and lists as JSON text, too, as a command line brings them", (op, fields) => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry\nB: 1905 Poe > Lee", {
    a1: { documents: [{ path: "a.pdf" }] },
  });
  const asText = Object.entries(fields).map(([key, value]) => [
    key,
    typeof value === "object" ? JSON.stringify(value) : value,
  ]);
  const changed = (given: Fields) => JSON.stringify(ops[op](doc, given).doc).replace(/"[\d-]+T[\d:.]+Z"/g, '"now"');
  expect(changed(Object.fromEntries(asText))).toBe(changed(fields));
});

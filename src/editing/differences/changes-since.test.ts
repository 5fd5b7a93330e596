import { expect, test } from "vitest";
import { loadChainEditing } from "../../chain";
import type { FromOutside } from "../../chain/sketch.fixture";
import type { ChainDoc, Fields, FieldsOf } from "../../chain/types";
import { deeds, words } from "../../workspace/deeds.fixture";
import { changesSince } from "./changes-since";
import { lookOf, withLook } from "./look";

const Chain = await loadChainEditing();

const lane = { key: "x1", kind: "exception", words: "the old lane" };
const START = deeds({ "D1 1950": [[{ ...words("n1", "line", "l1"), certainty: "direct" }]], "D2 1960": [] });
START.events[0]!.exceptions = [lane];
START.events[0]!.documents![0]!.sha256 = "abcdef";
START.lines.push({ id: "L2", name: "2" });

type Made = [op: keyof FromOutside, fields: Fields];

const after = (...changes: Made[]): ChainDoc =>
  changes.reduce((doc, [op, fields]) => (Chain.ops as FromOutside)[op](doc, fields).doc, START);

/** What the user is asked about, for a change begun before Merro's. */
function asked(doc: ChainDoc, op: keyof FromOutside, fields: Fields): string[] {
  const since = changesSince(lookOf(op, fields as never, START), doc);
  return since.gone === null ? since.changes.map(({ what, was, now }) => `${what}: ${was} > ${now}`) : [since.gone];
}

const NEW_DEED: Made = ["add", { line: "L1", date: "1970", grantor: "B", grantee: "C" }];
const MARK = { event: "D1", key: "x1", words: "the old lane", why: "it was sold" };
const NOTE = { event: "D1", document: "abcdef", id: "n1" };
const reworded = (text: string) => {
  const [first, ...events] = START.events;
  return { ...START, events: [{ ...first!, exceptions: [{ ...lane, words: text }] }, ...events] };
};

test.each<[string, ChainDoc, keyof FromOutside, Fields, string[]]>([
  ["a new deed stops what rests on a lot's deeds", after(NEW_DEED), "add", { line: "L1" }, ["Lot 1, its deeds: "]],
  ["and not its renaming", after(NEW_DEED), "lineRename", { id: "L1" }, []],
  [
    "a lot renamed",
    after(["lineRename", { id: "L1", name: "1A" }]),
    "split",
    { from: "L1", after: "L1" },
    ["Lot L1: 1 > 1A"],
  ],
  [
    "a name that another lot has now",
    after(["lineRename", { id: "L1", name: "1A" }], ["lineRename", { id: "L2", name: "1" }]),
    "target",
    { target: " 1 " },
    ['The lot called "1": lot L1 > lot L2'],
  ],
  [
    "a note, and not who wrote it",
    after(["amend", { event: "D1", notes: "Read again", by: "user" }]),
    "amend",
    { event: "D1" },
    ["Instrument D1, its notes: none > Read again"],
  ],
  [
    "a deed's words, where its whole record counts",
    after(["amend", { event: "D1", description: "A new reading" }]),
    "amend",
    { event: "D1" },
    ["Instrument D1, its description: none > A new reading"],
  ],
  [
    "and not where its documents do",
    after(["amend", { event: "D1", description: "A new reading" }]),
    "attach",
    NOTE,
    [],
  ],
  [
    "the card of a deed whose words are annotated",
    after(["amend", { event: "D1", grantee: "C" }]),
    "annotate",
    { ...NOTE, annotation: {} },
    ["Instrument D1, its grantee: B > C"],
  ],
  [
    "a deed that is gone, before a lot that was renamed",
    after(["lineRename", { id: "L1", name: "1A" }], ["remove", { event: "D2" }]),
    "amend",
    { event: "D2", line: "L1" },
    ["Instrument D2 isn't in the chain of title any more."],
  ],
  [
    "an annotation that was deleted",
    after(["unannotate", NOTE]),
    "annotate",
    { ...NOTE, annotation: { id: "n1" } },
    ["The annotation you meant to change (words) isn't on D1 any more"],
  ],
  [
    "an annotation with a note more",
    after(["annotate", { ...NOTE, annotation: { ...words("n1", "line", "l1"), note: "Read" } }]),
    "unannotate",
    NOTE,
    ["The annotation on D1, its note: none > Read"],
  ],
  [
    "a document that was annotated",
    after(["annotate", { ...NOTE, annotation: { page: 1, quote: "oak", target: { kind: "monument", ids: ["m1"] } } }]),
    "detach",
    { event: "D1", sha256: "abcdef" },
    ["The document on D1, its notes: words > words; oak"],
  ],
  [
    "an exception's words, told once",
    reworded("the old\u00a0lane"),
    "notException",
    MARK,
    ["The exception in D1: the old lane > the old\u00a0lane"],
  ],
  [
    "an exception without words",
    reworded(" "),
    "notException",
    MARK,
    ["The exception you chose in D1 has no words now"],
  ],
  [
    "an exception that only its words name",
    reworded("the old\u00a0lane"),
    "notException",
    { ...MARK, key: "" },
    ['The exception you chose ("the old lane") is no longer in D1'],
  ],
  [
    "a row that shows other words than the entry's",
    START,
    "notException",
    { ...MARK, words: "the new lane" },
    ["The exception in D1: the new lane > the old lane"],
  ],
])("%s", (_, doc, op, fields, rows) => {
  expect(asked(doc, op, fields)).toEqual(rows.map((row) => expect.stringContaining(row)));
});

test("the operations are handed what was seen, and the fields stay as they were", () => {
  const fields = { ...MARK, also: [{ event: "D2", words: "the old lane" }] };
  const seen = { had: true, words: "the old lane" };
  const also = [{ event: "D2", words: "the old lane", seen: { had: false } }];
  expect(withLook(fields, lookOf("notException", fields, START), Chain)).toEqual({ ...fields, seen, also });
  const made = withLook<FieldsOf<"unannotate">>(NOTE, lookOf("unannotate", NOTE, START), Chain);
  expect(made.seen).toEqual({ had: true, sig: expect.stringContaining('"id":"n1"'), quote: "words", note: "" });
  expect([fields.also[0], NOTE]).toEqual([{ event: "D2", words: "the old lane" }, { ...NOTE }]);
  expect(Chain.ops.unannotate(START, made).summary).toBe("Removed 1 annotation(s) from D1");
});

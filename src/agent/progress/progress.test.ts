import { afterEach, expect, test, vi } from "vitest";
import { loadChainEditing } from "../../chain";
import type { FromOutside } from "../../chain/sketch.fixture";
import type { ChainDoc, Fields } from "../../chain/types";
import type { MapDoc } from "../../deedmap/types";
import type { ReplyMessage, ReplyStep } from "../reply/types";
import { MerroProgress } from "./progress";
import { MerroWorking } from "./working";

const { snapshot, begin, observe, summary, labelOf } = MerroProgress;

afterEach(() => void vi.useRealTimers());

const reply = (fields: Partial<ReplyMessage> = {}): ReplyMessage => ({ role: "merro", content: "", at: 0, ...fields });

/** "100 missing", "200 filed +2": a deed by its book, and how many documents it has. */
function project(deeds: string, lines = 0) {
  const events = deeds.split(", ").map((deed) => {
    const [book, status, docs = "0"] = deed.split(" ");
    const documents = Array.from({ length: Number(docs) }, (_, n) => ({ path: `${n}.pdf` }));
    return {
      id: `b${book}`,
      line: "L1",
      date: "1984-05-01",
      kind: "transfer",
      instrument: { book },
      status,
      documents,
    };
  });
  const chain = { chain: "0.1", title: "Lot 14", rev: 0, lines: [{ id: "L1", name: "Lot 14" }], events, revisions: [] };
  const map = { layers: [{ type: "lots", lines: Array(lines).fill({}) }, { type: "pdf" }] };
  return snapshot(chain as unknown as ChainDoc, map as unknown as MapDoc);
}
const found = ({ prog }: ReplyMessage) => prog!.found.map(({ kind, id }) => `${kind} ${id ?? ""}`.trim());

test("each result is found once, however often the project is read again", () => {
  const message = reply();
  begin(message, snapshot(null, null));
  expect(observe(message, project("100 unreviewed, 90 missing"))).toBe(true);
  expect(observe(message, project("100 unreviewed, 90 missing"))).toBe(false);
  observe(message, project("100 verified 1, 90 unreviewed"));
  observe(message, project("100 verified 1"));
  observe(message, project("100 verified 1, 90 unreviewed"));
  observe(message, project("100 verified 2, 90 unreviewed 1"));
  expect(found(message)).toEqual(["start", "filed b100", "next b90", "filed b90"]);
  expect(observe(message, project("100 verified 2, 90 unreviewed 1", 3))).toBe(true);
  expect(summary(message)).toEqual({ filed: 2, drawn: 3, toFind: 0, inHand: 2, years: [1984, 1984], started: true });
});

test("a deed in hand that gains a document is found; what a full storage forgot is not", () => {
  const message = reply();
  begin(message, project("100 unreviewed", 5));
  observe(message, project("100 unreviewed 1", 5));
  expect(found(message)).toEqual(["filed b100"]);
  message.prog!.last = null;
  expect(observe(message, project("100 unreviewed 1, 90 unreviewed, 80 missing", 7))).toBe(false);
  expect(found(message)).toEqual(["filed b100"]);
  expect(summary(message)?.drawn).toBe(2);
});

test("what the owner does by hand while the agent works is no work of the agent's", async () => {
  const { ops } = await loadChainEditing();
  vi.useFakeTimers();
  const deed = { line: "L1", date: "1984-05-01", kind: "transfer" };
  const document = { path: "1.pdf" };
  const looks: [told: string, ...changes: [op: "add" | "amend" | "attach", fields: Fields][]][] = [
    ["", ["add", { ...deed, id: "typed", by: "user" }]],
    ["next owed", ["add", { ...deed, id: "owed", status: "missing" }]],
    ["", ["amend", { event: "owed", status: "unreviewed", by: "user" }]],
    ["filed found", ["add", { ...deed, id: "theirs", by: "user" }], ["add", { ...deed, id: "found" }]],
    ["", ["attach", { event: "found", document, by: "user" }]],
    ["filed typed", ["attach", { event: "typed", document }]],
  ];
  let { doc } = ops.lineAdd(ops.init!({ title: "Lot 14" }).doc, { id: "L1" });
  const message = reply();
  begin(message, snapshot(doc, null));
  for (const [told, ...changes] of looks) {
    for (const [op, fields] of changes) {
      vi.advanceTimersByTime(1000);
      doc = (ops as FromOutside)[op](doc, fields).doc;
    }
    const before = found(message).length;
    observe(message, snapshot(doc, null));
    expect(found(message).slice(before).join()).toBe(told);
  }
});

test.each([
  [
    {
      instrument: { book: "100", page: "10", recorded: "1991-02-03" },
      grantor: "Ann Howe and Ed Howe",
      grantee: "N. Quist, Jr.",
    },
    "Book 100, Page 10 · Ann Howe to N. Quist · 1991",
  ],
  [{ instrument: { type: "Will" }, grantee: "Alexander Land", date: "1890-01" }, "Will · Alexander Land · 1890"],
  [{ date: "about 1800" }, "Instrument"],
])("a deed reads in one line: %#", (event, line) => {
  expect(labelOf(event as Parameters<typeof labelOf>[0])).toBe(line);
});

const step = (kind: string, text: string, status = "running"): ReplyStep => ({ id: text, kind, text, status });

test.each([
  [[step("search", "Merro is looking for deeds...")], "search Looking for deeds"],
  [[step("read", "Reading"), step("draw", "Drawn", "completed"), step("draw", "")], "read Reading"],
  [[step("record", "…")], "record Recording the chain of title"],
  [[step("constructor", "Counting")], "think Counting"],
  [[], "think Thinking"],
])("the newest running step is shown: %#", (steps, shown) => {
  const { kind, label } = MerroWorking.kindOf(reply({ steps }));
  expect(`${kind} ${label}`).toBe(shown);
});

test("a step that has ended shows a moment longer, unless the line dropped", () => {
  vi.useFakeTimers();
  const message = reply({ steps: [step("search", "Searching")] });
  const kind = () => MerroWorking.current(message).kind;
  expect(kind()).toBe("search");
  message.steps = [];
  vi.advanceTimersByTime(1400);
  expect(kind()).toBe("search");
  vi.advanceTimersByTime(100);
  expect(kind()).toBe("think");
  message.steps = [step("read", "Reading")];
  expect(kind()).toBe("read");
  message.recovering = true;
  expect(MerroWorking.current(message).label).toBe("Still working");
  Object.assign(message, { recovering: false, steps: [] });
  expect(kind()).toBe("think");
});

import { expect, test } from "vitest";
import { stepsOf } from "../../base/steps.fixture";
import { sketch } from "../sketch.fixture";
import type { ChainDoc, EventRecord, Fields } from "../types";
import { keyToDate } from "./dates";
import { sameDayOrder } from "./day-order";
import { build, validate } from "./graph";

const issuesOf = (doc: unknown) => build(doc).issues.map(({ level, ref, message }) => `${level} ${ref}: ${message}`);

test("what is no chain gives issues and an empty graph", () => {
  for (const doc of [null, 7, "chain"]) expect(issuesOf(doc)).toEqual(["error null: Not a JSON object."]);
  expect(issuesOf([])).toEqual([
    'error null: Not a chain of title (needs "chain": "0.1").',
    'error null: "lines" must be a list.',
    'error null: "events" must be a list.',
  ]);
  expect(issuesOf({ chain: "0.4", lines: [], events: [], revisions: {}, rev: 1.5, target: " " })).toHaveLength(3);
});

test("a newer version's chain is read, not changed", () => {
  const graph = build({ ...sketch("A: 1900 Roe > Day"), chain: "1.0" });
  expect([graph.readOnly, graph.events.size, validate(graph.doc).ok]).toEqual([true, 1, true]);
  expect(graph.issues[0]!.message).toContain("(format 1.0)");
});

const deed = (fields: Fields) => ({ id: "a", line: "A", date: "1900", ...fields }) as EventRecord;

test.each([
  ["its order", { order: 1, instrument: { number: "9" } }, { order: 2, instrument: { number: "1" } }],
  ["having an order", { order: 5 }, { order: 0, instrument: { number: "1" } }],
  ["the number's value", { instrument: { number: "A-9" } }, { instrument: { number: "A-10" } }],
  ["the page in one book", { instrument: { book: " 7", page: "9v" } }, { instrument: { book: "7", page: 10 } }],
])("among one day's instruments %s says which goes first", (_, first, second) => {
  expect(sameDayOrder(deed(first), deed(second))).toBeLessThan(0);
  expect(sameDayOrder(deed(second), deed(first))).toBeGreaterThan(0);
});

test("pages of two books, and numbers alike but for zeros, tell nothing apart", () => {
  const inBook = (book: string, page: string, number?: string) => deed({ instrument: { book, page, number } });
  expect(sameDayOrder(inBook("7", "1"), inBook("8", "2"))).toBe(0);
  expect(sameDayOrder(inBook("7", "1", "07"), inBook("7", "2", "7"))).toBe(0);
});

test("a year and its first day are one date, ranked over the whole chain", () => {
  const { lines, events } = build(
    sketch("A: 1951-01-01 Roe > Day; 1951 Day > Fry; 1950 Poe > Roe\nB: 1951-01 Ash > Elm", { a2: { order: 1 } }),
  );
  expect(lines.get("A")!.events.map((event) => event.id)).toEqual(["a3", "a2", "a1"]);
  expect([...events.values()].map((event) => [event.id, event.seq, event.fileSeq])).toEqual([
    ["a1", 2, 0],
    ["a2", 1, 1],
    ["a3", 0, 2],
    ["b1", 3, 3],
  ]);
});

test("an instrument found after its day was put in order goes where its page puts it", () => {
  const dayOf = (...pages: [page: string, order?: number][]) => {
    const more = pages.map(([page, order], at) => [`a${at + 1}`, { order, instrument: { book: "7", page } }]);
    const rows = `A: ${pages.map(() => "1900 Roe > Day").join("; ")}`;
    const { events } = build(sketch(rows, Object.fromEntries(more))).lines.get("A")!;
    return events.map(({ src }) => src.instrument!.page).join(" ");
  };
  expect(dayOf(["10", 1], ["20", 2], ["17"], ["15"], ["30"])).toBe("10 15 17 20 30");
  expect(dayOf(["20", 1], ["10", 2], ["15"])).toBe("20 10 15"); // someone knew better than the pages
});

test.each([
  [
    "the same-day deed to the new lot's grantor",
    "1900 Roe > Day; 1910 Day > Fry; 1910 Day > Poe; 1910 Poe > Ash",
    "a3",
  ],
  ["the owner before that day", "1900 Roe > Fry; 1910 Fry > Ash", "a1"],
  ["the same-day deed filed before it", "1900 Roe > Day; 1910 Day > Elm", "a2"],
  ["the last deed before", "1890 Roe > Day; 1900 Day > Elm; 1911 Elm > Ash", "a2"],
])("a lot splits off at %s", (_, source, fork) => {
  const grantor = fork === "a3" ? "Poe" : "Fry";
  expect(build(sketch(`A: ${source}\nB from A: 1910 ${grantor} > Oak`)).lines.get("B")!.fork?.id).toBe(fork);
});

test("a lot carved out at a deed starts there before it has deeds of its own", () => {
  const { lines, issues } = build(sketch("A: 1900 Roe > Day\nB from A:", { B: { at: "a1" } }));
  expect(issues).toEqual([]);
  expect(lines.get("B")).toMatchObject({ start: { date: "1900", event: "a1", at: true }, fork: { id: "a1" } });
});

test("a lot that ended in the year of its last deed stood until after it", () => {
  const ended = (date: string, sold = "1950-06-03") => {
    const { lines, issues } = build(sketch(`A: ${sold} Roe > Day`, { A: { ended: { date } } }));
    return issues.length > 0 ? "refused" : keyToDate(lines.get("A")!.end!.key);
  };
  expect(["1949", "1950-05", "1950-06", "1950", "1951"].map((date) => ended(date))).toEqual([
    "refused",
    "refused",
    "1950-06-30",
    "1950-12-31",
    "1951-01-01",
  ]);
  expect(ended("1950", "1950")).toBe("1950-12-31");
});

test.each<[string, ChainDoc, string[]]>([
  [
    "splits that loop",
    sketch("A from B: 1900 Roe > Day\nB from A: 1900 Roe > Day"),
    ["error line A: Its splits loop back to itself."],
  ],
  [
    "a split from lots that loop",
    sketch("D from A: 1900 Roe > Day\nA from B: 1900 Roe > Day\nB from C: 1900 Roe > Day\nC from A: 1900 Roe > Day"),
    ["error line D: Its splits loop back to itself.", "error line A: Its splits loop back to itself."],
  ],
  [
    "splits from nowhere and from itself",
    sketch("A from C: 1900 Roe > Day\nB from B: 1900 Roe > Day"),
    ['error line A: Splits from "C", which does not exist.', "error line B: A line cannot split from itself."],
  ],
  [
    "a split before its source begins",
    sketch("A: 1900 Roe > Day\nB from A: 1890 Roe > Day"),
    [`error line B: Splits from "A" on 1890, before that line's first event (1900).`],
  ],
  [
    "a deed after its lot's end",
    sketch("A: 1995 Roe > Day\nB: 1995 Roe > Day", {
      A: { ended: { date: "1990", reason: "sold to the state" } },
      B: { ended: { date: "1990" } },
    }),
    [
      "error event a1: Dated 1995, after line A ended (1990, sold to the state).",
      "error event b1: Dated 1995, after line B ended (1990, ).",
    ],
  ],
  [
    "merges that can't be",
    sketch("A: 1900 Roe > Day; 1901 Day > Roe\nB: 1900 Roe > Day\nC: 1950 Ash > Elm\nD: 1890 Oak > Fir", {
      D: { ended: { date: "1895", reason: "" } },
      a1: { merges: ["B", "A", "C", "D", "X"] },
      a2: { merges: ["B", ""] },
    }),
    [
      'error event a2: "merges" must be a list of line ids.',
      "error event a1: A line cannot merge into itself.",
      'error event a1: Line "C" has no events on or before 1900 to merge.',
      `error event a1: Line "D" ended on 1895, so it can't also be merged.`,
      'error event a1: Merges line "X", which does not exist.',
      'error event a2: Line "B" was already merged at event a1.',
    ],
  ],
  [
    "instruments without a sound date or line",
    sketch("A: 1900 Roe > Day; x Roe > Day; x Roe > Day; 1-1 Roe > Day; 1900 Roe > Day; 1900 Roe > Day", {
      a2: { date: "" },
      a3: { date: null, old_style: { date: "1699/00-02-10" } },
      a5: { line: "Z" },
      a6: { id: 6 },
    }),
    [
      "error event a2: The instrument has no date (YYYY, YYYY-MM or YYYY-MM-DD).",
      'error event a3: No "date": its Old Style date 1699/1700-02-10 is 1700-02-20 in the New Style; set "date" to that.',
      'error event a4: Date "1-1" must be YYYY, YYYY-MM or YYYY-MM-DD.',
      'error event a5: Line "Z" does not exist.',
      "error event 6: Event ids are text: letters, digits, - or _ (up to 64).",
    ],
  ],
  [
    "carved out where it can't be",
    sketch("A: 1900 Roe > Day\nB from A: 1890 Roe > Day\nC from A:\nD:", {
      B: { from: "A", at: "a1" },
      C: { at: "b1" },
      D: { at: "a1" },
    }),
    [
      "warning line D: Line has no events yet.",
      "warning line B: Splits at a1 (1900), after its own first deed (1890); it is ignored.",
      'warning line C: Splits from "A" at b1, which is on line "B"; it is ignored.',
      'warning line D: "at" names where a lot split from another line, and this line splits from none; it is ignored.',
      `error line B: Splits from "A" on 1890, before that line's first event (1900).`,
    ],
  ],
  [
    "side notes",
    {
      ...sketch("A: 1900 Roe > Day"),
      asides: [
        { id: "A", about: "a1" },
        { id: "a1", about: "a1" },
        { id: "", about: "a1" },
        { id: "n2", about: "Z", date: "?" },
      ],
    },
    [
      "warning side note a1: Its id is used twice; it is ignored.",
      "warning side note 3: A side note needs an id (letters, digits, - or _); it is ignored.",
      `warning side note n2: It is about "Z", which the chain doesn't have.`,
      'warning side note n2: Date "?" must be YYYY, YYYY-MM or YYYY-MM-DD.',
    ],
  ],
])("issues of %s", (_, doc, issues) => {
  expect(issuesOf(doc)).toEqual(issues);
});

test("a long row of splits is walked once", () => {
  const steps = (count: number) => {
    const lots = Array.from({ length: count }, (_, at) => ({ id: `L${at}`, from: at ? `L${at - 1}` : null }));
    return stepsOf(() => build({ chain: "0.4", lines: lots.reverse(), events: [] }));
  };
  expect(steps(4000) / steps(1000)).toBeLessThan(5); // a walk from every lot takes sixteen times as many
});

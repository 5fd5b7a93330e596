import { describe, expect, test } from "vitest";
import { type FromOutside, sketch } from "../../sketch.fixture";
import type { ChainDoc, Fields } from "../../types";
import { ops as typed } from "../editor";

const ops = typed as FromOutside;

/** Each line with what it splits from and its deeds: "A from L: a2 a3". */
function drawn(doc: ChainDoc): string[] {
  return doc.lines.map(({ id, from, at }) => {
    const deeds = doc.events.filter((event) => event.line === id).map((event) => event.id);
    return `${id}${from ? ` from ${from}` : ""}${at ? ` at ${at}` : ""}: ${deeds.join(" ")}`;
  });
}
const on = (book: string, more: Fields = {}) => ({ instrument: { book, page: "1" }, ...more });
const paper = (type: string) => ({ instrument: { type } });
const COPIES = { a1: on("5"), b1: on("5") };

describe("the common land's line", () => {
  test.each<[string, string, Fields, string[], Record<string, Fields>?]>([
    [
      "is made for one deed filed on two lots",
      "A: 1900 Roe > Day; 1910 Day > Fry\nB: 1900 Roe > Day; 1920 Day > Poe",
      { event: "a1" },
      ["land-a1: a1", "A from land-a1: a2", "B from land-a1: b2"],
      COPIES,
    ],
    [
      "is made where its owner's name is written out for a later sale",
      "A: 1900 Roe > Ann Day; 1910 Ann M. Day > Fry\nB: 1920 Ann Day > Poe",
      { event: "a1", lines: "B" },
      ["land-a1: a1", "A from land-a1: a2", "B from land-a1: b1"],
    ],
    [
      "is the deed's own, where a father sells the rest after his son's part",
      "A: 1890 Lee > Al Day; 1900 Al Day > Al Day Jr.; 1910 Al M. Day > Fry\nB: 1920 Al Day Jr. > Poe",
      { event: "a2", lines: "B" },
      ["A: a1 a2 a3", "B from A at a2: b1"],
    ],
    [
      "is the lot that was left when the others were carved out",
      "A: 1900 Roe > Day\nB: 1900 Roe > Day; 1920 Day > Poe",
      { event: "b1" },
      ["A: b1", "B from A: b2"],
      COPIES,
    ],
    [
      "is the deed's own, where it has no later deed",
      "A: 1890 Lee > Roe; 1900 Roe > Day\nB: 1880 Hall > Roe; 1920 Day > Poe",
      { event: "a2", lines: "B" },
      ["A: a1 a2 b1", "B from A: b2"],
    ],
    [
      "is the deed's own, where that goes on with the deed's grantor",
      "A: 1890 Lee > Roe; 1900 Roe > Day; 1910 Roe > Fry\nB: 1920 Day > Poe",
      { event: "a2", lines: ["B"] },
      ["A: a1 a2 a3", "B from A at a2: b1"],
    ],
    [
      "is the deed's own, where its owner has mortgaged it since",
      "A: 1890 Lee > Roe; 1900 Roe > Day; 1910 Day > Bank; 1915 Bank > Day\nB: 1920 Day > Poe",
      { event: "a2", lines: "B" },
      ["A: a1 a2 a3 a4", "B from A: b1"],
      { a3: paper("Mortgage"), a4: paper("Discharge of Mortgage") },
    ],
    [
      "is the deed's own, where its grantor has mortgaged the rest",
      "A: 1890 Lee > Roe; 1900 Roe > Day; 1910 Roe > Bank\nB: 1920 Day > Poe",
      { event: "a2", lines: "B" },
      ["A: a1 a2 a3", "B from A at a2: b1"],
      { a3: paper("Mortgage") },
    ],
    [
      "is the lot that was only mortgaged, when the other was carved out",
      "A: 1900 Roe > Day; 1910 Day > Fry\nB: 1900 Roe > Day; 1905 Day > Bank",
      { event: "a1" },
      ["A from B: a2", "B: a1 b2"],
      { ...COPIES, b2: paper("Mortgage") },
    ],
    [
      "is made where one owner mortgaged each lot",
      "A: 1900 Roe > Day; 1910 Day > Bank\nB: 1900 Roe > Day; 1905 Day > Bank",
      { event: "a1" },
      ["land-a1: a1", "A from land-a1: a2", "B from land-a1: b2"],
      { ...COPIES, a2: paper("Mortgage"), b2: paper("Mortgage") },
    ],
    [
      "is made where its owner gave it to somebody at their death",
      "A: 1990 Roe > Ann Day; 2000 Ann Day > Sue Day\nB: 2010 Ann Day > ; 2011 Ann Day > Max Orr",
      { event: "a1", lines: "B" },
      ["land-a1: a1", "A from land-a1: a2", "B from land-a1: b1 b2"],
      { a2: paper("Transfer on death deed"), b1: paper("Death certificate") },
    ],
    [
      "is made where the mortgaged lot became part of another",
      "A: 1900 Roe > Day; 1910 Day > Bank\nB: 1920 Day > Poe\nC: 1915 Hall > Lee",
      { event: "a1", lines: "B" },
      ["land-a1: a1", "A from land-a1: a2", "B from land-a1: b1", "C: c1"],
      { a2: paper("Mortgage"), c1: { merges: ["A"] } },
    ],
    [
      "is made under the id given, and takes what is older of the lots",
      "A: 1890 Lee > Roe; 1900 Roe > Day; 1910 Day > Fry\nB: 1890 Lee > Roe; 1920 Day > Poe",
      { event: "a2", lines: "B", parent: "farm" },
      ["farm: a1 a2", "A from farm: a3", "B from farm: b2"],
      COPIES,
    ],
    [
      "goes on to the last deed that the lots hold in common, through a straw man's of one day",
      "A: 1900-05-01 Roe > Straw; 1900-05-01 Straw > Day; 1910 Day > Fry\nB: 1900-05-01 Roe > Straw; 1900-05-01 Straw > Day; 1920 Day > Poe",
      { event: "a1" },
      ["land-a2: a1 a2", "A from land-a2: a3", "B from land-a2: b3"],
      { ...COPIES, a2: on("6"), b2: on("6") },
    ],
    [
      "splits from none of its own lots",
      "A: 1900 Roe > Day; 1910 Day > Fry\nB from A: 1900 Roe > Day\nC: 1900 Roe > Day; 1920 Day > Poe",
      { event: "a1" },
      ["A from B: a2", "B: a1", "C from B: c2"],
      { ...COPIES, c1: on("5") },
    ],
    [
      "is what a house lot sold before splits from",
      "A: 1900 Roe > Day; 1920 Day > Fry\nH from A: 1905 Day > Hall\nB: 1900 Roe > Day; 1920 Day > Poe\nK from A: 1930 Fry > Orr",
      { event: "a1" },
      ["land-a1: a1", "A from land-a1: a2", "H from land-a1: h1", "B from land-a1: b2", "K from A: k1"],
      COPIES,
    ],
  ])("%s", (_, rows, fields, expected, more) => {
    expect(drawn(ops.join(sketch(rows, more), fields).doc)).toEqual(expected);
  });

  test("is named for the land's deed, else for its owner", () => {
    const rows = "A: 1900 Roe > Day; 1910 Day > Fry\nB: 1920 Day > Poe";
    const { doc, summary, made } = ops.join(sketch(rows), { event: "a1", lines: "B" });
    expect(doc.lines[0]).toEqual({ id: "land-a1", name: "Book 100 Page 1", from: null });
    expect(made).toBe(true);
    expect(summary).toBe("Joined A, B at a1 (1900, Roe to Day): the land they came from is land-a1");
    const unrecorded = sketch(rows, { a1: { instrument: {} } });
    expect(ops.join(unrecorded, { event: "a1", lines: "B" }).doc.lines[0]!.name).toBe("Land of Day");
  });
});

test.each<[string, string, Fields, Record<string, Fields>?]>([
  ["Nothing to join: no other lot holds a1", "A: 1900 Roe > Day", { event: "a1" }],
  ['No line "X".', "A: 1900 Roe > Day", { event: "a1", lines: "X" }],
  [
    "Lots A and B have no deed of their own after a1 (1900)",
    "A: 1900 Roe > Day\nB: 1900 Roe > Day",
    { event: "a1" },
    COPIES,
  ],
  [
    "Lots A, B already split from different lines (C, D)",
    "A from C: 1900 Roe > Day; 1910 Day > Fry\nB from D: 1920 Day > Poe\nC: 1800 Lee > Roe\nD: 1800 Lee > Roe",
    { event: "a1", lines: "B" },
  ],
])("%s", (message, rows, fields, more) => {
  expect(() => ops.join(sketch(rows, more), fields)).toThrow(message);
});

describe("a copy folded in", () => {
  const rows =
    "A: 1900 Roe > Day; 1910 Day > Fry\nB: 1900 Roe > Day; 1920 Day > Poe\nC: 1850 Lee > Roe\nD from B: 1930 Poe > Hall";
  const joined = (a1: Fields, b1: Fields, more: Record<string, Fields> = {}) =>
    ops.join(sketch(rows, { ...more, a1: on("5", a1), b1: on("5", b1) }), { event: "a1" });
  const keptOf = (a1: Fields, b1: Fields) => joined(a1, b1).doc.events.find(({ id }) => id === "a1")!;

  test("leaves what only it held: the lots that merged at it, and its other fields", () => {
    const { doc, summary, into, removed } = joined(
      { notes: "Read by eye.", status: "missing" },
      {
        merges: ["C"],
        notes: "Read",
        status: "verified",
        sources: ["card"],
        interest: "Roe",
        instrument: { book: "5", page: "1", registry: "north" },
      },
    );
    expect(doc.events[0]).toMatchObject({
      merges: ["C"],
      notes: "Read by eye.",
      status: "verified",
      sources: ["card"],
      interest: "Roe",
      instrument: { book: "5", page: "1", registry: "north" },
    });
    expect({ into, removed }).toEqual({ into: { b1: "a1" }, removed: ["b1"] });
    expect(summary).toMatch(/is land-a1; 1 copy of a deed folded in \(b1\)$/);
  });

  test("brings no Old Style date that isn't the kept one's", () => {
    const copy = { old_style: { date: "1699/1700-02" } };
    expect(keptOf({ date: "1700-02" }, { ...copy, date: "1700-02" }).old_style).toEqual({ date: "1699/1700-02" });
    expect(keptOf({ date: "1700" }, { ...copy, date: "1700-02" })).not.toHaveProperty("old_style");
  });

  test("adds its documents and the words marked in them, each once", () => {
    const words = (id: string, quote: string, ids = ["a1"]) => ({
      id,
      page: 1,
      quote,
      target: { kind: "name", role: "grantee", ids },
    });
    const scan = (...annotations: object[]) => [{ path: "a.pdf", sha256: "aa", annotations }];
    const { documents } = keptOf(
      { documents: scan(words("n1", "Day")) },
      { documents: [...scan(words("n7", "Day", ["b1"]), words("n1", "said Day")), { path: "b.pdf" }] },
    );
    expect(documents).toEqual([...scan(words("n1", "Day"), words("n1-2", "said Day")), { path: "b.pdf" }]);
  });

  test("brings marks on a scan without text by their boxes, and the same words marked again", () => {
    const target = { kind: "name", role: "grantor", ids: ["a1"] };
    const box = (id: string, y: number) => ({ id, page: 1, rects: [[0.1, y, 0.3, y + 0.05]], target });
    const words = (id: string, occurrence: number) => ({ id, page: 1, quote: "Roe", occurrence, target });
    const scan = (...annotations: object[]) => ({ documents: [{ path: "a.pdf", sha256: "aa", annotations }] });
    const copy = scan(box("n1", 0.1), box("n2", 0.8), words("n3", 1), words("n4", 2));
    const { documents } = keptOf(scan(box("n1", 0.1), words("n2", 1)), copy);
    expect(documents![0]!.annotations).toEqual([box("n1", 0.1), words("n2", 1), box("n2-2", 0.8), words("n4", 2)]);
  });

  test("tells which lots its findings settled otherwise", () => {
    const settled = (status: string) => ({
      exceptions: [{ key: "a1#way", kind: "exception", words: "a right of way", settled: [{ lot: "A", status }] }],
    });
    const { summary, settled_otherwise } = joined(settled("inside"), settled("outside"));
    expect(settled_otherwise).toEqual([{ key: "a1#way", lot: "A", kept: "inside", other: "outside", from: "b1" }]);
    expect(summary).toContain("; the copies settled a1#way otherwise for A: inside kept, outside on b1 dropped (");
  });

  test("is named no more: by other deeds, side notes, lots and research", () => {
    const target = { kind: "name", role: "grantor", ids: ["b1", "a1"] };
    const doc = sketch(rows, {
      a1: on("5"),
      b1: on("5"),
      a2: { documents: [{ path: "a.pdf", sha256: "aa", annotations: [{ id: "n1", page: 1, quote: "Day", target }] }] },
      b2: { draw: { same_as: "b1" } },
      D: { at: "b1", tie: { event: "b1" } },
    });
    doc.asides = [{ id: "s1", about: "b1" }];
    doc.searches = [
      { id: "s1", about: "b1", direction: "back" },
      { id: "s2", about: "B", direction: "lot" },
    ];
    doc.current_listings = [{ id: "c1", line: "A", event: "b1" }];
    const after = ops.join(doc, { event: "a1" }).doc;
    expect(after.events.find(({ id }) => id === "a2")!.documents![0]!.annotations![0]!.target.ids).toEqual(["a1"]);
    expect(after.events.find(({ id }) => id === "b2")!.draw).toEqual({ same_as: "a1" });
    expect(after.lines.find(({ id }) => id === "D")!.tie).toEqual({ event: "a1" });
    expect(after.asides![0]!.about).toBe("a1");
    expect(after.searches!.map(({ about }) => about)).toEqual(["a1", "B"]);
    expect(after.current_listings![0]!.event).toBe("a1");
    expect(drawn(after)).toContain("D from land-a1 at a1: d1");
    expect(doc.asides[0]!.about).toBe("b1");
  });
});

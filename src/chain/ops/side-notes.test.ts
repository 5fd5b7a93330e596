import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { type FromOutside, sketch } from "../sketch.fixture";

const Chain = await loadChainEditing();

const ops = Chain.ops as FromOutside;
const why = "it conveys nothing";
const naming = (id: string, ids: string[]) => ({
  id,
  page: 1,
  quote: "the said Roe",
  target: { kind: "name", role: "grantor", ids },
});

test("an instrument leaves the chain whole, with the names that spoke of it, and comes back", () => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Town; 1920 Day > Fry", {
    a2: { kind: "other", whole: true },
    a3: { documents: [{ path: "a.pdf", sha256: "a", annotations: [naming("n1", ["a2"]), naming("n2", ["a1"])] }] },
  });
  const { doc: out, summary } = ops.aside(doc, { event: "a2", why });
  expect(summary).toBe(`Took a2 out of the chain: a side note on A (${why}); 1 name link to it taken off`);
  expect(out.chain).toBe("0.9");
  const { line: _line, id, ...record } = doc.events[1]!;
  expect(JSON.stringify(out.asides)).toBe(JSON.stringify([{ id, about: "A", ...record, why }]));
  expect(out.events[1]!.documents![0]!.annotations).toEqual([naming("n2", ["a1"])]);

  const back = ops.unaside(out, { aside: "a2", line: "A" });
  expect(back.doc.events.at(-1)).toEqual({ ...doc.events[1], filed_at: back.doc.revisions!.at(-1)!.at });
  expect(back.doc.asides).toBeUndefined();
  expect(back.summary).toBe("Put a2 back in the chain as a2 on A");

  expect(() => ops.unaside(out, { aside: "a2", line: "Z" })).toThrow('--line <id> ("Z" isn\'t one).');
  expect(() => ops.aside(doc, { event: "a2", why: true })).toThrow("Say why it transfers no land");
  expect(() => ops.aside(doc, { event: "a2", why, about: "a2" })).toThrow("not itself");
});

test("filing finds the side note or the event of a book and page, else makes a new side note", () => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Town", { a1: { id: "aside-12-34" } });
  const filed = { about: "A", why, book: 12, page: 34, date: "1911" };
  const made = ops.asideFile(doc, filed);
  expect(made).toMatchObject({
    id: "aside-12-34-2",
    summary: `Kept aside-12-34-2 as a side note on A, out of the chain (${why})`,
  });
  expect(made.doc.asides![0]).toMatchObject({ kind: "other", date: "1911", instrument: { book: "12", page: "34" } });

  const again = ops.asideFile(made.doc, { book: "12", page: "34", grantor: "Power Co" });
  expect(again.summary).toBe("Amended side note aside-12-34-2 on A");
  expect(again.doc.asides).toMatchObject([{ date: "1911", grantor: "Power Co", why }]);

  const taken = ops.asideFile(doc, { ...filed, book: "101", page: "1", grantee: "The Town" });
  expect(taken).toMatchObject({ id: "a2", summary: `Took a2 out of the chain: a side note on A (${why})` });
  expect(taken.doc.asides).toMatchObject([{ id: "a2", grantor: "Day", grantee: "The Town", date: "1911" }]);

  expect(() => ops.asideFile(doc, { ...filed, why: "" })).toThrow("Say why it transfers no land (");
  expect(() => ops.asideFile(doc, { ...filed, about: "Z" })).toThrow('; "Z" isn\'t one).');
});

test("a discharge on a deed's page is filed beside the deed, and two agreements beside each other", () => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry");
  const page = { about: "A", why, book: "101", page: "1" };
  const discharge = ops.asideFile(doc, { ...page, grantor: "Dover Bank", grantee: "Day" }).doc;
  const both = ops.asideFile(discharge, { ...page, grantor: "Day", grantee: "Power Co" }).doc;
  expect(both.events).toHaveLength(2);
  expect(ops.asideFile(doc, { ...page, grantor: "Dover Bank" }).doc.events).toHaveLength(2);
  expect(both.asides!.map(({ id, grantee }) => `${id} ${grantee}`)).toEqual([
    "aside-101-1 Day",
    "aside-101-1-2 Power Co",
  ]);
  const again = { ...page, id: "aside-101-1-2", date: "1911" };
  expect(ops.asideFile(both, again).doc.asides!.map(({ date }) => date)).toEqual([undefined, "1911"]);
});

test("a paper is found however the index wrote its parties, the one with the very names first", () => {
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry; 1910 Day > Fry; 1910 Day > Fry", {
    a2: { grantor: "HALE RUTH ET AL", grantee: "DOVER TOWN OF", instrument: { book: "40", page: "4" } },
    a3: { grantor: "Ben Hale", grantee: "Town of Dover", instrument: { book: "40", page: "4" } },
    a4: { grantor: "Ann Fry and Cal Fry", grantee: "Town of Dover", instrument: { book: "40", page: "4" } },
  });
  const filed = (grantor: string, grantee = "Town of Dover") =>
    ops.asideFile(doc, { about: "A", why, book: 40, page: 4, grantor, grantee }).id;
  expect([
    filed("Ruth Hale"),
    filed("Ruth Hale and Ben Hale"),
    filed("Ben Hale"),
    filed("FRY CAL & ANN"),
    filed("Cal Fry"),
    filed("Ruth Hale", "Power Co"),
  ]).toEqual(["a2", "a2", "a3", "a4", "aside-40-4", "aside-40-4"]);
});

test("what is settled of a side note's exceptions stays settled", () => {
  const settled = {
    key: "k",
    kind: "exception",
    words: "the mill lot",
    status: "outside",
    why: "bounded by the brook",
  };
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Town", { a2: { exceptions: [settled] } });
  const { doc: out } = ops.aside(doc, { event: "a2", why });
  const found = { book: "101", page: "1", exceptions: [{ key: "k2", words: "the well" }] };
  for (const given of [doc, out]) {
    const { asides } = ops.asideFile(given, { ...found, why }).doc;
    expect(asides![0]!.exceptions).toEqual([expect.objectContaining({ key: "k2" }), settled]);
  }
});

test("a document is linked to a side note once", () => {
  const { doc } = ops.aside(sketch("A: 1900 Roe > Day; 1910 Day > Town"), { event: "a2", why });
  const once = ops.asideAttach(doc, { aside: "a2", document: { path: "docs/a.pdf", sha256: "a", label: "Plan" } });
  expect(once.summary).toBe("Attached Plan a.pdf to side note a2");
  const twice = ops.asideAttach(once.doc, { aside: "a2", document: { path: "b.pdf", sha256: "a" } });
  expect(twice.doc.asides![0]!.documents).toEqual([{ path: "b.pdf", sha256: "a", label: "Plan" }]);
});

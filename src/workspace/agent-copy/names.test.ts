import { expect, test } from "vitest";
import type { ChainDoc, EventRecord } from "../../chain/types";
import { chainDocuments, kindWords } from "./names";

const sha = (letter: string) => letter.repeat(64);
const deed = (fields: object): EventRecord => ({ id: "d", line: "L1", date: "1952-03-14", ...fields });

test.each([
  [{ instrument: { type: "Warranty deed" } }, "Warranty Deed"],
  [{ kind: "court" }, "Court Order or Judgment"],
  [{ kind: "probate" }, "Probate Decree"],
  [{}, "Deed"],
])("%j is called %s", (event, name) => expect(kindWords(event)).toBe(name));

test("a chain's documents are listed once, by names that tell them apart", () => {
  const howe = { grantor: "Mary Howe", grantee: "Peter Rice", instrument: { book: "100", page: "10" } };
  const files = (...labels: (string | undefined)[]) =>
    labels.map((label, at) => ({ label, path: `../lib/${at}.PDF`, sha256: sha("abcd"[at]!).toUpperCase() }));
  const doc = {
    chain: "0.4",
    lines: [],
    events: [
      deed({ ...howe, documents: files("Deed", "Plan", undefined, "Plan ") }),
      deed({ date: "1960-05", documents: files("again") }),
      deed({ date: "1960-05", grantee: "B", documents: [{ path: "e.png", sha256: sha("e") }, { path: "x.gif" }] }),
    ],
    asides: [{ id: "n1", documents: [{ path: "f.tif", sha256: sha("f") }, { path: "none.pdf" }] }],
  } as ChainDoc;
  const start = "1952-03-14 Deed, Mary Howe to Peter Rice, Book 100 Page 10";
  expect(chainDocuments(doc, "/jobs/howe/howe.chain").map(({ path, name }) => `${path}: ${name}`)).toEqual([
    `/jobs/lib/0.PDF: ${start}, Deed`,
    `/jobs/lib/1.PDF: ${start}, part 2`,
    `/jobs/lib/2.PDF: ${start}, part 3`,
    `/jobs/lib/3.PDF: ${start}, part 4`,
    "/jobs/howe/e.png: 1960 Deed, B, part 1",
    "/jobs/howe/f.tif: Note, Document",
  ]);
});

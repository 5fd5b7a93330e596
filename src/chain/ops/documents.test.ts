/*
 * Runs the chain's editing operations on small sketched chains and compares the returned document,
 * the summary line or the refusal. Most cases are about linking documents to an instrument and
 * marking words in them; the last ones cover amending with undefined fields and reverting. The
 * operations return a new document in "doc" and leave the given one as it was, which is why a test
 * can start several calls from one sketch. Refusals are thrown, so those calls are wrapped in
 * functions, and a message given as text need only be part of the error's.
 */
import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { type FromOutside, sketch } from "../sketch.fixture";
import type { Annotation, ChainDoc, Fields } from "../types";

const Chain = await loadChainEditing();

const ops = Chain.ops as FromOutside;
/**
 * The extra fields are spread last, so they replace the defaults as well as add to them.
 */
const mark = (id: string, more: Fields = {}) =>
  ({
    id,
    page: 1,
    quote: "a stone",
    target: { kind: "monument", ids: ["M1"] },
    certainty: "direct",
    ...more,
  }) as Annotation;
const deed = (documents: Fields[]) => sketch("A: 1900 Roe > Day", { a1: { documents } });
const linked = (doc: ChainDoc) => doc.events[0]!.documents;

test("a document is linked once, and keeps the words marked in it even where it replaces the others", () => {
  const [one, other] = [
    { path: "a.pdf", sha256: "aa", watermarked: true, annotations: [mark("n1")] },
    { path: "b.pdf" },
  ];
  // It shares only its sha256 with the second document linked, and that is enough to count as the
  // same one although the path differs.
  const document = { path: "docs/a2.pdf", sha256: "aa", pages: 1, label: "Deed", watermarked: false };
  const { doc, summary } = ops.attach(deed([other, one]), { event: "a1", document });
  // The annotations come from the held document, the path, pages and label from the new one. The
  // false watermark takes the field away instead of being stored as false.
  const updated = { path: "docs/a2.pdf", sha256: "aa", annotations: one.annotations, pages: 1, label: "Deed" };
  expect(summary).toBe("Attached Deed a2.pdf to a1 (1 page)");
  expect(linked(doc)).toEqual([other, updated]);
  // Replacing drops the other document, but the marks still carry over from the one with the same
  // sha256.
  expect(linked(ops.attach(deed([other, one]), { event: "a1", document, replace: true }).doc)).toEqual([updated]);
  // Neither has a sha256: that makes them no one document.
  expect(linked(ops.attach(deed([other]), { event: "a1", document: { path: "c.pdf" } }).doc)).toHaveLength(2);
  expect(() => ops.attach(doc, { event: "a1", document: {} })).toThrow("attach needs a document with a path.");
});

// A source gives the name only where it ends in a file name. A bare host or a registry's title has
// none, so the last part of the path is used.
test.each([
  ["Deed 512-88.PDF", "Deed 512-88.PDF"],
  ["https://deeds.example/scans/512-88.tif", "512-88.tif"],
  ["https://deeds.example", "aa.pdf"],
  ["Elm County Registry of Deeds", "aa.pdf"],
])("a document from %s is called %s", (source, name) => {
  const document = { path: "../../library/aa.pdf", source };
  expect(ops.attach(deed([]), { event: "a1", document }).summary).toBe(`Attached ${name} to a1`);
});

test("documents are unlinked by what names them; named by nothing, all are", () => {
  const doc = deed([{ path: "a.pdf" }, { path: "b.pdf" }, { path: "c.pdf", sha256: "cc" }]);
  // Each call starts again from the three documents. The "?." is for the last one, where the whole
  // list is gone and not merely empty.
  const left = (fields: object) => linked(ops.detach(doc, { event: "a1", ...fields }).doc)?.map(({ path }) => path);
  expect([left({ path: "a.pdf" }), left({ sha256: "cc" }), left({})]).toEqual([
    ["b.pdf", "c.pdf"],
    ["a.pdf", "b.pdf"],
    undefined,
  ]);
  expect(() => left({ sha256: "zz" })).toThrow("No matching document on a1.");
});

test("words are marked under the next free id, and changed as a whole", () => {
  const doc = deed([
    { path: "a.pdf", annotations: [mark("n1", { note: "x", certainty: "uncertain", own: 1 }), mark("n3")] },
  ]);
  const annotate = (annotation: Fields, more = {}) => ops.annotate(doc, { event: "a1", annotation, ...more });
  // Without an id the mark is a new one; without a certainty, a change to a held mark shows what
  // becomes of the old value.
  const { id: _id, certainty: _certainty, ...fresh } = mark("");
  const marks = (change: { doc: ChainDoc }) => linked(change.doc)![0]!.annotations!;

  // The summary cuts a quote at 40 characters. This sign takes two UTF-16 units, so a cut by
  // string length would stop after 20 of them.
  const added = annotate({ ...fresh, quote: "🪨".repeat(41) });
  expect(added.summary).toBe(`Annotated a1 page 1: "${"🪨".repeat(40)}…" -> monument M1 (direct)`);
  // The next id follows the highest one: with n1 and n3 held it is n4, and the gap at n2 stays.
  expect(marks(added).map(({ id }) => id)).toEqual(["n1", "n3", "n4"]);
  // The note "x" wasn't given again and is gone, while the certainty and the unknown field "own"
  // survive the change.
  expect(marks(annotate({ ...fresh, id: "n1", page: 2 }))[0]).toEqual(
    mark("n1", { page: 2, certainty: "uncertain", own: 1 }),
  );

  // This signature is of a plain n1, without the held mark's note, certainty and own field. It
  // stands for a view that is out of date, so both changing and deleting are refused.
  const seen = { had: true, sig: Chain.annotationSig(mark("n1")), quote: "a stone" };
  expect(() => annotate({ ...fresh, id: "n1" }, { seen })).toThrow("Merro changed the annotation you meant to change");
  expect(() => ops.unannotate(doc, { event: "a1", id: "n1", seen })).toThrow("you meant to delete");
  // With no "seen" there is nothing to compare, and the same deletion goes through.
  expect(marks(ops.unannotate(doc, { event: "a1", id: "n1" }))).toHaveLength(1);
  expect(() => ops.unannotate(doc, { event: "a1", id: "n9" })).toThrow('No annotation "n9" on a1.');
  // No id means every mark on the instrument, and the annotations field goes with them.
  expect(linked(ops.unannotate(doc, { event: "a1" }).doc)).toEqual([{ path: "a.pdf" }]);
});

test("a name is marked as a party of an instrument that is there", () => {
  const doc = deed([{ path: "a.pdf" }]);
  const name = (target: Fields) =>
    ops.annotate(doc, { event: "a1", annotation: { page: 1, quote: "Roe", target: { kind: "name", ...target } } });
  const { summary, doc: marked } = name({ role: "grantor", ids: ["a1"] });
  expect([summary, marked.chain]).toEqual(['Annotated a1 page 1: "Roe" -> grantor of a1 (direct)', "0.4"]);
  // Only the ids that are missing are listed; a1 is in the chain and isn't named.
  expect(() => name({ role: "grantor", ids: ["a1", "z1", "z2"] })).toThrow("not found: z1, z2.");
  expect(() => name({ role: "grantor", ids: [] })).toThrow(/instruments in this chain\.$/);
  expect(() => name({ role: "heir", ids: ["a1"] })).toThrow("needs target.role grantor or grantee.");
});

test("a mark must lie on a page of the file, and the same words are boxed once", () => {
  const rects = [[0.1, 0.2, 0.3, 0.25]];
  // The same mark as the one annotate() gives below, but for the case and spacing of the quote and
  // the order of the line ids. None of these makes it another mark.
  const held = mark("n1", { rects, target: { kind: "line", ids: ["L1", "L2"] } });
  const doc = deed([{ path: "a.pdf", pages: 2, label: "Deed", annotations: [held] }]);
  const annotate = (more: Fields) => () =>
    ops.annotate(doc, {
      event: "a1",
      annotation: { page: 1, quote: "A  Stone", rects, target: { kind: "line", ids: ["L2", "L1"] }, ...more },
    });
  // The first row adds nothing and so meets the held mark itself. The later rows each change one
  // field to a value that is refused for its own sake.
  const refused: [more: Fields, message: string][] = [
    [{}, '"A  Stone" on page 1 is already linked and boxed as n1 on a1: nothing to do.'],
    [{ page: 3 }, "Page 3 isn't in Deed: it has 2 pages."],
    [{ page: 1.5 }, '"page" is the page of the document'],
    [{ rects: [[0, 1, 2]] }, '"rects" must be a list'],
    [{ target: { kind: "deed" } }, "target.kind must be monument, line, parcel, name."],
  ];
  for (const [more, message] of refused) expect(annotate(more)).toThrow(message);
  // The repeat is refused only when the boxes and the occurrence agree too: the same words without
  // boxes, or as their second occurrence, are a mark of their own.
  expect(annotate({ rects: undefined })).not.toThrow();
  expect(annotate({ occurrence: 2 })).not.toThrow();
});

test("on a scan without text a party is marked wherever its name stands, once", () => {
  const annotate = (doc: ChainDoc, y: number) => {
    // There is no quote, so only the box can tell two marks of one party apart: a top edge of 0.8
    // makes a second mark, 0.1 again is a repeat.
    const annotation = { page: 1, rects: [[0.1, y, 0.3, 0.9]], target: { kind: "name", role: "grantor", ids: ["a1"] } };
    return ops.annotate(doc, { event: "a1", annotation }).doc;
  };
  const top = annotate(deed([{ path: "a.pdf" }]), 0.1);
  expect(linked(annotate(top, 0.8))![0]!.annotations).toHaveLength(2);
  expect(() => annotate(top, 0.1)).toThrow("already linked and boxed as n1 on a1");
});

test("a field given as undefined is one that wasn't given", () => {
  const held = mark("n1", { certainty: "uncertain" });
  const doc = deed([{ path: "a.pdf", pages: 3, label: "Deed", annotations: [held] }]);
  // If the undefined values were spread over the held document, its 3 pages and its label would be
  // lost.
  const document = { path: "a.pdf", pages: undefined, label: undefined };
  expect(linked(ops.attach(doc, { event: "a1", document }).doc)).toEqual(linked(doc));
  const annotated = ops.annotate(doc, { event: "a1", annotation: { ...held, certainty: undefined } }).doc;
  expect(linked(annotated)).toEqual(linked(doc));
  const instrument = { book: undefined, registry: "North" };
  // amend spreads the instrument it read over the held one, so a book kept as undefined would wipe
  // out "100".
  expect(ops.amend(doc, { event: "a1", instrument }).doc.events[0]!.instrument).toMatchObject({ book: "100" });
});

test("going back brings the old content under the log that went on", () => {
  const first = sketch("A: 1900 Roe > Day");
  const { doc: now } = ops.target(first, { target: "A", by: "user" });
  // The content is that of the first revision, yet the number goes on from 2 to 3 and the log
  // keeps the entry for what was undone.
  const undone = ops.revert(now, { to: first, by: "user" });
  expect(undone.summary).toBe("Reverted rev 2 (The job's target: A)");
  // Arrays must match in length here, so the log holds just these two entries.
  expect(undone.doc).toMatchObject({
    chain: "0.12",
    rev: 3,
    revisions: [{ rev: 2 }, { rev: 3, op: "undo", undid: 2 }],
  });
  expect(undone.doc).not.toHaveProperty("target");
  // Going forward again is logged without "undid", which only the undo carries.
  expect(ops.revert(undone.doc, { to: now, op: "redo", by: "user" }).doc.revisions!.at(-1)).not.toHaveProperty("undid");
  expect(() => ops.revert(now, { to: { lines: [] } })).toThrow("revert needs the revision to go back to.");
});

test("only the owner takes back where the target lies; the same lot by another name is no move", () => {
  const chain = sketch("A: 1900 Roe > Day\nB: 1910 Poe > Lee");
  const now = { ...chain, target: "A" };
  // No "by" is given, so the revert isn't the owner's. An undefined target stands for a chain that
  // had none yet, and going back to it would clear the lot.
  const revert = (target: string | undefined) => () => ops.revert(now, { to: { ...chain, target } });
  expect(revert(undefined)).toThrow(
    "Taking back rev 1 would clear the job's target lot, A, which is the owner's to move",
  );
  expect(revert("B")).toThrow("would move the job's target lot, A,");
  expect(revert("Lot A")).not.toThrow();
});

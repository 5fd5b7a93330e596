/*
 * Runs the operations that add, move, note, name, end and remove lots, and those that file
 * research and mark a lot current, on a farm of three lots. The operations come from the loaded
 * chain editing module, so loading must finish before any test runs. A test passes a document in
 * and checks the new document, the summary and the log entry that come back, or the words of a
 * refusal. Several of them check who may act: the owner, another writer, or the holder of
 * SETTLE_WRITE.
 */
import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { type FromOutside, sketch } from "../sketch.fixture";
import type { Change, Fields } from "../types";
import { SETTLE_WRITE } from "./finish";

const Chain = await loadChainEditing();

const ops = Chain.ops as FromOutside;
/**
 * Lot A has the deeds a1 (1900) and a2 (1920); B and C have none, so they can be removed. `more`
 * sets fields by id, on deeds such as a1 as well as on lots such as A.
 */
const farm = (more: Record<string, Fields> = {}) => sketch("A: 1900 Roe > Day; 1920 Day > Fry\nB:\nC:", more);

test("a lot is added, moved and noted", () => {
  // The empty name falls back to the id, and the tie given as text is stored as a record. Placed
  // before B, the lot lands second in the list.
  const { doc } = ops.lineAdd(farm(), { id: "D", name: "", from: "A", tie: "order:r7", before: "B" });
  expect(doc.chain).toBe("0.15");
  expect(doc.lines[1]).toEqual({ id: "D", name: "D", from: "A", tie: { order: "r7" } });
  expect(() => ops.lineAdd(doc, { id: "B" })).toThrow('Line "B" already exists.');

  const moved = ops.lineMove(doc, { id: "D", after: "C" });
  expect(moved.summary).toBe("Moved line D below C");
  expect(moved.doc.lines.map(({ id }) => id).join("")).toBe("ABCD");
  // The lot is taken out of the list before its new place is looked up, so it can't be placed next
  // to itself.
  expect(() => ops.lineMove(doc, { id: "D", before: "D" })).toThrow('No line "D" to place it next to.');

  const noted = ops.lineNote(doc, { id: "D", add_note: " wet land " });
  expect(noted.doc.revisions!.at(-1)).toMatchObject({ summary: "Noted on line D: wet land", notes_only: true });
  // An empty text clears the notes and removes the field, which is not the same as giving no
  // notes.
  const cleared = ops.lineNote(noted.doc, { id: "D", notes: "" });
  expect(cleared.summary).toBe("Noted on line D: (notes cleared)");
  expect(cleared.doc.lines[1]).not.toHaveProperty("notes");
  // A note that rules out a meeting settles something, so its log entry must not be marked as
  // notes only.
  const ruled = ops.lineNote(doc, { id: "D", add_note: "Meeting ruled out: Book 1 Page 2 (why)" });
  expect(ruled.doc.revisions!.at(-1)).not.toHaveProperty("notes_only");
});

test("a lot has one side of each street, the last that was read", () => {
  // The blanks and capitals are there to be tidied: the lot is recorded as west of Elm Road, read
  // from gis.
  const elm = { id: "A", street: " Elm Road ", side: "West", source: "GIS" };
  const { doc, summary } = ops.lineSide(farm({ a1: { description: "on the westerly side of Elm Road" } }), elm);
  expect(summary).toBe("Recorded lot A on the west side of Elm Road (gis)");
  const both = ops.lineSide(doc, { ...elm, street: "Oak Street" }).doc;
  // "Elm Rd." and "Elm Road" count as one street, so this replaces the first entry. The new one
  // goes to the end, which is why Oak Street comes first below.
  const again = ops.lineSide(both, { ...elm, street: "Elm Rd.", side: "east", quote: " q " });
  expect(again.doc.lines[0]!.sides).toMatchObject([
    { street: "Oak Street" },
    { street: "Elm Rd.", side: "east", source: "gis", quote: "q" },
  ]);
  // Deed a1 puts the land on the westerly side, against the east recorded now. The side is saved
  // all the same, with a warning that points to the deed.
  expect(again.warnings.map(({ ref }) => ref)).toContain("event a1");
  // Both ends of the message are pinned, so nothing may follow the list of sides.
  expect(() => ops.lineSide(doc, { ...elm, side: "up" })).toThrow(/^Its side "up" isn't east, west, north or south\.$/);
  expect(() => ops.lineSide(doc, { ...elm, source: "a map" })).toThrow("Say where the lot's side was read");
});

test("the job's target goes with its lot to the new name, or to the lot's id", () => {
  const doc = { ...farm({ A: { name: "Map 1 Lot 2" }, B: { name: "Howe Farm" } }), target: "Map 1 Lot 2" };
  const target = (name: string) => ops.lineRename(doc, { id: "A", name }).doc.target;
  // "Map 1, Lot 2" still fits the target, which stays as it was. "Map 1 Lot 3" takes the target
  // along. "Howe Farm" is lot B's name too and would not point to A alone, so the target becomes
  // the id A.
  expect(["Map 1, Lot 2", "Map 1 Lot 3", "Howe Farm"].map(target)).toEqual(["Map 1 Lot 2", "Map 1 Lot 3", "A"]);
  expect(ops.lineRename(doc, { id: "A", name: "Map 1 Lot 3" }).summary).toBe(
    `Renamed line A from "Map 1 Lot 2" to "Map 1 Lot 3"; the job's target goes with it: Map 1 Lot 3 (was Map 1 Lot 2)`,
  );
});

test("the job's target stays when the lot next door gets a number of its own", () => {
  // Lot B's name contains the whole target, so the target's words may fit both lots.
  const names = { A: { name: "Map 1 Lot 2" }, B: { name: "Map 1 Lot 2 back land" } };
  for (const target of ["Map 1 Lot 2", "Map 1 Lot 2, Dover"]) {
    const renamed = (id: string) =>
      ops.lineRename({ ...farm(names), target }, { id, name: "Map 1 Lot 2-1" }).doc.target;
    // Renaming B leaves the target alone, though B's new name is nearer to it than the old one.
    // Renaming A, whose old name is within the target, takes it along.
    expect([renamed("B"), renamed("A")]).toEqual([target, "Map 1 Lot 2-1"]);
  }
});

test("joined lots have one name, in whatever order they are given", () => {
  // The repeated B counts once, and the members are stored sorted, whatever the order they came
  // in.
  const first = ops.lotName(farm(), { members: ["B", "A", "B"], name: "Home farm" });
  expect(first.doc.lot_names).toEqual([{ members: ["A", "B"], name: "Home farm" }]);
  // The same lots in another order replace the entry instead of adding a second.
  const second = ops.lotName(first.doc, { members: ["A", "B"], name: "The farm" });
  expect(second.doc.lot_names).toHaveLength(1);
  // A blank name takes the entry off, and with the last entry the whole field goes. The summary
  // keeps the order given, B before A.
  const none = ops.lotName(second.doc, { members: ["B", "A"], name: " " });
  expect(none.summary).toBe("Took the name off lots B, A together (Lot B/Lot A)");
  expect(none.doc).not.toHaveProperty("lot_names");
  expect(() => ops.lotName(farm(), { members: ["A", "A"] })).toThrow("two or more --members");
});

test("a lot's end is set, explained and taken back", () => {
  const ended = ops.lineEnd(farm(), { id: "A", date: "1950", reason: "taken" }).doc;
  expect(ended.lines[0]!.ended).toEqual({ date: "1950", reason: "taken" });
  // A new date alone keeps the reason that was there.
  expect(ops.lineEnd(ended, { id: "A", date: "1951" }).doc.lines[0]!.ended).toEqual({ date: "1951", reason: "taken" });
  expect(ops.lineEnd(ended, { id: "A", reason: "flooded" }).summary).toBe("Line A ended: flooded");
  // Three ways to take an end back: a null date, an empty one, or reopen.
  for (const back of [{ date: null }, { date: "" }, { reopen: true }]) {
    expect(ops.lineEnd(ended, { id: "A", ...back }).doc.lines[0]).not.toHaveProperty("ended");
  }
  // A reason alone can't end a lot; it can only change the reason of an end already set.
  expect(() => ops.lineEnd(farm(), { id: "A", reason: "x" })).toThrow("line end needs --date");
});

test("only an empty lot is removed, and the target's only by its owner", () => {
  const doc = { ...farm(), target: "B", lot_names: [{ members: ["B", "C"], name: "Both" }] };
  // Lot A has deeds, so even the owner can't remove it.
  expect(() => ops.lineRemove(doc, { id: "A", by: "user" })).toThrow(/^Line A \("Lot A"\) isn't empty, so it was not/);
  expect(() => ops.lineRemove(doc, { id: "B" })).toThrow(
    "is the lot the job's target names (B), so it was not removed",
  );
  // Which lots the target names can be told from outside. Here the option says C, so C is held
  // although the target's text is B.
  const named = () => ["C"];
  expect(() => ops.lineRemove(doc, { id: "C" }, { targetLines: named })).toThrow("the job's target names");
  // The owner may remove the target's lot. The target's text isn't touched and still says B.
  const { doc: left, summary } = ops.lineRemove({ ...doc, lot_names: [] }, { id: "B", by: "user" });
  expect([summary, left.target, left.lines.length]).toEqual(['Removed empty line B ("Lot B")', "B", 2]);
});

test("research is filed by the gap tool's own hand alone, under the next free id", () => {
  // Untidy on purpose: the key has blanks around it, the page is text, and `new` is a field that
  // must not reach the record.
  const entry = {
    event: "a2",
    key: " 100/1 ",
    citation: "Book 100 Page 1",
    page: "2",
    quote: "being the same premises",
    new: 1,
  };
  const given = { list: "recitals", entry: JSON.stringify(entry) };
  // Nothing, a record that looks right and the constant's name as text are all refused; the
  // imported value itself has to be passed.
  for (const __settling of [undefined, { settle: true }, "SETTLE_WRITE"]) {
    expect(() => ops.record(farm(), { ...given, __settling })).toThrow("recorded only by the gap-analysis tool");
  }
  // The one recital there is r2, so the new one becomes r3. Counting the entries would give r2
  // again, and r1 isn't filled in.
  const doc = { ...farm(), recitals: [{ id: "r2", event: "a1" }] };
  const filed = ops.record(doc, { ...given, __settling: SETTLE_WRITE });
  expect(filed.summary).toBe("Recorded the recital of 100/1 in a2, page 2 (r3)");
  // The time of filing changes from run to run, so it is taken from the result and put into the
  // expected record.
  const { at } = filed.doc.recitals![1]!;
  expect(filed.doc.recitals![1]).toEqual({
    event: "a2",
    key: "100/1",
    citation: "Book 100 Page 1",
    page: 2,
    quote: "being the same premises",
    id: "r3",
    at,
    by: "merro",
  });
  // Even with the right value, a list that isn't meant for research is refused.
  expect(() => ops.record(doc, { list: "notes", __settling: SETTLE_WRITE })).toThrow("record needs --list");
});

test("the owner marks a lot current by a listing that names its newest deed", () => {
  const listing = { line: "A", kind: "assessor", source: "Town  card", read: "2026-01-05" };
  // `fields` comes last, so a call can replace the owner as writer, as the last check does.
  const mark = (fields: Fields): Change => ops.markCurrent(farm(), { ...listing, by: "user", ...fields });
  const { doc, summary } = mark({ event: "a2" });
  expect(summary).toBe("You marked Lot A current: Book 101 Page 1 (1920), from Town card, read 2026-01-05 (c1)");
  expect(doc.revisions!.at(-1)).toMatchObject({ op: "mark current", by: "user" });
  expect(doc.current_listings).toMatchObject([{ source: "Town card", id: "c1", by: "user" }]);
  // The listing names a1 of 1900, but a2 of 1920 is newer, so it doesn't show that the lot reaches
  // today.
  expect(() => mark({ event: "a1" })).toThrow(
    "Lot A's newest deed is Book 101 Page 1 (1920), not Book 100 Page 1 (1900): only a listing that names it shows the lot reaches today. Nothing was saved.",
  );
  expect(() => mark({ event: "a2", by: "merro" })).toThrow("Only the owner marks a lot current by hand");
});

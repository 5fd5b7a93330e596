/*
 * Runs the operations that settle or hold the meeting of a lot with a deed on another lot, on a
 * two-lot chain, and reads the result back from deed notes, the log and the line records. A test
 * sketches a fresh document, hands it to an operation and passes the returned doc on to the next
 * one, so the order of calls inside a test matters. The table near the end starts from a new
 * sketch for each row and checks refusals alone.
 */
import { describe, expect, test } from "vitest";
import { asideNow, meetings, parkedNow } from "../../model/meetings/meetings";
import { type FromOutside, sketch } from "../../sketch.fixture";
import type { ChainDoc, Fields } from "../../types";
import { ops as typed } from "../editor";

const ops = typed as FromOutside;

/**
 * b1 (1920) is lot B's oldest deed, so notes about the meeting land there. It is Day's deed, and
 * Day got land by a1 in 1900, which makes a1 the held deed in MEETING.
 */
const ROWS = "A: 1900 Roe > Day; 1930 Day > Fry\nB: 1920 Day > Poe; 1925 Poe > Lee";
const MEETING = { lot: "B", held_by: "a1" };
const PARK = { ...MEETING, why: "two plans", needs: "the plan of 1899" };
/**
 * Gives undefined both for a deed without notes and for an id that isn't there.
 */
const notesOf = (doc: ChainDoc, id: string) => doc.events.find((event) => event.id === id)?.notes;
const extrasOf = (doc: ChainDoc) => {
  // Takes off the five fields named here, so that what is left is what the operation itself added
  // to its log entry.
  const { rev, at, by, op, summary, ...extras } = doc.revisions!.at(-1)!;
  return extras;
};

test("ruling out notes the reason on the lot's oldest deed, in the place of a park", () => {
  const doc = sketch(ROWS, { b1: { notes: "Read by eye.\n" } });
  const parked = ops.park(doc, PARK).doc;
  expect(notesOf(parked, "b1")).toBe(
    "Read by eye.\nMeeting parked: Book 100 Page 1 (open: two plans; waiting on: the plan of 1899)",
  );
  // The line break and spaces in the reason come out as one space, since a note has to stay on one
  // line.
  const { doc: ruled, summary } = ops.ruleOut(parked, { ...MEETING, why: "other\n  land" });
  expect(notesOf(ruled, "b1")).toBe("Read by eye.\nMeeting ruled out: Book 100 Page 1 (other land)");
  expect(summary).toBe("Lot B wasn't carved out of the land held by a1: noted on b1");
  // The parked document still has its note: an operation changes a draft, not the document it was
  // given.
  expect(notesOf(parked, "b1")).toContain("Meeting parked");
  expect(meetings(ruled)).toEqual([]);
});

test("a lot's own recital speaks against ruling out, until it is said why not", () => {
  // The recital stands on b2, while the note goes on b1: the lot's later deeds are searched for
  // recitals too.
  const doc = sketch(ROWS, { b2: { description: "Being the same premises as in Book 100 Page 1." } });
  expect(() => ops.ruleOut(doc, { ...MEETING, why: "other land" })).toThrow(
    `Lot B's own deed b2 recites Book 100 Page 1 as where its land came from ("Being the same premises as in Book 100 Page 1.", its description). By its own words the land is a1's: join it (`,
  );
  const { doc: ruled } = ops.ruleOut(doc, { ...MEETING, why: "other land", despite_recital: "a slip" });
  expect(notesOf(ruled, "b1")).toBe("Meeting ruled out: Book 100 Page 1 (other land; despite its own recital: a slip)");
});

test("a park holds until it is reopened, and then only something new parks it again", () => {
  const parked = ops.park(sketch(ROWS), PARK).doc;
  expect(parkedNow(parked, "B", "a1")).toMatchObject({ waiting_on: "the plan of 1899", rev: 2 });
  const { doc: open, summary } = ops.reopenMeeting(parked, { ...MEETING, why: "found it" });
  expect(summary).toBe("Where lot B meets a1 is open again: found it");
  expect(extrasOf(open)).toEqual({ unpark: MEETING, notes_only: true });
  // The park was b1's one note, so dropping it leaves no notes at all.
  expect(notesOf(open, "b1")).toBeUndefined();
  expect(() => ops.park(open, PARK)).toThrow("Nothing new on lots B and A since revision 2");
  // The change is to a2, not to the held deed a1. Any deed on lots B and A counts as something
  // new, so the same park now goes through.
  const amended = ops.amend(open, { event: "a2", description: "a lot of land" }).doc;
  expect(parkedNow(ops.park(amended, PARK).doc, "B", "a1")).not.toBeNull();
});

test("a meeting set aside stays open, and setting it aside again changes nothing", () => {
  const { doc, summary } = ops.setAside(sketch(ROWS), { ...MEETING, needs: "read the plan" });
  expect(summary).toBe(
    "Where lot B meets a1 is set aside, still open, until read the plan: it no longer holds a new line",
  );
  expect(asideNow(doc, "B", "a1")).toMatchObject({ rev: 2, waiting_on: "read the plan" });
  // Other words for the same meeting don't replace the first ones: the call reports no change and
  // adds no revision.
  expect(ops.setAside(doc, { ...MEETING, needs: "read some other plan" })).toMatchObject({
    unchanged: true,
    warnings: [],
  });
  // Reopening looks for a park, and setting aside leaves none on the deed.
  expect(() => ops.reopenMeeting(doc, MEETING)).toThrow("Where lot B meets a1 isn't set aside.");
});

describe("what can't be settled so is refused", () => {
  // The ruling is on b2, not on the oldest deed, and must still be found.
  const ruledOut = { b2: { notes: "Meeting ruled out: Book 100 Page 1" } };
  // A row holds part of the expected message, the operation, its fields and, where needed, extra
  // fields for the sketch. The message is also the test's name. "read it -" is refused because the
  // dash doesn't count as a third word.
  test.each<[string, keyof typeof ops, Fields, Record<string, Fields>?]>([
    ["--rule-out needs --lot <line> and --held-by <event>.", "ruleOut", { lot: "B" }],
    ["--why and --despite-recital are words", "ruleOut", { ...MEETING, why: true }],
    ["Say why it is ruled out", "ruleOut", { ...MEETING, why: " " }],
    ['No event "x".', "ruleOut", { lot: "B", held_by: "x", why: "y" }],
    ['Lot "C" has no deed.', "ruleOut", { lot: "C", held_by: "a1", why: "y" }],
    ["Say what would settle it", "park", { ...MEETING, why: "y" }],
    ["Lot B ruled this meeting out already", "park", PARK, ruledOut],
    ["have changed since this was asked (--seen 00000000, now ", "park", { ...PARK, seen: "00000000" }],
    ["--set-aside needs", "setAside", { lot: "B", held_by: true }],
    ["in a few words", "setAside", { ...MEETING, needs: "read it -" }],
    ["Lot B and a1's line A are one title already", "setAside", { ...MEETING, needs: "a b c" }, { B: { from: "A" } }],
    ["--at names the deed on the line", "rebase", { id: "B", at: "a1" }],
    ["b1 is on line B, not A", "rebase", { id: "B", onto: "A", at: "b1" }],
    ["A line cannot split from itself", "rebase", { id: "B", onto: "B" }],
  ])("%s", (message, name, fields, more) => {
    expect(() => ops[name](sketch(ROWS, more), fields)).toThrow(message);
  });
});

test("a rebase sets where a lot splits off, and settles what was parked there", () => {
  const parked = ops.park(sketch(ROWS), PARK).doc;
  const { doc, summary } = ops.rebase(parked, { id: "B", onto: "A", at: "a1" });
  expect(summary).toBe("Line B now splits from A at a1 (was a root)");
  expect(doc.lines[1]).toMatchObject({ from: "A", at: "a1" });
  expect(notesOf(doc, "b1")).toBeUndefined();
  // Without onto the lot becomes a root again, and the deed it split at goes too, as the exact
  // record below shows.
  const { doc: root, summary: back } = ops.rebase(doc, { id: "B" });
  expect(back).toBe("Line B now splits from nothing (a root) (was A)");
  expect(root.lines[1]).toEqual({ id: "B", name: "Lot B", from: null });
});

import { describe, expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainDoc, Revision } from "../../types";
import { asideNow, deedsSeen, dropSettledParks, lotPairs, meetings, parkedMeetings, parkedNow } from "./meetings";

const NOTE = "Meeting parked: Book 100 Page 1 (open: unclear; waiting on: the plan)";

/** Lot B's first grantor held lot A by a1; the log goes on as given. */
function chain(...log: (Partial<Revision> | ((seen: string) => Partial<Revision>))[]): ChainDoc {
  const doc = sketch("A: 1900 Roe > Day; 1930 Day > Fry\nB: 1920 Day > Poe", { b1: { notes: NOTE } });
  const seen = deedsSeen(doc, ["B", "A"]);
  doc.revisions = log.map((one, at) => {
    const more = typeof one === "function" ? one(seen) : one;
    return { rev: at + 1, at: `t${at + 1}`, by: "merro", op: "", summary: "", ...more };
  });
  return doc;
}
const ref = { lot: "B", held_by: "a1" };
const park = (seen: string) => ({ park: { ...ref, why: "unclear", needs: "the plan", seen } });
const aside = (seen: string) => ({ set_aside: { ...ref, needs: "the plan", seen } });

describe("a parked meeting", () => {
  test("waits, and isn't listed", () => {
    const parked = { ...ref, from: "A", rev: 1, at: "t1", waiting_on: "the plan", why: "unclear", note: NOTE };
    expect(parkedMeetings(chain(park))).toEqual([parked]);
    expect(meetings(chain(park))).toEqual([]);
  });

  test.each<[string, boolean, ChainDoc]>([
    ["reopened", false, chain(park, { unpark: ref })],
    ["parked again", true, chain(park, { unpark: ref }, park)],
    ["undone", false, chain(park, { op: "undo", undid: 1 })],
    ["undone by an older version", false, chain(park, { op: "undo", summary: "Reverted rev 1: parked" })],
    ["after another change was undone", true, chain(park, { op: "undo", undid: 7 }, { op: "undo" })],
  ])("%s: %s", (_, parked, doc) => expect(parkedNow(doc, "B", "a1") !== null).toBe(parked));

  test("is open again when a deed on either lot changes, its note goes or the lots are joined", () => {
    const [amended, unnoted, joined] = [chain(park), chain(park), chain(park)];
    amended.events[1]!.description = "another lot";
    delete unnoted.events[2]!.notes;
    joined.lines[1]!.from = "A";
    for (const doc of [amended, unnoted, joined]) expect(parkedNow(doc, "B", "a1")).toBeNull();
  });
});

test("a meeting set aside stays listed and holds nothing up, until it is ruled out", () => {
  const doc = chain(aside, { unpark: ref });
  expect(meetings(doc)).toMatchObject([{ ...ref, holds: false, set_aside: { waiting_on: "the plan", rev: 1 } }]);
  doc.events[2]!.notes = "Meeting ruled out: Book 100 Page 1";
  expect(asideNow(doc, "B", "a1")).toBeNull();
});

test("the notes of parked meetings go when their lots have become one title, and others stay", () => {
  const doc = chain();
  doc.events[2]!.notes = `Its own words.\n${NOTE}\nMeeting parked: Book 9 Page 9 (open: x; waiting on: y)`;
  const pairs = lotPairs(doc, ["B"]);
  dropSettledParks(doc, pairs);
  expect(doc.events[2]!.notes).toContain(NOTE);
  doc.lines[1]!.from = "A";
  dropSettledParks(doc, pairs);
  expect(doc.events[2]!.notes).toBe("Its own words.\nMeeting parked: Book 9 Page 9 (open: x; waiting on: y)");
});

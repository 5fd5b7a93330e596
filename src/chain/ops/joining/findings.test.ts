import { expect, test } from "vitest";
import type { EventRecord, Fields } from "../../types";
import { carryFindings, findingsLike } from "./findings";

const barn = "except the barn lot of forty feet by the brook";

test.each([
  [barn, "EXCEPT the barn lot, of forty feet by the brook.", true],
  [barn, "excepting the barn lots of forty feet by said brook", true],
  [barn, "reserving a right of way to the spring and the well", false],
  ["a lot 40 feet square at the corner", "a lot 60 feet square at the corner", false],
  ["a lot 2.50 acres by the road", "a lot 2.5 acres by the said road", true],
  ["the northerly half of the barn lot", "the southerly half of the barn lot", false],
  ["the northeasterly part of the barn lot", "the northeast part of the barn lot", true],
  ["lot 12 on the plan of Day", "lot 13 on the plan of Day", false],
  [
    "the corner lot on the plan heretofore sold by me to Ann Roe",
    "the corner lot on the plan heretofore sold by me to Ben Roe",
    false,
  ],
  ["the lot sold to the town, then conveyed to Roe", "the lot sold to the town, later conveyed to Roe", true],
])("%s / %s: one finding, %s", (words, others, isOne) => {
  expect(findingsLike({ words }, { words: others })).toBe(isOne);
});

test("a reservation is no exception, and another record another clause", () => {
  expect(findingsLike({ words: barn, kind: "exception" }, { words: barn, kind: "reservation" })).toBe(false);
  const more = `${barn} and mill`;
  expect(findingsLike({ words: barn, citation: "12/7" }, { words: more, citation: "12/8" })).toBe(false);
});

function carried(name: "exceptions" | "slips", kept: Fields[] | undefined, copy: Fields[]) {
  const into = { id: "a1", [name]: kept } as unknown as EventRecord;
  const from = { id: "b1", [name]: copy } as unknown as EventRecord;
  const before = JSON.stringify([kept, copy]);
  const otherwise = carryFindings(into, from);
  expect(JSON.stringify([kept, copy])).toBe(before);
  return { otherwise, entries: into[name] };
}

test("a copy's findings come under the kept deed's id, with all they hold", () => {
  const { entries } = carried("exceptions", undefined, [
    { key: "b1#x", words: barn, hue: 1 },
    { key: "b12#x", words: "" },
  ]);
  expect(entries).toEqual([
    { key: "a1#x", words: barn, hue: 1 },
    { key: "b12#x", words: "" },
  ]);
  expect(carried("exceptions", undefined, []).entries).toBeUndefined();
});

test("what the kept deed settled holds, and a difference is told", () => {
  const settling = (lot: string, status: string, line?: string) => ({
    lot,
    status,
    why: "it lies north",
    ...(line && { line }),
  });
  const own = { key: "a1#1", words: barn, status: "open", settled: [settling("Lot 4", "inside")] };
  const other = {
    key: "b1#1",
    words: "the same, read otherwise",
    status: "outside",
    traced: "a2",
    settled: [settling("lot  4", "outside", "D"), settling("Lot 5", "outside")],
  };
  const { otherwise, entries } = carried("exceptions", [own], [other]);
  expect(otherwise).toEqual([{ key: "a1#1", lot: "Lot 4", kept: "inside", other: "outside", from: "b1" }]);
  expect(entries).toEqual([{ ...own, traced: "a2", settled: [own.settled[0], other.settled[1]] }]);
});

test("an open finding takes what the copy's was settled as", () => {
  const outside = { words: barn, status: "outside", why: "it lies north" };
  expect(carried("exceptions", [{ words: barn, status: "open" }], [outside]).entries).toEqual([outside]);
  const cured = { words: "the west side", status: "cured", cured_by: "12/7", why: "deed corrected", ruled: "decider" };
  const unreviewed = { words: "the west side", status: "unreviewed", why: "Page 2 says east" };
  expect(carried("slips", [unreviewed], [cured]).entries).toEqual([cured]);
  expect(carried("slips", [unreviewed], [{ ...unreviewed, why: "see the plan" }]).entries).toEqual([unreviewed]);
});

test("nobody is credited with a reading they didn't make", () => {
  const own = { words: barn, none: "a rule of law", none_ruled: "decider" };
  const { entries } = carried("exceptions", [own], [{ words: barn, none: "it was sold back", none_by: "user" }]);
  expect(entries).toEqual([own]);
});

import { expect, test } from "vitest";
import { alsoElsewhere, alsoHere, type ExceptionRow, standingOf } from "./words";

const deeds = (count: number) => Array.from({ length: count }, (_, at) => ({ event: `d${at + 1}` }));

test("the boxes count the deeds, and name four of them", () => {
  expect(alsoHere(deeds(6))).toBe("Also mark the same words in 6 other deeds of this lot: d1; d2; d3; d4; and 2 more");
  expect(alsoElsewhere([{ event: "d1", deed: "Plan 7" }])).toBe("Also in 1 deed of other lots: Plan 7");
});

test.each<[Partial<ExceptionRow>, string]>([
  [{ status: "open" }, "Not yet settled for the target"],
  [{ status: "inside", why: "by the brook" }, "The target lies inside it: by the brook"],
  [{ status: "disputed" }, "disputed"],
  [{ status: "none", none: "a public road", none_by: "user" }, "You marked this as no exception: a public road"],
  [{ status: "none", none: "a public road", kind: "reservation" }, "Read as no reservation: a public road"],
])("%o reads %o", (row, words) => {
  expect(standingOf({ kind: "exception", ...row } as ExceptionRow)).toBe(words);
});

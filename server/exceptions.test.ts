import { expect, test } from "vitest";
import type { ChainDoc, Fields } from "../src/chain/types";
import { exceptionsIn } from "./exceptions";

const held = (exceptions: unknown, target = "Map 3 Lot 14") =>
  exceptionsIn({
    target,
    lines: [{ id: "L14", name: "Map 3 Lot 14" }],
    events: [{ id: "d1", line: "A", date: "1889", exceptions }],
  } as unknown as ChainDoc);
const words = "excepting the mill lot";

test.each<[string, Fields, Fields]>([
  ["open until it is settled", {}, { status: "open", blocking: true }],
  [
    "as an older chain settled it",
    { status: "outside", why: "by the road" },
    { status: "outside", why: "by the road" },
  ],
  [
    "as it was settled for the target",
    { status: "outside", settled: [{ lot: "map 3 lot 14 ", status: "inside", why: "by the brook" }] },
    { status: "inside", blocking: false },
  ],
  [
    "as it was settled for the target's own line, by other words",
    { settled: [{ lot: "the cove lot", line: "L14", status: "outside", why: "north of it", unconfirmed: true }] },
    { status: "outside", unconfirmed: true },
  ],
  [
    "open when it was settled for the lot that had the target's number before",
    { settled: [{ lot: "Map 3 Lot 14", line: "L9", status: "outside", why: "by the road" }] },
    { status: "open", blocking: true },
  ],
  ["open when it was settled for another lot", { status: "outside", settled: [{ lot: "9" }] }, { status: "open" }],
  [
    "as it was settled, with the mark that was credited to the user",
    { status: "inside", why: "by the brook", claimed: "a bound" },
    {
      status: "inside",
      why: 'by the brook · a mark credited to you says "a bound". Make it again if you meant it.',
    },
  ],
  ["no exception", { none: "it names a public road", none_by: "user" }, { status: "none", blocking: false }],
])("a clause stands %s", (_, entry, standing) => {
  expect(held([{ words, ...entry }]).exceptions).toMatchObject([{ event: "d1", line: "A", words, ...standing }]);
});

test("what isn't a clause is passed over", () => {
  expect([held("none"), held([7, { words: ["a"] }])].flatMap(({ exceptions }) => exceptions)).toEqual([]);
});

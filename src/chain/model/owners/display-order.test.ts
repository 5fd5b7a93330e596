import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { Fields } from "../../types";
import { build } from "../graph";
import { displayOrder, passedWhole } from "./display-order";

test.each([
  ["A: 1900 Roe > Day\nB from A: 1950 Day > Elm\nC from A: 1960 Day > Fry", "B A C"],
  ["A: 1900 Roe > Day\nB from A: 1950 Day > Elm\nC from A: 1960 Day > Fry\nD from A: 1970 Day > Oak", "C A D B"],
  ["A: 1900 Roe > Day\nB: 1900 Roe > Day\nC from A: 1950 Day > Elm", "A C B"],
])("lots stand next to the land they met last: %#", (chain, order) => {
  expect(displayOrder(build(sketch(chain))).join(" ")).toBe(order);
});

test("a lot merged into another stands beside it", () => {
  const graph = build(sketch("A: 1900 Roe > Day\nB: 1900 Roe > Day\nC: 1950 Roe > Day", { c1: { merges: ["A"] } }));
  expect(displayOrder(graph)).toEqual(["B", "A", "C"]);
});

const WHOLE = { whole: true };

test.each<[string, string, Record<string, Fields>, string]>([
  ["the records say so", "", { b1: WHOLE }, "A B"],
  ["only the chain's shape says so", "", {}, "A|B"],
  ["its parent has a later deed", "; 1960 Day > Oak", { b1: WHOLE }, "A|B"],
  ["another lot left the parent later", "\nC from A: 1960 Day > Oak", { b1: WHOLE }, "B|A|C"],
  ["two lots each claim it", "\nC from A: 1950 Day > Oak", { b1: WHOLE, c1: WHOLE }, "B|A|C"],
  ["it is drawn as a deed of the parent", "", { b1: { draw: { same_as: "a1" } } }, "A B"],
])("a lot shares its parent's row when %s: %s", (_, more, fields, rows) => {
  const graph = build(
    sketch(
      `A: 1900 Roe > Day${more.startsWith(";") ? more : ""}\nB from A: 1950 Day > Elm${more.startsWith("\n") ? more : ""}`,
      fields,
    ),
  );
  const order = displayOrder(graph, { runs: true });
  expect(order.map((row) => row.join(" ")).join("|")).toBe(rows);
});

const sameAs = (quote: string, same_as?: string) => ({ basis: "same as", quote, ...(same_as && { same_as }) });

test.each([
  ["the same premises conveyed in Book 100 Page 1", undefined, "A"],
  ["being the same premises conveyed to me in 101/1", undefined, null], // that deed is on another lot
  ["being the same premises conveyed to me", undefined, "A"],
  ["a part of the premises conveyed in Book 100 Page 1", undefined, null],
  ["being all and the same premises described in Book 100, Page 1", "a1", "A"],
  ["being all and the same premises described in Book 101, Page 1", "c1", null],
])("a lot placed by %j (%s) took %s's land whole", (quote, repeats, source) => {
  const chain = "A: 1900 Roe > Day\nC: 1900 Oak > Ash\nB from A: 1950 Day > Elm";
  const graph = build(sketch(chain, { b1: { placed: sameAs(quote, repeats) } }));
  expect(passedWhole(graph, "B")).toBe(source);
});

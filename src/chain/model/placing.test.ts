import { expect, test } from "vitest";
import { placedBasis, placedField, recitedWhole } from "./placing";
import { setsApart } from "./words/sentences";

test.each([
  ["Bearings", "calls"],
  ["same_as", "same as"],
  ["Repeats", "same as"],
  ["the deed description", "description"],
  ["own words", "description"],
  ["Assessor’s card", "tax card"],
  ["recorded plat", "plan"],
  ["Neighbours", "abutters"],
  ["the owner", "user"],
  ["Deed's own words", null],
  ["planning", null],
  ["a name", null],
])("'%s' names the basis %s", (words, basis) => {
  expect(placedBasis(words)).toBe(basis);
});

test.each([
  [
    "description: on the northerly side of Elm Street",
    { basis: "description", quote: "on the northerly side of Elm Street" },
  ],
  ['same_as="being the same\npremises"', { basis: "same as", quote: "being the same premises" }],
  ['{"basis": "calls", "quote": "«N 10 E»", "page": "Page 2 of 5"}', { basis: "calls", quote: "N 10 E", page: 2 }],
  [
    { basis: "repeat", quote: "x".repeat(400), same_as: " a1 ", page: "p. 3" },
    { basis: "same as", quote: "x".repeat(400), same_as: "a1", page: 3 },
  ],
  [
    { basis: "plan", quote: "lot 4", same_as: "", page: null },
    { basis: "plan", quote: "lot 4" },
  ],
])("a placing is read from %o", (value, placed) => {
  expect(placedField(value)).toEqual(placed);
});

const words = { basis: "plan", quote: "lot 4" };
test.each([
  ["a name: Roe", '"placed" is {'],
  ["[]", '"placed" is {'],
  [
    { basis: "name", quote: "Roe" },
    '"placed.basis" is one of: calls, description, tax card, plan, same as, abutters, user (',
  ],
  [{ basis: "plan", quote: ' "" ' }, '"placed.quote" is the words'],
  [{ basis: "plan", quote: "x".repeat(401) }, '"placed.quote" is at most 400'],
  [{ ...words, same_as: "a 1" }, '"placed.same_as" is the id'],
  [{ ...words, same_as: "a1" }, '"placed.same_as" goes with'],
  [{ ...words, page: "0" }, '"placed.page" is'],
  [{ ...words, page: "two" }, '"placed.page" is'],
  [{ ...words, page: 2.5 }, '"placed.page" is'],
])("no placing is read from %o", (value, message) => {
  expect(() => placedField(value)).toThrow(message);
});

const BEING = "Being the same premises conveyed in ";
test.each([
  [`${BEING}Volume 193, Page 75.`, true],
  [`${BEING}193/75`, true],
  [`${BEING}193-75`, true],
  [`${BEING}Bk. 0193 at Pg. 075`, true],
  [`${BEING}Book 193 Page 756`, false],
  [`${BEING}1193/75`, false],
  ["Being part of the same land described in Book 193 Page 75", false],
  ["Being the same premises. A way is shown in Book 193 Page 75", false],
  ["Subject to Book 193 Page 75; Being the premises described in Book 193 Page 75", true],
  [`${BEING}a deed of Zed Q. Roe et ux. Mary, dated Jan. 3, 1920, Bk. 193, Pg. 75`, true],
  ["Being the same premises on Elm St. The way is shown in Book 193 Page 75", false],
  ["Being the same lot as Howe Co. Being part of Book 193 Page 75", false],
  ["excepting the lot of Wm. Ash, being the same lot described in Book 193 Page 75", false],
  ["excepting the same lot described in Book 193 Page 75", false],
])("'%s' recites book 193 page 75 whole: %s", (text, whole) => {
  const event = { instrument: { book: "0193", page: 75 } };
  expect(recitedWhole(text, event, setsApart)).toBe(whole);
});

import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import { bookDateProblem } from "./book-dates";
import { placedBasis, placedField, recitedWhole } from "./placing";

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
  ["excepting the same lot described in Book 193 Page 75", false],
])("'%s' recites book 193 page 75 whole: %s", (text, whole) => {
  const event = { instrument: { book: "0193", page: 75 } };
  expect(recitedWhole(text, event, /excepting/)).toBe(whole);
});

test.each([
  ["100 1990-01-01", "450 1950-06-01", true],
  ["450 1950-06-01", "100 1990-01-01", true],
  ["100 1990-01-01", "399 1950-06-01", false],
  ["100 1990-01-01", "450 1989-06-01", false],
  ["100 1990-01-01", "450 1950", false],
  ["100 1990-01-01 Kent", "450 1950-06-01 Kent County", true],
  ["100 1990-01-01 Kent", "450 1950-06-01 Essex", false],
])("a deed in book %s beside one in book %s can't be: %s", (one, other, misfits) => {
  const of = (text: string) => {
    const [, book, date, registry] = /(\S+) (\S+) ?(.*)/.exec(text)!;
    return { date, instrument: { book, page: "7", registry } };
  };
  const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry", { a1: of(one), a2: of(other) });
  expect(bookDateProblem(doc, doc.events[0]!) !== "").toBe(misfits);
});

test("dates that don't fit their books are told with both deeds", () => {
  const doc = sketch("A: 1990-01-01 Roe > Day; 1910 Day > Fry", {
    a2: { instrument: { book: "450", recorded: "1950-06-01" } },
  });
  expect(bookDateProblem(doc, doc.events[0]!)).toContain(
    "The dates don't fit the books: Book 100 Page 1 dated 1990-01-01, and a2, Book 450 Page ?, recorded 1950-06-01. A registry",
  );
});

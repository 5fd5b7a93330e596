import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import { bookDateProblem } from "./book-dates";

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

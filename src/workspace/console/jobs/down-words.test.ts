import { expect, test } from "vitest";
import { downFor, downWhen } from "./down-words";

test.each([
  ["to read the older deeds.", "Merro needs it to read the older deeds."],
  ["the lot's outline; ", "Merro needs it for the lot's outline."],
  ["tomorrow's search", "Merro needs it for tomorrow's search."],
  [undefined, "Merro needs it for this job."],
])("a source wanted for %o is explained", (use, words) => {
  expect(downFor({ for: use })).toBe(words);
});

test("an outage of another day has its day", () => {
  const at = (date: Date) => date.getTime() / 1000;
  const now = new Date(2026, 10, 20, 15);
  expect(downWhen(at(new Date(2026, 10, 20, 14, 41)), now)).toMatch(/^0?2:41 PM$|^14:41$/);
  expect(downWhen(at(new Date(2026, 10, 19, 14, 41)), now)).toMatch(/^\S+ \S+, /);
  expect([downWhen(undefined), downWhen(Number.NaN)]).toEqual(["", ""]);
});

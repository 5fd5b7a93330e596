import { expect, test } from "vitest";
import { anyOf } from "./phrases";

test.each([
  ["to the, feet", ["to  the", "feet"], ["to", "feets"]],
  ["the|said curve(s)", ["the curve", "said curves"], ["curve", "the said curve"]],
  ["(also|and) being", ["being", "also being"], ["also"]],
  ["the … corner", ["the corner", "the true north-east corner"], ["the corner of", "the stake at the old corner"]],
  ["north*, p.o.b", ["north", "northerly", "p.o.b"], ["nor", "pcoxb"]],
])("%s", (phrases, found, others) => {
  const whole = new RegExp(`^${anyOf(phrases)}$`);
  expect([...found, ...others].filter((words) => whole.test(words))).toEqual(found);
});

import { expect, test } from "vitest";
import { keepAtHand, type Pixels } from "./pixels";

test("two large plans stay in memory, those that were drawn last", () => {
  const held = new Set<string>();
  const plan = (name: string): Pixels => ({
    draw: () => Promise.reject() as never,
    held: () => (held.has(name) ? 78e6 : 0),
    letGo: () => void held.delete(name),
  });
  const drawn = ([name, pixels]: [string, Pixels]) => {
    held.add(name);
    keepAtHand(pixels);
  };
  const [first, second, third] = ["first", "second", "third"].map((name): [string, Pixels] => [name, plan(name)]);
  for (const one of [first, second, first, third]) drawn(one!);
  expect([...held]).toEqual(["first", "third"]);
});

/*
 * Changes a text at random through 400 rounds and checks that editsFrom and edited together give
 * back each new text, and its line starts, from the one before.
 */
import { expect, test } from "vitest";
import { edited, editsFrom, type Lines, linesOf } from "./edits";

test("any text comes back from what was there before and its edits", () => {
  // The seed is fixed, so a failing round fails again. The first draw is 7 * 48271 = 337897, and %
  // 4 gives 1: two splices.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const line = () => ["{", "}", "  },", `"id": ${random(50)},`, "", "\u00e9"][random(6)]!;
  let before = "";
  for (let round = 0; round < 400; round++) {
    const lines = before.split("\n");
    for (let change = random(4); change >= 0; change--) {
      const added = Array.from({ length: random(12) }, line);
      lines.splice(random(lines.length + 1), random(8), ...added);
    }
    const text = lines.join("\n") + (random(2) ? "\n" : "");
    const [old, now] = [before, text].map((written) => linesOf(Buffer.from(written))) as [Lines, Lines];
    const back = edited(old, editsFrom(old, now));
    expect([String(back.bytes), String(back.starts)], `round ${round}`).toEqual([text, String(now.starts)]);
    before = text;
  }
});

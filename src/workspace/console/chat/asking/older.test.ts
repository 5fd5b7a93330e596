import { expect, test } from "vitest";
import { fromOlder } from "./older";

test.each([
  [{ toJob: true, sentAs: "m1", jobsBefore: [], error: "The connection broke", elapsed: 9 }, "on its way"],
  [{ sentAs: "m1" }, "on its way"],
  [{ sentAs: "m1", turn: "t1" }, "begun"],
  [{ unsent: true, error: "This didn't reach Merro.", elapsed: 9 }, "never came"],
  [{}, "never came"],
  [{ sentAs: "m1", turn: "t1", elapsed: 9 }, undefined],
])("a chat that an older page kept tells what became of its last message", (reply, fate) => {
  const question = { role: "user", text: "Who owns lot 7?", at: 1, id: "m1" } as const;
  const [asked, told] = fromOlder([question, { role: "merro", content: "", at: 2, ...reply }], "a");
  expect(asked).toMatchObject({ id: "m1" });
  expect(asked?.role === "user" && asked.errand?.fate.is).toBe(fate);
  expect(told).not.toHaveProperty("sentAs");
});

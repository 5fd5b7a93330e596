import { expect, test } from "vitest";
import { runIn } from "./own-world";
import type { Tab } from "./types";

test("a script whose page led on at once doesn't take the next page's along as it ends", async () => {
  let isAttached = false;
  const ends: ((failed: boolean) => void)[] = [];
  const page = {
    isAttached: () => isAttached,
    attach: () => void (isAttached = true),
    detach: () => void (isAttached = false),
    sendCommand: async (method: string) => {
      if (method === "Runtime.evaluate" && (await new Promise((end) => ends.push(end)))) throw new Error("It has gone");
      if (!isAttached) throw new Error("Detached");
      return { frameTree: { frame: { id: "f" } }, executionContextId: 1, result: { value: "done" } };
    },
  };
  const tab = { wc: { debugger: page }, recording: false } as unknown as Tab;
  const first = runIn(tab, "1").catch(() => "gone");
  const second = runIn(tab, "2");
  await expect.poll(() => ends.length).toBe(2);
  ends[0]!(true);
  expect(await first).toBe("gone");
  ends[1]!(false);
  expect([await second, isAttached]).toEqual(["done", false]);
});

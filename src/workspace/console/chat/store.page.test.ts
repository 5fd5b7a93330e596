import { afterEach, expect, test, vi } from "vitest";
import { madeUpConsole } from "../made-up-console.fixture";

afterEach(() => void vi.restoreAllMocks());

test("a chat that the browser has no room for is still there after a look at another project", async () => {
  const { parts, map, toasts } = madeUpConsole();
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("Full", "QuotaExceededError");
  });
  await map.open("A/a.deedmap");
  parts.asking.add("user", "Lot 14 was split in 1962");
  await map.open("B/b.deedmap");
  expect(parts.store.messages).toEqual([]);
  full.mockRestore();
  await map.open("A/a.deedmap");
  expect(parts.store.messages).toMatchObject([{ text: "Lot 14 was split in 1962" }]);
  expect(toasts).toEqual([expect.stringContaining("storage is full")]);

  const key = "corvane.next.chat:A/a.deedmap"; // nor does another tab's chat push it out
  localStorage.setItem(key, JSON.stringify([{ role: "note", text: "Written there", at: 1 }]));
  dispatchEvent(new StorageEvent("storage", { key }));
  expect(parts.store.messages).toMatchObject([{ text: "Written there" }, { text: "Lot 14 was split in 1962" }]);
});

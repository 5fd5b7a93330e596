import { expect, onTestFinished, test, vi } from "vitest";
import { keepText, keptKeys, keptText } from "./kept";

test("in the desktop app nothing is written onto a full disk, and all of it once there is room", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(() => void vi.unstubAllGlobals());
  const disk = new Map([["look", "dark"]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => disk.get(key) ?? null,
    setItem: (key: string, text: string) => disk.set(key, text),
    removeItem: (key: string) => disk.delete(key),
    key: (at: number) => [...disk.keys()][at],
    get length() {
      return disk.size;
    },
  });
  vi.stubGlobal("addEventListener", () => {});
  let room = 9;
  vi.stubGlobal("CorvaneDesktop", { freeSpace: async () => room });
  keepText("chat", "one"); // nobody has looked yet
  await vi.advanceTimersByTimeAsync(0);

  keepText("chat", "two");
  keepText("look", null);
  keepText("layout", "wide");
  expect([...disk]).toEqual([
    ["look", "dark"],
    ["chat", "one"],
  ]);
  expect([keptText("chat"), keptText("look"), keptKeys()]).toEqual(["two", null, ["chat", "layout"]]);
  room = 9e9;
  await vi.advanceTimersByTimeAsync(3000);
  expect([...disk]).toEqual([
    ["chat", "two"],
    ["layout", "wide"],
  ]);
});

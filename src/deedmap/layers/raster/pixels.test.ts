import { afterEach, expect, test, vi } from "vitest";
import { keepAtHand, type Pixels } from "./pixels";

afterEach(() => {
  vi.useRealTimers();
});

test("sheets that were just drawn keep their pixels for a while, together no more than one large plan has", () => {
  vi.useFakeTimers();
  const held = new Set<string>();
  const sheet = (name: string, pixels: number): Pixels => {
    held.add(name);
    return {
      draw: () => Promise.reject() as never,
      held: () => (held.has(name) ? pixels : 0),
      letGo: () => void held.delete(name),
    };
  };
  const deed = sheet("deed", 8e6);
  keepAtHand(deed);
  keepAtHand(sheet("plan", 78e6));
  expect([...held]).toEqual(["plan"]);
  keepAtHand(sheet("tax map", 2e6));
  expect([...held]).toEqual(["plan", "tax map"]);
  vi.runAllTimers();
  expect([...held]).toEqual([]);
});

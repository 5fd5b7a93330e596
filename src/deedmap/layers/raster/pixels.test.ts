import { afterEach, expect, test, vi } from "vitest";
import { keepAtHand, type Pixels } from "./pixels";

afterEach(() => {
  vi.useRealTimers();
});

test("sheets keep their pixels while they are read and for a while after, together no more than one large plan has, or two while they are read", () => {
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
  let isRead = true;
  keepAtHand(sheet("deed", 8e6));
  keepAtHand(sheet("photograph", 80e6), undefined, () => isRead);
  keepAtHand(sheet("plan", 78e6), undefined, () => isRead);
  expect([...held]).toEqual(["photograph", "plan"]);
  vi.advanceTimersByTime(3_600_000);
  expect([...held]).toEqual(["photograph", "plan"]);
  isRead = false;
  vi.runAllTimers();
  expect([...held]).toEqual([]);
  for (const name of ["first", "second"]) keepAtHand(sheet(name, 78e6));
  expect([...held]).toEqual(["second"]);
});

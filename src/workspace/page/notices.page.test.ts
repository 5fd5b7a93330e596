import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { toast } from "./notices";

const lines = () => [...document.querySelectorAll(".toast")].map((line) => line.textContent);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("what failed while another tab was in front is told once, to whoever comes back", () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  for (let times = 0; times < 3; times++) toast("Your change wasn't saved.", true);
  toast("Saved.");
  vi.advanceTimersByTime(60_000);
  expect(lines()).toEqual(["Your change wasn't saved."]);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  vi.advanceTimersByTime(4000);
  expect(lines()).toHaveLength(1);
  vi.advanceTimersByTime(2000);
  expect(lines()).toEqual([]);
});

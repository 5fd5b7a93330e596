import { expect, test, vi } from "vitest";
import type { ConsoleHost } from "../types";
import { createPlace } from "./place";

test("the page opens with the agent once what the owner is typing is done with, and never over a change under way", async () => {
  vi.useFakeTimers();
  const at = { isAsking: true, isSavingChain: true };
  const [reload, toast] = [vi.fn(), vi.fn()];
  const host = {
    map: { unsaved: false, flushSave: async () => {} },
    isAsking: () => at.isAsking,
    isSavingChain: () => at.isSavingChain,
    ...{ reload, toast, settings: { set: () => true }, copy: null },
  } as unknown as ConsoleHost;
  const opened = createPlace(host)(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([reload.mock.calls.length, toast.mock.calls.length]).toEqual([0, 1]);
  at.isAsking = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await opened, reload.mock.calls.length]).toEqual([false, 0]);
  expect(toast).toHaveBeenLastCalledWith("Your last change isn't saved yet. Try again in a moment.", true);
  at.isSavingChain = false;
  expect(await createPlace(host)(true)).toBe(true);
  expect(reload).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

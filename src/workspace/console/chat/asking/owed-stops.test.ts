import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { failure, only, server } from "../../stand-ins.fixture";
import type { ConsoleHost } from "../../types";
import { createOwedStops } from "./owed-stops";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a stop is tried until a server takes it, which each press wakes once", async () => {
  const { apiJSON, sent } = server(failure({ offline: true, merroCode: "asleep" }));
  const merroWake = vi.fn(async () => false);
  let kept: unknown = [];
  const settings = { get: () => kept, set: (_: string, value: unknown) => (kept = value), del: () => (kept = []) };
  const host = { storage: { apiJSON }, settings, connection: { hooks: {} }, edition: { MERRO_DESK: true } };
  const owed = createOwedStops(host as unknown as ConsoleHost, vi.fn(), only({ connection: { merroWake } }));
  const fate = { is: "begun", run: { job: "j1" } } as const;
  owed.owe({ id: "s1", map: "", to: { job: "j1" }, auto: false, stop: true, fate });

  for (const woken of [1, 2]) {
    await expect(owed.press("s1")).rejects.toThrow("Try Stop again in a moment.");
    const before = sent.length;
    for (let look = 0; look < 3; look++) await owed.pay();
    expect([sent.length - before, merroWake.mock.calls.length]).toEqual([3, woken]);
  }
});

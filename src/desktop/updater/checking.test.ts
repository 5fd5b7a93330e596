import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createChecking, type Found, type Told, type UpdateClient } from "./checking";
import { timingsOf } from "./timings";

const HOUR = 3_600_000;
const none: Found = { version: "1.0.0", isNewer: false, isRefused: false };

beforeEach(() => void vi.useFakeTimers({ now: 1e12 }));
afterEach(() => void vi.useRealTimers());

/** Looks find these in turn, the last one again and again; an error is a failed look. */
function begun(found: (Found | Error)[], installs = true) {
  const told: string[] = [];
  const events = { bytes: () => {}, ready: (_: string) => {} };
  const client = {
    look: vi.fn(async () => {
      const next = found.length > 1 ? found.shift()! : found[0]!;
      if (next instanceof Error) throw next;
      return next;
    }),
    endAll: vi.fn(),
    install: vi.fn(() => true),
    onBytes: (callback) => void (events.bytes = callback),
    onReady: (callback) => void (events.ready = callback),
  } satisfies UpdateClient;
  const checking = createChecking({
    timings: () => timingsOf(() => undefined),
    record: { lastOk: Date.now(), missed: 0 },
    keep: () => {},
    tell: ({ state, version }: Told) => void told.push(`${state} ${version}`.trim()),
    isOnline: () => true,
  });
  checking.begin(client, installs);
  return { checking, client, told, events };
}

test("checks that fail for days are said once they matter, and so is the next good one", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const { told, client } = begun([...Array(20).fill(new Error("no line")), none]);
  await vi.advanceTimersByTimeAsync(70 * HOUR);
  expect(told).toEqual([]);
  await vi.advanceTimersByTimeAsync(8 * HOUR);
  expect(told[0]).toBe("unchecked");
  await vi.advanceTimersByTimeAsync(72 * HOUR);
  expect(told.at(-1)).toBe("current");
  expect(client.look.mock.calls.length).toBeGreaterThan(20);
});

test("a feed that doesn't verify offers nothing, and doesn't pass for a check that worked", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const { told } = begun([{ ...none, isRefused: true }]);
  await vi.advanceTimersByTimeAsync(80 * HOUR);
  expect(told[0]).toBe("unchecked");
});

test("a copy that can't install says each time that a newer version is out", async () => {
  const { told, checking } = begun([{ ...none, version: "2.0.0", isNewer: true }], false);
  await vi.advanceTimersByTimeAsync(7 * HOUR);
  expect(told).toEqual(["available 2.0.0", "available 2.0.0"]);
  expect(checking.install()).toBe(false);
});

test("a download is ready to install, and then nothing more is looked for", async () => {
  const download = { done: Promise.resolve(), cancel: vi.fn() };
  const { told, events, checking, client } = begun([{ ...none, version: "2.0.0", isNewer: true, download }]);
  await vi.advanceTimersByTimeAsync(HOUR);
  events.ready("2.0.0");
  await vi.advanceTimersByTimeAsync(24 * HOUR);
  expect([told, client.look.mock.calls.length]).toEqual([["ready 2.0.0"], 1]);
  expect(checking.install()).toBe(true);
});

test("a download that stalls is given up with its requests, and begun again later", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const download = { done: new Promise(() => {}), cancel: vi.fn() };
  const { events, client } = begun([{ ...none, version: "2.0.0", isNewer: true, download }]);
  await vi.advanceTimersByTimeAsync(90_000);
  events.bytes();
  await vi.advanceTimersByTimeAsync(100_000);
  expect(client.endAll).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([download.cancel.mock.calls.length, client.endAll.mock.calls.length]).toEqual([1, 1]);
  await vi.advanceTimersByTimeAsync(7 * HOUR);
  expect(client.look).toHaveBeenCalledTimes(2);
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { failure, only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createStopping, STOP_UNREACHED } from "./stop";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const ASLEEP = failure({ offline: true, merroCode: "asleep" });
const DOWN = failure({ offline: true, merroCode: "failed" });
const SLOW = failure({ offline: true, merroCode: "" });
const REFUSED = failure(409, "It is over.");

interface Case {
  in?: "a browser";
  answers: unknown[];
  /** The shell keeps the stop. */
  keeps?: boolean;
  wakes?: boolean;
  gives: unknown;
  sent: number;
  woken?: number;
}

test.each<[string, Case]>([
  ["taken", { answers: [{}], gives: {}, sent: 1 }],
  ["refused", { answers: [REFUSED], gives: REFUSED.message, sent: 1 }],
  ["in a browser, failing at once", { in: "a browser", answers: [SLOW], gives: SLOW.message, sent: 1 }],
  ["kept for a server asleep", { answers: [ASLEEP], keeps: true, gives: { held: true, down: false }, sent: 1 }],
  ["kept for a server down", { answers: [DOWN], keeps: true, gives: { held: true, down: true }, sent: 1 }],
  ["tried three times on a bad line", { answers: [SLOW], keeps: true, gives: STOP_UNREACHED, sent: 3 }],
  ["kept by nobody, waking the server", { answers: [ASLEEP, ASLEEP, {}], wakes: true, gives: {}, sent: 3, woken: 1 }],
  ["kept by nobody, the server not waking", { answers: [ASLEEP], gives: STOP_UNREACHED, sent: 2, woken: 1 }],
])("a stop %s", async (_, { in: place, answers, keeps = false, wakes = false, gives, sent, woken = 0 }) => {
  const { apiJSON, sent: requests } = server(...answers);
  const merroWake = vi.fn(async () => wakes);
  vi.stubGlobal("CorvaneDesktop", { merroStop: async () => ({ held: keeps }) });
  const host = { storage: { apiJSON }, connection: { hooks: {} }, edition: { MERRO_DESK: !place } };
  const stopJob = createStopping(host as unknown as ConsoleHost, only({ connection: { merroWake } }));

  const outcome = stopJob("j1", true).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toEqual(gives);
  expect([requests.length, merroWake.mock.calls.length]).toEqual([sent, woken]);
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answeredWithin } from "./waits";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pause = (seconds: number) => new Promise((over) => setTimeout(over, seconds * 1000));
const SILENT = "No answer came in time.";

/** A server that begins its answer after the first of these seconds, and sends a letter after each other one. */
function serverThatTakes([first, ...others]: number[], type = "application/json") {
  const called = { off: false };
  const ask = async (signal: AbortSignal) => {
    signal.addEventListener("abort", () => void (called.off = true));
    await pause(first!);
    const body = new ReadableStream({
      async pull(parts) {
        const wait = others.shift();
        if (wait === undefined) return parts.close();
        await pause(wait);
        parts.enqueue(new TextEncoder().encode("a"));
      },
    });
    return new Response(body, { status: 201, headers: { "Content-Type": type } });
  };
  return { ask, called };
}

test.each<[string, seconds: number[], type: string | undefined, comes: string]>([
  ["that never comes", [1e6], undefined, SILENT],
  ["that comes slowly", [29, 29, 29, 29], undefined, "201 aaa"],
  ["that stands still on its way", [1, 1, 1e6], undefined, SILENT],
  ["that is told as things happen", [1, 1, 3600, 1], "text/event-stream; charset=utf-8", "201 aaa"],
])("an answer %s", async (_, seconds, type, comes) => {
  const { ask, called } = serverThatTakes(seconds, type);
  const read = answeredWithin(30_000, ask).then(async (answer) => `${answer.status} ${await answer.text()}`);
  const end = read.catch((error) => error.message);
  await vi.advanceTimersByTimeAsync(4_000_000);
  expect([await end, called.off]).toEqual([comes, comes === SILENT]);
});

test("an answer has time for as long as one comes that was asked for before it", async () => {
  const ask = (...seconds: number[]) => answeredWithin(30_000, serverThatTakes(seconds).ask).then((one) => one.text());
  const ends = Promise.allSettled([ask(1e6), ask(1, 29, 29, 29), ask(100, 1)]);
  await vi.advanceTimersByTimeAsync(150_000);
  expect((await ends).map(({ status }) => status)).toEqual(["rejected", "fulfilled", "fulfilled"]);
});

test("an answer without a body comes as it is", async () => {
  const nothing = new Response(null, { status: 204 });
  Object.defineProperty(nothing, "body", { value: new ReadableStream() }); // as Chromium has it
  expect(await answeredWithin(30_000, async () => nothing)).toBe(nothing);
});

test("who asked can call it off, before the answer and in its middle", async () => {
  for (const seconds of [[9], [1, 9]]) {
    const { ask, called } = serverThatTakes(seconds);
    const stop = new AbortController();
    const read = answeredWithin(30_000, ask, stop.signal).then((answer) => answer.text());
    const end = read.catch((error) => error.name);
    await vi.advanceTimersByTimeAsync(5000);
    stop.abort();
    expect([await end, called.off]).toEqual(["AbortError", true]);
  }
});

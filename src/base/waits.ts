/** Ends with the promise, and rejects with the signal's reason as soon as that is aborted. */
export function orStopped<T>(promise: Promise<T>, signal: AbortSignal): Promise<T> {
  return new Promise((over, stopped) => {
    const stop = () => stopped(signal.reason);
    if (signal.aborted) stop();
    signal.addEventListener("abort", stop, { once: true });
    promise.then(over, stopped).finally(() => signal.removeEventListener("abort", stop));
  });
}

export function pause(ms: number, signal?: AbortSignal): Promise<void> {
  const over = new Promise<void>((end) => setTimeout(end, ms));
  return signal ? orStopped(over, signal) : over;
}

/** How long a notice stays that is to be read to its end. */
export const readingMs = (words: string): number => Math.min(Math.max(2600, 60 * words.length), 12_000);

/** Whatever hangs is called off by then, and holds no connection. */
export async function within<T>(ms: number, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(noAnswer()), ms);
  try {
    return await orStopped(work(late.signal), late.signal);
  } finally {
    clearTimeout(timer);
  }
}

/** Answers that go on for as long as there is something to tell: it means nothing when they are still. */
const STREAMS = /event-stream|ndjson|x-mixed-replace/;
export const isStream = ({ headers }: Response): boolean => STREAMS.test(headers.get("Content-Type") ?? "");

/** Browsers may give these a body all the same, and then refuse them one. 0 is a redirect that isn't followed. */
const WITHOUT_BODY = new Set([0, 204, 205, 304]);

/**
 * The waiting requests, each with its number and since when nothing was heard for it. A browser has few lines to a server:
 * on a slow one, whatever is asked while large files come hasn't left yet.
 */
const waiting = new Set<{ request: number; since: number }>();
let requests = 0;

/**
 * One request, called off once nothing has come of it for so long: a tunnel, a hotspot or a laptop's lid can end a line
 * without a word, and it would be waited for for ever. While bytes come, of its answer or of one that was asked for
 * earlier, it takes as long as it takes.
 */
export async function answeredWithin(
  ms: number,
  ask: (signal: AbortSignal) => Promise<Response>,
  given?: AbortSignal | null,
): Promise<Response> {
  const request = ++requests;
  const line = new AbortController();
  const stop = () => line.abort(given?.reason);
  if (given?.aborted) stop();
  given?.addEventListener("abort", stop, { once: true });

  async function heard<T>(part: Promise<T>): Promise<T> {
    const mine = { request, since: performance.now() };
    let timer: ReturnType<typeof setTimeout> | undefined;
    // A timer started anew for all that wait, at each piece that comes, would take a third longer to open a long scan.
    const look = () => {
      const left = mine.since + ms - performance.now();
      if (left > 0) timer = setTimeout(look, left);
      else line.abort(noAnswer());
    };
    look();
    waiting.add(mine);
    try {
      const came = await orStopped(part, line.signal);
      const now = performance.now();
      for (const other of waiting) if (other.request > request) other.since = now;
      return came;
    } finally {
      clearTimeout(timer);
      waiting.delete(mine);
    }
  }

  const answer = await heard(ask(line.signal));
  if (!answer.body || WITHOUT_BODY.has(answer.status) || isStream(answer)) return answer;
  const reader = answer.body.getReader();
  const body = new ReadableStream<Uint8Array>(
    {
      async pull(parts) {
        const { done, value } = await heard(reader.read());
        if (done) parts.close();
        else parts.enqueue(value);
      },
      cancel: (reason) => reader.cancel(reason),
    },
    { highWaterMark: 0 }, // who reads slowly isn't taken for a line that is still
  );
  return new Response(body, answer);
}

const noAnswer = () => new DOMException("No answer came in time.", "TimeoutError");

/**
 * Windows replaces and moves nothing that is open, be it for this program's own reading, a virus scanner or a backup: most
 * let go of it in a moment. What doesn't is told as busy.
 */
export async function onceFree<T>(
  change: () => Promise<T>,
  held = process.platform === "win32" ? ["EPERM", "EACCES", "EBUSY"] : ["EBUSY"],
): Promise<T> {
  for (let left = 100; ; left--) {
    try {
      return await change();
    } catch (error) {
      if (!held.includes((error as { code?: string }).code ?? "")) throw error;
      if (left === 0) throw Object.assign(error as Error, { code: "EBUSY" });
      await pause(20);
    }
  }
}

import { nextTurn, orStopped } from "../../../../base";

/**
 * A line that nobody waits for any more may still say what is to be stopped. A browser has few connections for a server,
 * and the map needs them too.
 */
const HEARD_OUT_MS = 3000;

/**
 * What a message began comes over its line, or is found in the server's record: whichever tells first ends the other.
 * `over` is aborted then, and whatever the line brings after that is nobody's. One that broke never ends by itself.
 */
export async function race<T>(
  line: (request: AbortSignal, over: AbortSignal) => Promise<T>,
  record: (over: AbortSignal) => Promise<T>,
  stopped?: AbortSignal,
): Promise<T> {
  const request = new AbortController();
  const over = new AbortController();
  const heard = line(request.signal, over.signal);
  // The line tells the record what it heard, and is to have the first word on it.
  const found = record(over.signal).finally(nextTurn);
  const first = Promise.race([heard, found]);
  try {
    return await (stopped ? orStopped(first, stopped) : first);
  } finally {
    over.abort();
    setTimeout(() => request.abort(), HEARD_OUT_MS);
  }
}

/** A line that broke: its record tells the rest. */
export const broken = (): Promise<never> => new Promise(() => {});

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

/** Whatever hangs is called off by then, and holds no connection. */
export async function within<T>(ms: number, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(), ms);
  try {
    return await orStopped(work(late.signal), late.signal);
  } finally {
    clearTimeout(timer);
  }
}

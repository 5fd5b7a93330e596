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

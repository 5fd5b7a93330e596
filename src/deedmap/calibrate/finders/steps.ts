import { nextTurn } from "../../../base";

/**
 * Work that can rest: it yields wherever a frame may come between. Searching a large sheet takes a second, and meanwhile
 * the map must follow the hand.
 */
export type Steps<T> = Generator<undefined, T, undefined>;

const SLICE_MS = 8;

/** To the end without a rest. */
export function atOnce<T>(steps: Steps<T>): T {
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}

/** In slices shorter than a frame. */
export async function betweenFrames<T>(steps: Steps<T>, signal?: AbortSignal): Promise<T> {
  for (;;) {
    const began = performance.now();
    do {
      const { done, value } = steps.next();
      if (done) return value;
    } while (performance.now() - began < SLICE_MS);
    await nextTurn();
    stopIfAborted(signal);
  }
}

export function stopIfAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw Object.assign(new Error("Stopped"), { code: "cancelled" });
}

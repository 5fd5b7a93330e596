/** Follows a pointer from its press until it lets go, wherever it goes. The answer is how it did: by a release or not. */
export function followPointer(
  el: Element,
  press: PointerEvent,
  step: (event: PointerEvent) => void,
): Promise<PointerEvent> {
  const ended = new AbortController();
  try {
    el.setPointerCapture(press.pointerId);
  } catch {
    // The pointer is gone already; its release or cancel ends this.
  }
  return new Promise((resolve) => {
    const hear = (event: Event) => {
      if ((event as PointerEvent).pointerId !== press.pointerId) return;
      if (event.type === "pointermove") return step(event as PointerEvent);
      ended.abort();
      resolve(event as PointerEvent);
    };
    for (const type of ["pointermove", "pointerup", "pointercancel", "lostpointercapture"])
      el.addEventListener(type, hear, { signal: ended.signal });
  });
}

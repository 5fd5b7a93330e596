/** A view on its way from what it showed to what it is to show. */
export interface Glide<View> {
  /** Where it is going; null while it stands still. */
  readonly to: View | null;
  /** `show` hears at every frame how much of the way is done, up to 1: at once where the user wants no motion. */
  start(page: Window, to: View, show: (way: number) => void): void;
  stop(): void;
}

/** It moves by the frames of the window that holds the view: the main one's stop while that is minimised. */
export function createGlide<View>(ms: number): Glide<View> {
  let running: { to: View; page: Window; frame: number } | null = null;

  function stop(): void {
    if (running) cancelFrame(running.page, running.frame);
    running = null;
  }

  return {
    get to() {
      return running?.to ?? null;
    },
    start(page, to, show) {
      stop();
      if (page.matchMedia("(prefers-reduced-motion: reduce)").matches) return show(1);
      const start = page.performance.now();
      const step = () => {
        const time = Math.min(1, (page.performance.now() - start) / ms);
        running = time < 1 ? { to, page, frame: page.requestAnimationFrame(step) } : null;
        show(1 - (1 - time) ** 3);
      };
      running = { to, page, frame: page.requestAnimationFrame(step) };
    },
    stop,
  };
}

/** A number on its way; in the end exactly the last one, and all along one that doesn't change. */
export const between = (from: number, to: number, way: number): number => (way === 1 ? to : from + (to - from) * way);

export function cancelFrame(page: Window, frame: number): void {
  try {
    page.cancelAnimationFrame(frame);
  } catch {
    // The window has closed, and its frames with it.
  }
}

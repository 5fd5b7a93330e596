/** A frame asked of a window that has just been minimised never comes. */
const FRAME_DELAY_MS = 250;

/** Runs once, with the window's next frame or soon after. */
export function nextFrame(view: Window, run: () => void): void {
  let done = false;
  const once = () => {
    if (done) return;
    done = true;
    view.cancelAnimationFrame(request);
    clearTimeout(timer);
    run();
  };
  const request = view.requestAnimationFrame(once);
  const timer = setTimeout(once, FRAME_DELAY_MS);
}

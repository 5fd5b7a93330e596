import { CorvaneRealms } from "../../frame";

interface Shown {
  el: HTMLElement;
  isOpen?(): boolean;
}

interface Watched extends Shown {
  /** Never rejects. */
  ask(): Promise<void>;
  /** How long until the next look. */
  pace(): number;
}

/** Somebody can see the window. */
export const isShowing = ({ el, isOpen }: Shown): boolean =>
  (isOpen ? isOpen() : el.isConnected) && !el.ownerDocument.hidden;

/** Asks again and again while the window shows, one request at a time, and at once when it comes into sight. */
export function keepAsking({ ask, pace, ...window }: Watched): () => Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isBusy = false;
  let wasShown = false;

  function next(ms = pace()): void {
    clearTimeout(timer);
    timer = setTimeout(look, ms);
  }

  async function look(): Promise<void> {
    next();
    if (isBusy || !isShowing(window)) return;
    isBusy = true;
    await ask();
    isBusy = false;
    next();
  }

  function wake(): void {
    const isShown = isShowing(window) && window.el.clientWidth > 0;
    if (isShown && !wasShown) void look();
    wasShown = isShown;
  }

  next(0); // whether it is open can be told once every window stands
  new ResizeObserver(wake).observe(window.el);
  CorvaneRealms.on("visibilitychange", wake);
  return look;
}

const DOUBLE_CLICK_MS = 500;
const STILL_PX = 6;
const PRESS = ["pointerdown", "pointerup", "mousedown", "mouseup", "click", "dblclick"] as const;

/**
 * A double click on the button that closes a dialog was meant for the button: its second press must not reach what stands
 * behind. Call what this gives back as the dialog closes.
 */
export function holdSecondPress(dialog: HTMLElement, win: Window): () => void {
  let first: PointerEvent | null = null;
  dialog.addEventListener("pointerdown", (event) => void (first = event), { capture: true });

  return () => {
    if (!first) return;
    const { clientX, clientY, timeStamp } = first;
    // By when the hand pressed: on a slow machine the press may be heard long after the dialog closed.
    const signal = AbortSignal.timeout(2 * DOUBLE_CLICK_MS);
    let isSecond = false;
    const hold = (event: MouseEvent) => {
      if (event.type === "pointerdown") {
        const isSame = Math.hypot(event.clientX - clientX, event.clientY - clientY) < STILL_PX;
        isSecond = isSame && event.timeStamp - timeStamp < DOUBLE_CLICK_MS;
      }
      const isKeys = event.type === "click" && event.detail === 0;
      if (!isSecond || isKeys || (event.target as Element).closest?.(".dlg-back")) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const type of PRESS) win.addEventListener(type, hold, { capture: true, signal });
  };
}

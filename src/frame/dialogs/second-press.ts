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
    const left = first ? first.timeStamp + DOUBLE_CLICK_MS - performance.now() : 0;
    if (!first || left <= 0) return;
    const { clientX, clientY } = first;
    const signal = AbortSignal.timeout(left);
    const hold = (event: MouseEvent) => {
      const isSame = Math.hypot(event.clientX - clientX, event.clientY - clientY) < STILL_PX;
      if (!isSame || (event.target as Element).closest?.(".dlg-back")) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const type of PRESS) win.addEventListener(type, hold, { capture: true, signal });
  };
}

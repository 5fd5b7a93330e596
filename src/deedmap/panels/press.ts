/**
 * A panel is drawn anew by its own changes, and a click that leaves a field has the field's change saved first: what it was
 * aimed at must still be there. Answers whether a button of the panel is held down; `released` runs after its click.
 */
export function watchPress(panel: HTMLElement, released: () => void): () => boolean {
  let isPressed = false;
  panel.addEventListener("pointerdown", ({ target }) => {
    if (!(target as Element).closest("button, .tick, .ui-seg-b")) return;
    isPressed = true;
    const ended = new AbortController();
    const release = () => {
      ended.abort();
      setTimeout(() => {
        isPressed = false;
        released();
      });
    };
    const view = panel.ownerDocument.defaultView!;
    for (const end of ["pointerup", "pointercancel"]) view.addEventListener(end, release, { signal: ended.signal });
  });
  return () => isPressed;
}

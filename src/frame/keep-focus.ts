import { CorvaneRealms } from "./realms";

/** Where the keys go on in a box that has lost the focus. */
interface Options {
  /** Without one, the box itself, which then takes a `tabindex`. */
  rest?(): HTMLElement;
  signal?: AbortSignal;
}

/**
 * What was pressed by keyboard may be switched off, hidden or made anew by its own press. The browser then drops the
 * focus, and the keys would start again from the top of the page. Here the box keeps it, and what can be pressed again
 * has it back.
 */
export function keepFocus(box: HTMLElement, { rest = () => box, signal }: Options = {}): void {
  let last: HTMLElement | null = null;

  /** A dialog over the box gives the focus back. */
  const isOver = (target: Element) => !box.contains(target) && !!target.closest?.(".dlg-back");

  const ends = [
    CorvaneRealms.on("focusin", (event) => {
      const target = event.target as HTMLElement;
      if (target !== box && !isOver(target)) last = box.contains(target) ? target : null;
    }),
    // A press on bare ground takes the focus from everything, and is meant to.
    CorvaneRealms.on("pointerdown", (event) => {
      const target = event.target as Element;
      if (!last?.contains(target) && !isOver(target)) last = null;
    }),
  ];

  const watch = new MutationObserver(() => {
    if (!last) return;
    const { activeElement, body } = box.ownerDocument;
    if (activeElement && ![body, box, last].includes(activeElement as HTMLElement)) return;
    const next = last.isConnected && !last.closest("[hidden], :disabled") ? last : rest();
    if (next !== activeElement) next.focus({ preventScroll: true });
  });
  watch.observe(box, { childList: true, subtree: true, attributes: true, attributeFilter: ["disabled", "hidden"] });
  signal?.addEventListener("abort", () => {
    watch.disconnect();
    for (const end of ends) end();
  });
}

import { canFocus, controlsIn, onceFocusRests } from "./focus";
import { CorvaneRealms } from "./realms";

/** Where the keys go on in a box that has lost the focus. */
interface Options {
  /** Without one, what now stands where the last control stood, else the box itself, which then takes a `tabindex`. */
  rest?(): HTMLElement;
  /** Has the keys while the last control is switched off, if it says something then; else the box has them. */
  meanwhile?: HTMLElement;
  signal?: AbortSignal;
}

/**
 * What was pressed by keyboard may be switched off, hidden or made anew by its own press. The browser then drops the
 * focus, and the keys would start again from the top of the page. Here the box keeps it, and what can be pressed again
 * has it back.
 */
export function keepFocus(box: HTMLElement, { rest, meanwhile = box, signal }: Options = {}): void {
  let last: HTMLElement | null = null;
  /** Where it stood among the box's controls, and how many there were. */
  let place = 0;
  let count = 0;
  let judging = false;

  /** A dialog over the box gives the focus back. */
  const isOver = (target: Element) => !box.contains(target) && !!target.closest?.(".dlg-back");

  const ends = [
    CorvaneRealms.on("focusin", (event) => {
      const target = event.target as HTMLElement;
      if (target === box || target === meanwhile || isOver(target)) return;
      last = box.contains(target) ? target : null;
      if (!last) return;
      const controls = controlsIn(box);
      place = controls.indexOf(last);
      count = controls.length;
    }),
    // A press on bare ground takes the focus from everything, and is meant to.
    CorvaneRealms.on("pointerdown", (event) => {
      const target = event.target as Element;
      if (!last?.contains(target) && !isOver(target)) last = null;
    }),
  ];

  /** The control that went for good gives way to its neighbor; one that is switched off for a while has the keys back. */
  const next = (was: HTMLElement): HTMLElement => {
    if (was.isConnected && !was.closest("[hidden], [inert], :disabled")) return was;
    if (rest) return rest();
    if (was.isConnected) return meanwhile.textContent ? meanwhile : box;
    const controls = controlsIn(box);
    if (controls.length >= count) return controls.slice(place).find(canFocus) ?? box; // made anew
    // Its row was deleted. What stood behind it still does; above it, more than the row may have gone.
    const after = controls.slice(Math.max(0, controls.length - (count - 1 - place))).filter(canFocus);
    return after.find(({ textContent }) => textContent === was.textContent) ?? after[0] ?? box;
  };

  function judge(): void {
    judging = false;
    if (!last) return;
    const { activeElement, body } = box.ownerDocument;
    if (activeElement && ![body, box, meanwhile, last].includes(activeElement as HTMLElement)) return;
    const to = next(last);
    if (to !== activeElement) to.focus({ preventScroll: true });
  }

  // Between two boxes nothing has the focus for a moment, and what the first one changes as it is left is heard just then.
  const watch = new MutationObserver(() => {
    if (!last || judging) return;
    judging = true;
    onceFocusRests(box.ownerDocument, judge, signal);
  });
  watch.observe(box, {
    childList: true,
    subtree: true,
    attributes: true,
    attributeFilter: ["disabled", "hidden", "inert"],
  });
  signal?.addEventListener("abort", () => {
    watch.disconnect();
    for (const end of ends) end();
  });
}

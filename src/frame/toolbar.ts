/**
 * Makes a toolbar or a list of tabs one stop of the Tab key: the arrow keys, Home and End go from button to button.
 * Boxes to type or slide in use those keys themselves and stay stops of their own. Buttons may come and go. The window
 * manager does this for every window's header. The answer ends it.
 */
export function asToolbar(bar: HTMLElement): () => void {
  let last: HTMLElement | undefined;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const ended = new AbortController();
  const { signal } = ended;
  const buttons = () => [...bar.querySelectorAll<HTMLElement>(BUTTONS)].filter(canFocus);

  function settle(): void {
    waiting = undefined;
    const all = buttons();
    const focused = all.find((button) => button === bar.ownerDocument.activeElement);
    const chosen = all.find((button) => button.getAttribute("aria-selected") === "true");
    const stop = focused ?? chosen ?? all.find((button) => button === last) ?? all[0];
    for (const button of all) {
      const index = button === stop ? 0 : -1;
      if (button.tabIndex !== index) button.tabIndex = index;
    }
  }
  const settleSoon = () => {
    waiting ??= setTimeout(settle);
  };

  bar.addEventListener(
    "focusin",
    ({ target }) => {
      last = target as HTMLElement;
      settle();
    },
    { signal },
  );
  bar.addEventListener("focusout", settleSoon, { signal });
  bar.addEventListener(
    "keydown",
    (event) => {
      if (event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return;
      const all = buttons();
      const at = all.indexOf(event.target as HTMLElement);
      const next = at < 0 ? undefined : neighbour(all, at, event.key, bar.ariaOrientation === "vertical");
      if (!next) return;
      event.preventDefault();
      event.stopPropagation(); // the window behind may move by the same keys
      next.focus();
    },
    { signal },
  );

  // What is hidden, by its state or for want of room, can't be the one stop.
  const changes = new MutationObserver(settleSoon);
  changes.observe(bar, { subtree: true, childList: true, attributeFilter: ["hidden", "disabled", "aria-selected"] });
  const sizes = new ResizeObserver(settleSoon);
  sizes.observe(bar);
  return () => {
    ended.abort();
    changes.disconnect();
    sizes.disconnect();
    clearTimeout(waiting);
  };
}

const BUTTONS = "button, a[href], [role=button], [role=tab]";

// Visibility doesn't count: a window that is still starting hides itself so, and nobody would hear when that ends.
const canFocus = (button: HTMLElement): boolean => !button.matches(":disabled") && button.checkVisibility();

/** Where an arrow key, Home or End leads from one of several things in a row, or else above each other. */
export function neighbour<T>(all: readonly T[], at: number, key: string, isVertical: boolean): T | undefined {
  const [back, on] = isVertical ? ["ArrowUp", "ArrowDown"] : ["ArrowLeft", "ArrowRight"];
  const places = new Map([
    [back, at - 1],
    [on, (at + 1) % all.length],
    ["Home", 0],
    ["End", -1],
  ]);
  const place = places.get(key);
  return place === undefined ? undefined : all.at(place);
}

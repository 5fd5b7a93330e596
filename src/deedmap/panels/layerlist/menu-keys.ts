const TYPING = "input:not([type=range]), select, textarea";

/** What the arrow keys go through: the opacity, while it can be changed, and every entry. */
export const itemsOf = (box: HTMLElement) => [
  ...box.querySelectorAll<HTMLElement>("input[type=range]:not(:disabled), [role=menuitem]"),
];

/** Moves the focus through an open layer menu by keys and by the pointer. `close` gives it back to the menu's ⋯. */
export function attachMenuKeys(box: HTMLElement, close: () => void): void {
  const focused = () => box.ownerDocument.activeElement as HTMLElement | null;
  let last = "";

  function take(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
  }

  // Before anything inside the menu sees it: one press closes, whatever has the focus.
  box.addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "Escape") return;
      take(event);
      close();
    },
    { capture: true },
  );

  box.addEventListener("keydown", (event) => {
    const target = event.target as HTMLElement;
    if (target.matches(TYPING) || event.altKey || event.ctrlKey || event.metaKey) return;
    const next = nextItem(event.key, target);
    if (!next) return;
    take(event);
    next.focus();
  });

  function nextItem(key: string, target: HTMLElement): HTMLElement | undefined {
    const items = itemsOf(box);
    const at = items.indexOf(target);
    const onEntry = target === box || (at >= 0 && !target.matches("input"));
    if (key === "ArrowDown") return items[(at + 1) % items.length];
    if (key === "ArrowUp") return items.at(at > 0 ? at - 1 : -1);
    if (key === "Home" && onEntry) return items[0];
    if (key === "End" && onEntry) return items.at(-1);
    return key === "Enter" && target === box ? items[0] : undefined;
  }

  // One entry is lit, by keys or by the pointer. A list scrolled by keys moves under a pointer that lies still.
  box.addEventListener("pointermove", (event) => {
    const place = `${event.screenX},${event.screenY}`;
    if (place === last) return;
    last = place;
    const entry = (event.target as HTMLElement).closest<HTMLElement>("[role=menuitem]");
    if (entry && entry !== focused() && !focused()?.matches(`.dm-menu-details :is(${TYPING})`))
      entry.focus({ preventScroll: true });
  });
}

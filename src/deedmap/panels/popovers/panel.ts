import type { MapContext } from "../../context";
import type { PopOptions, Popovers } from "../../parts";

const EDGE = 8;
const GAP = 6;
const MARGIN = 14;
const LEAST_HEIGHT = 120;
/** Whoever presses there goes on to something else. */
const LEAVING = "[role=menubar], [role=menu], [role=dialog]";

/** The one panel that opens beside a button. */
export function installPanel(map: MapContext): Pick<Popovers, "open" | "close" | "place"> {
  const { els } = map;
  const { pop, root } = els;
  let anchor: HTMLElement | null = null;
  let options: PopOptions = {};
  let watched: Document | null = null;
  /** What the styles allow a panel; placing it writes over that. */
  const ownHeights = new WeakMap<Element, number>();

  function open(button: HTMLElement, content: HTMLElement, given: PopOptions = {}): void {
    close();
    anchor = button;
    options = { ...given };
    pop.replaceChildren(content);
    pop.hidden = false;
    place();
    setTimeout(() => {
      if (pop.firstElementChild !== content) return;
      watched = root.ownerDocument; // the map may be in a window of its own
      watched.addEventListener("pointerdown", popOutside, true);
    });
    if (given.focus !== false) pop.querySelector<HTMLElement>("input, button")?.focus();
  }

  function close(): void {
    if (pop.hidden) return;
    const { closed } = options;
    const button = anchor;
    const hadFocus = pop.contains(root.ownerDocument.activeElement);
    pop.hidden = true;
    pop.replaceChildren();
    watched?.removeEventListener("pointerdown", popOutside, true);
    watched = anchor = null;
    options = {};
    closed?.();
    if (hadFocus) button?.focus({ preventScroll: true });
  }

  /** Buttons that open panels see to them in their own click. */
  function popOutside({ target }: Event): void {
    const at = target as Element;
    if (options.keeps === "typed" && !at.closest?.(LEAVING)) return;
    const openers = [els.addBtn, els.mapBtn, els.geoBtn, at.closest?.("[data-dm=more]")];
    if (!pop.contains(at) && !openers.some((button) => button?.contains(at))) close();
  }

  function place(button?: HTMLElement): void {
    if (button) anchor = button;
    const content = pop.firstElementChild as HTMLElement | null;
    if (pop.hidden || !anchor || !content) return;
    const within = root.getBoundingClientRect();
    const beside = anchor.getBoundingClientRect();

    const left = options.flip ? beside.right - within.left - pop.offsetWidth : beside.left - within.left;
    let top = beside.bottom - within.top + GAP;
    const most = heightOf(content);
    let room = Math.max(LEAST_HEIGHT, within.bottom - beside.bottom - MARGIN);
    if (options.flip) {
      const wanted = Math.min(most, content.scrollHeight + 2);
      const above = beside.top - within.top - MARGIN;
      if (wanted > room && above > room) {
        room = above;
        top = beside.top - within.top - GAP - Math.min(wanted, room);
      }
    }
    pop.style.left = `${Math.max(EDGE, Math.min(left, within.width - pop.offsetWidth - EDGE))}px`;
    pop.style.top = `${top}px`;
    content.style.maxHeight = `${Math.min(most, room)}px`;
  }

  function heightOf(content: HTMLElement): number {
    const known = ownHeights.get(content);
    if (known !== undefined) return known;
    const read = Number.parseFloat(getComputedStyle(content).maxHeight);
    const most = Number.isFinite(read) ? read : Number.POSITIVE_INFINITY;
    ownHeights.set(content, most);
    return most;
  }

  pop.addEventListener("input", () => {
    if (options.keeps) options.keeps = "typed";
  });
  new ResizeObserver(() => place()).observe(root);
  return { open, close, place };
}

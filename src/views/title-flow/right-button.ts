/**
 * The right button pans like the left one, and opens its menu only when it didn't move. Some systems ask for the menu
 * as the button goes down, others after it comes up.
 */
export interface RightPan {
  end(moved: boolean, released: boolean): void;
}

const DROPPED_FOR = 600;

export function watchMenus(field: HTMLElement): { startPan(): RightPan } {
  let isPanning = false;
  let held: { target: Element; x: number; y: number } | null = null;
  let dropUntil = 0;
  let isOwn = false;

  // Before anything inside the field hears of it.
  field.addEventListener(
    "contextmenu",
    (event) => {
      if (isOwn) return;
      const isDropped = Date.now() < dropUntil;
      if (!isPanning && !isDropped) {
        dropUntil = 0;
        return;
      }
      event.preventDefault();
      event.stopPropagation();
      if (isPanning) held = { target: event.target as Element, x: event.clientX, y: event.clientY };
    },
    true,
  );

  function openMenu({ target, x, y }: NonNullable<typeof held>): void {
    const page = field.ownerDocument;
    const there = target.isConnected ? target : page.elementFromPoint(x, y);
    if (!there || !field.contains(there)) return;
    const options = { bubbles: true, cancelable: true, button: 2, clientX: x, clientY: y, view: page.defaultView };
    isOwn = true;
    there.dispatchEvent(new page.defaultView!.MouseEvent("contextmenu", options));
    isOwn = false;
  }

  return {
    startPan() {
      isPanning = true;
      held = null;
      dropUntil = 0;
      return {
        end(moved, released) {
          isPanning = false;
          const menu = held;
          held = null;
          if (moved) dropUntil = Date.now() + DROPPED_FOR;
          else if (menu && released) openMenu(menu);
        },
      };
    },
  };
}

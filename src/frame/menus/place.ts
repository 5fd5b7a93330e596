export interface Size {
  width: number;
  height: number;
}

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

const EDGE = 8;

/** Under the button of a menu. */
export const below = (anchor: Box) => ({ x: anchor.left, y: anchor.bottom + 4 });

/** Beside the item of a submenu: at its right, or at its left where the window ends. */
export function beside(anchor: Box, popup: Size, win: Size) {
  const right = anchor.right - 2;
  const fits = right + popup.width <= win.width - EDGE;
  return { x: fits ? right : anchor.left - popup.width + 2, y: anchor.top - 5 };
}

/** Wholly inside the window, or at least its beginning. */
export function inside({ x, y }: { x: number; y: number }, popup: Size, win: Size) {
  const held = (at: number, room: number) => Math.max(EDGE, Math.min(at, room - EDGE));
  return { x: held(x, win.width - popup.width), y: held(y, win.height - popup.height) };
}

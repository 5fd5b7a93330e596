import type { WebRect } from "../../base/types";

/** Round the real page, inside its box, the owner's frame shows. */
const FRAME = 3;
const SMALLEST = 20;

type Box = Pick<DOMRect, "left" | "top" | "right" | "bottom" | "width" | "height">;

/** Where the real page lies: the part of its box in sight, or null where it is too small or something covers it. */
export function roomFor(box: Box, area: Box, covers: readonly Box[]): WebRect | null {
  const left = Math.max(box.left, area.left);
  const top = Math.max(box.top, area.top);
  const right = Math.min(box.right, area.right);
  const bottom = Math.min(box.bottom, area.bottom);
  const part = { left, top, right, bottom, width: right - left, height: bottom - top };
  if (part.width <= SMALLEST || part.height <= SMALLEST || covers.some((cover) => overlap(cover, part))) return null;
  return { x: left + FRAME, y: top + FRAME, w: part.width - 2 * FRAME, h: part.height - 2 * FRAME };
}

const overlap = (one: Box, other: Box): boolean =>
  one.width > 0 && one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

/** The dialogs and menus open in a document. One that isn't docked covers all of it, wherever its box stands. */
export function coversIn(doc: Document): Box[] {
  return [...doc.querySelectorAll<HTMLElement>(".dlg-back, .mb-pop")].map((el) => {
    const box = el.matches(".dlg-back.docked") ? (el.querySelector(".dlg") ?? el) : el;
    if (box !== el || el.matches(".mb-pop")) return box.getBoundingClientRect();
    const far = 1e6;
    return { left: -far, top: -far, right: far, bottom: far, width: 2 * far, height: 2 * far };
  });
}

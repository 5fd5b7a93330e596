import { h } from "../../base";
import { followPointer } from "../follow-pointer";
import type { Gap, Rect } from "../layout";
import { CORNERS, type Corner, type Desk, type ManagedWindow } from "./desk";
import { setGap } from "./gaps";
import { save } from "./save";

/** Pixels by which edges may miss each other and still touch. */
const TOUCH = 1.5;

/** A handle on each corner of a docked window that can move, to drag both ways at once. `layOut` shows the change. */
export function placeCorners(desk: Desk, layOut: () => void): void {
  const { placed, windows, cornerHandles } = desk;
  for (const window of windows) {
    const rect = placed.windows.get(window.id);
    for (const corner of CORNERS) {
      const moves = rect ? gapsAt(placed.gaps, rect, corner, desk.gap) : [];
      window.cornerPictures.get(corner)?.toggleAttribute("hidden", moves.length < 2);
      const key = `${window.id} ${corner}`;
      let handle = cornerHandles.get(key);
      if (!handle && moves.length) {
        handle = cornerHandle(desk, window, corner, layOut);
        cornerHandles.set(key, handle);
        desk.workspace.append(handle);
      }
      if (!handle) continue;
      handle.hidden = !moves.length;
      if (!rect || !moves.length) continue;
      handle.dataset.moves = moves.length === 2 ? corner : moves[0]!.isRow ? "x" : "y";
      handle.style.left = `${corner.endsWith("e") ? rect.x + rect.w : rect.x}px`;
      handle.style.top = `${corner.startsWith("s") ? rect.y + rect.h : rect.y}px`;
    }
  }
}

/** The gaps that move a window's corner: one across, one down, either or none. */
function gapsAt(gaps: readonly Gap[], window: Rect, corner: Corner, gap: number): Gap[] {
  const isEast = corner.endsWith("e");
  const isSouth = corner.startsWith("s");
  const touches = (one: number, other: number) => Math.abs(one - other) <= TOUCH;
  const covers = (start: number, length: number, from: number, size: number) =>
    start <= from + TOUCH && start + length >= from + size - TOUCH;

  const across = gaps.find(
    ({ isRow, at, rect }) =>
      isRow &&
      (isEast ? touches(at, window.x + window.w) : touches(at + gap, window.x)) &&
      covers(rect.y, rect.h, window.y, window.h),
  );
  const down = gaps.find(
    ({ isRow, at, rect }) =>
      !isRow &&
      (isSouth ? touches(at, window.y + window.h) : touches(at + gap, window.y)) &&
      covers(rect.x, rect.w, window.x, window.w),
  );
  return [across, down].filter((found) => found !== undefined);
}

function cornerHandle(desk: Desk, { id, title }: ManagedWindow, corner: Corner, layOut: () => void): HTMLElement {
  const handle = h("div", { class: "wm-corner", title: `Drag to resize the ${title} window` });

  function moves(): number[] {
    const { placed, gap } = desk;
    const rect = placed.windows.get(id);
    return rect ? gapsAt(placed.gaps, rect, corner, gap).map((found) => placed.gaps.indexOf(found)) : [];
  }
  function light(isLit: boolean): void {
    const lit = isLit ? moves() : [];
    desk.gapBars.forEach((bar, index) => {
      bar.classList.toggle("wm-lit", lit.includes(index));
    });
  }

  handle.addEventListener("pointerenter", () => light(true));
  handle.addEventListener("pointerleave", () => light(false));
  handle.addEventListener("pointerdown", async (press) => {
    if (press.button !== 0 || desk.narrow.matches) return;
    press.preventDefault();
    const starts = moves().map((index) => ({ index, at: desk.placed.gaps[index]!.at }));
    document.body.classList.add("wm-resizing");
    await followPointer(handle, press, (event) => {
      for (const { index, at } of starts) {
        const gap = desk.placed.gaps[index];
        if (!gap) continue;
        setGap(desk, gap, at + (gap.isRow ? event.clientX - press.clientX : event.clientY - press.clientY));
      }
      layOut();
    });
    document.body.classList.remove("wm-resizing");
    save(desk);
  });
  return handle;
}

import { layoutTree, type Rect, windowsOf } from "../layout";
import { showOwnButton } from "./chrome";
import { placeCorners } from "./corners";
import { type Desk, isDocked, isOpen, isPopped } from "./desk";
import { placeGaps } from "./gaps";

const GAP_DEFAULT = 8;

/** Lays the tree out on the page and tells the workspace. */
export function apply(desk: Desk): void {
  const { layout, windows, workspace, narrow } = desk;
  const isStacked = narrow.matches;
  workspace.classList.toggle("wm-stacked", isStacked);
  desk.gap = gapOf(workspace);
  desk.placed = isStacked
    ? { windows: new Map(), gaps: [] }
    : layoutTree(layout.tree, areaOf(workspace, desk.gap), desk.gap);

  const inOrder = windowsOf(layout.tree);
  for (const window of windows) {
    const { id, el } = window;
    el.classList.toggle("wm-popped", isPopped(desk, id));
    el.classList.toggle("wm-docked", isDocked(desk, id));
    el.hidden = !isOpen(desk, id);
    el.style.order = isStacked ? String(isDocked(desk, id) ? inOrder.indexOf(id) : inOrder.length) : "";
    setPlace(el, desk.placed.windows.get(id) ?? null);
    showOwnButton(desk, window);
  }
  showNote(desk, isStacked);
  placeGaps(desk);
  placeCorners(desk);
  for (const window of windows) {
    if (!isOpen(desk, window.id)) continue;
    window.unroll?.();
    window.unroll = null;
  }
  desk.options.onChange?.();
}

/** The workspace's inner box less one gap on every side, from its inner edge. */
export const areaOf = ({ clientWidth, clientHeight }: HTMLElement, gap: number): Rect => ({
  x: gap,
  y: gap,
  w: Math.max(0, clientWidth - 2 * gap),
  h: Math.max(0, clientHeight - 2 * gap),
});

export function setPlace({ style }: HTMLElement, rect: Rect | null): void {
  style.left = rect ? `${rect.x}px` : "";
  style.top = rect ? `${rect.y}px` : "";
  style.width = rect ? `${rect.w}px` : "";
  style.height = rect ? `${rect.h}px` : "";
}

/** The look decides the room between windows, and may change at any time. */
function gapOf(workspace: HTMLElement): number {
  const gap = Number.parseFloat(getComputedStyle(workspace).getPropertyValue("--gap"));
  return gap >= 0 ? gap : GAP_DEFAULT;
}

function showNote(desk: Desk, isStacked: boolean): void {
  const { note, layout, windows } = desk;
  const isInPage = ({ id }: { id: string }) => isOpen(desk, id) && !isPopped(desk, id);
  note.hidden = isStacked ? windows.some(isInPage) : layout.tree !== null;
  if (note.hidden) return;
  note.textContent = Object.keys(layout.popped).length
    ? "Every open window is in a window of its own. Its button puts it back here; the Window menu opens the others."
    : "Every window is closed. Open windows using the Window menu in the upper left.";
}

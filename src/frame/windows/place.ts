import { layoutTree, windowsOf } from "../layout";
import { placeCorners } from "./corners";
import { type Desk, isDocked, isOpen, isPopped } from "./desk";
import { placeGaps } from "./gaps";
import { showOwnButton } from "./own-buttons";
import { areaOf, setPlace } from "./rects";

const GAP_DEFAULT = 8;

/** Lays the tree out on the page and tells the workspace. */
export function apply(desk: Desk): void {
  const { layout, windows, workspace, narrow } = desk;
  const isStacked = narrow.matches;
  workspace.classList.toggle("wm-stacked", isStacked);
  desk.gap = gapOf(workspace);
  desk.area = isStacked ? null : areaOf(workspace, desk.gap);
  desk.placed = desk.area ? layoutTree(layout.tree, desk.area, desk.gap) : { windows: new Map(), gaps: [] };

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
  const again = () => apply(desk);
  placeGaps(desk, again);
  placeCorners(desk, again);
  for (const window of windows) {
    if (!isOpen(desk, window.id)) continue;
    window.unroll?.();
    window.unroll = null;
  }
  desk.options.onChange?.();
}

/** An observer tells of the size that it finds first, too. */
export function hasNewSize({ area, gap, workspace }: Desk): boolean {
  const now = areaOf(workspace, gap);
  return area !== null && (now.w !== area.w || now.h !== area.h);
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

import { clean, freshLayout, homePlaceOf, type Layout, plain, type Rect, read, rectOf, type WindowId } from "../layout";
import { close } from "./close";
import { type Desk, isDocked, isOpen } from "./desk";
import { EDGE_SHARE, insertAlong, insertAlongOwnEdge, insertHome, open, settle } from "./docking";
import { apply } from "./place";
import { leave, popOut } from "./popout";
import { noteScreenPlaces, save } from "./save";
import type { LayoutSnapshot } from "./types";

export function reset(desk: Desk): void {
  replaceLayout(desk, () => freshLayout(desk.windows, desk.options.defaultLayout));
  apply(desk);
  save(desk);
}

/** Closes every window, and keeps the arrangement for Show all. */
export function hideAll(desk: Desk): void {
  const ids = desk.windows.map(({ id }) => id).filter((id) => isOpen(desk, id));
  if (!ids.length) return;
  const { tree, home } = plain(desk.layout);
  for (const id of ids) close(desk, id);
  desk.layout.hidden = { tree, home };
  save(desk);
}

export function showAll(desk: Desk): void {
  const { layout, windows } = desk;
  const { hidden } = layout;
  delete layout.hidden;
  if (hidden && windows.every(({ id }) => !isOpen(desk, id))) {
    restore(desk, hidden);
    apply(desk);
  } else {
    for (const { id, onDemand } of windows) if (!onDemand) open(desk, id);
  }
  save(desk);
}

function restore(desk: Desk, { tree, home, float }: NonNullable<Layout["hidden"]>): void {
  const { layout, windows } = desk;
  layout.closed = {};
  layout.home = {};
  layout.tree = clean(
    tree,
    windows.map(({ id }) => id),
  );
  for (const { id } of windows) {
    const place = homePlaceOf(home[id], windows);
    if (place) layout.home[id] = place;
  }
  const floating = (float ?? {}) as Record<WindowId, unknown>;
  for (const window of windows) {
    if (rectOf(floating[window.id]) && !isDocked(desk, window.id)) insertHome(desk, window);
  }
  for (const window of windows) {
    if (isDocked(desk, window.id)) continue;
    if (window.onDemand) layout.closed[window.id] = "docked";
    else insertAlongOwnEdge(desk, window);
  }
}

export function snapshot(desk: Desk): LayoutSnapshot {
  noteScreenPlaces(desk);
  const { tree, home, closed, popped } = plain(desk.layout);
  return { tree, home, closed, popped };
}

export function setLayout(desk: Desk, saved: unknown, fits?: ((place: Rect) => boolean) | null): number {
  replaceLayout(desk, () => read(saved, desk.windows, desk.options.defaultLayout));
  const popped = (saved as { popped?: Record<WindowId, unknown> } | null)?.popped ?? {};
  const onTheirOwn: [WindowId, Rect][] = [];
  for (const { id, canPop } of desk.windows) {
    const place = rectOf(popped[id]);
    if (!place) continue;
    if (canPop && (!fits || fits(place))) {
      onTheirOwn.push([id, place]);
      continue;
    }
    delete desk.layout.closed[id];
    if (!isDocked(desk, id)) insertAlong(desk, id, "right", EDGE_SHARE);
  }
  apply(desk);
  for (const [id, place] of onTheirOwn) popOut(desk, id, place);
  save(desk);
  return onTheirOwn.length;
}

/** Every window comes home first; where each last was on the screen outlives the old layout. */
function replaceLayout(desk: Desk, next: () => Layout): void {
  for (const window of desk.windows) if (window.own) leave(desk, window, "quiet");
  const { lastPop } = desk.layout;
  desk.layout = next();
  desk.layout.lastPop = { ...lastPop, ...desk.layout.lastPop };
  settle(desk);
}

import { plain, type Rect, rectOf } from "../layout";
import type { Desk } from "./desk";

export function save(desk: Desk): void {
  const { store } = desk.options;
  if (!store) return;
  noteScreenPlaces(desk);
  try {
    store.set("layout", plain(desk.layout));
  } catch {
    // Storage off or full: the windows go on as they are, and the next start has the last layout that was kept.
  }
}

/** Each window of its own as it stands on the screen now, into the layout. */
export function noteScreenPlaces({ layout, windows }: Desk): void {
  for (const { id, own } of windows) {
    const place = own && screenPlaceOf(own);
    if (place && layout.popped[id]) layout.popped[id] = place;
  }
}

export function screenPlaceOf(own: Window): Rect | null {
  try {
    if (own.closed || !own.outerWidth) return null;
    return rectOf({ x: own.screenX, y: own.screenY, w: own.outerWidth, h: own.outerHeight });
  } catch {
    return null;
  }
}

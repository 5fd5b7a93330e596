import type { WindowId } from "../layout";
import { type Desk, isOpen } from "./desk";
import { closed, leaveTree } from "./docking";
import { leave } from "./popout";

/** The user's close: the others grow into the window's room, and it remembers where it was. */
export function close(desk: Desk, id: WindowId): void {
  const window = desk.byId.get(id);
  if (!window || !isOpen(desk, id)) return;
  if (window.own) {
    leave(desk, window, "close");
    return;
  }
  leaveTree(desk, id);
  closed(desk, window);
}

import { Windows } from "../../frame";
import type { WindowSpec } from "../../frame/types";
import type { Workspace } from "../context";
import { $ } from "../page/basics";
import { WINDOWS } from "./panes";

/** The map is the largest, the open deed is read beside it, and the title runs below both. */
const DEFAULT_LAYOUT = {
  tree: {
    dir: "row" as const,
    kids: [
      { dir: "col" as const, kids: ["map", "chain"], sizes: [0.6, 0.4] },
      { dir: "col" as const, kids: ["doc", "flow"], sizes: [0.5, 0.5] },
    ],
    sizes: [0.56, 0.44],
  },
};

export function install(ws: Workspace): void {
  const specs = WINDOWS.map(({ id, title }): WindowSpec => {
    const el = ws.panes[id];
    const head = el.querySelector<HTMLElement>(".pane-head, .dm-toolbar")!;
    return { id, el, head, title, ...(id === "map" && { btnClass: "dm-btn", edge: "left" as const, share: 0.5 }) };
  });
  ws.windows = Windows.attach({
    workspace: $("#workspace"),
    windows: specs,
    store: ws.store,
    defaultLayout: DEFAULT_LAYOUT,
    onClose(_, pane) {
      if (ws.full === pane) ws.setFull(null);
      // The focus was on the button that closed it.
      if (!document.activeElement || document.activeElement === document.body || pane.contains(document.activeElement))
        [...document.querySelectorAll<HTMLElement>("#mb-window, #mb-menu")].find((button) => !button.hidden)?.focus();
    },
  });
}

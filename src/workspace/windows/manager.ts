import { Windows } from "../../frame";
import type { WindowManager } from "../../frame/types";
import type { Ground } from "../ground";
import { $ } from "../page/basics";
import type { Later } from "../types";
import type { Pane } from "./row";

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

type Needs = Pick<Ground, "settings" | "commands" | "toast"> & { panes: readonly Pane[] };

export function createManager(ws: Needs, later: Later<"fullScreen">): WindowManager {
  const manager = Windows.attach({
    workspace: $("#workspace"),
    windows: ws.panes.map(({ id, title, el, home, buttons }) => {
      const head = el.querySelector<HTMLElement>(".pane-head, .dm-toolbar")!;
      return { id, title, el, head, btnClass: buttons, ...home };
    }),
    store: ws.settings,
    defaultLayout: DEFAULT_LAYOUT,
    onClose(_, pane) {
      const { fullScreen } = later();
      if (fullScreen.pane === pane) fullScreen.set(null);
      // The focus was on the button that closed it.
      if (!document.activeElement || document.activeElement === document.body || pane.contains(document.activeElement))
        [...document.querySelectorAll<HTMLElement>("#mb-window, #mb-menu")].find((button) => !button.hidden)?.focus();
    },
  });
  for (const pane of ws.panes) offerWindow(ws, manager, pane);
  offerAll(ws, manager);
  return manager;
}

function offerWindow({ commands, toast }: Needs, manager: WindowManager, { id, title, badge }: Pane): void {
  commands.register({
    id: `window.${id}`,
    label: title,
    badge,
    checkbox: true,
    checked: () => manager.isOpen(id),
    run: () => manager.toggle(id),
    hint: `Show or close the ${title} window`,
  });
  if (!manager.canPop) return;
  commands.register({
    id: `window.own.${id}`,
    label: title,
    badge,
    checkbox: true,
    checked: () => manager.isPopped(id),
    run() {
      if (manager.isPopped(id)) manager.popBack(id);
      else if (!manager.popOut(id)) toast(`Corvane couldn't open a window of its own for ${title}.`, true);
    },
    hint: `Open ${title} in a window of its own, to move it to another monitor (untick to put it back here)`,
  });
}

function offerAll({ commands, panes }: Needs, manager: WindowManager): void {
  commands
    .register({
      id: "window.hideAll",
      label: "Hide all",
      enabled: () => panes.some(({ id }) => manager.isOpen(id)),
      run: manager.hideAll,
      hint: "Close every window (Show all brings them back as they were)",
    })
    .register({
      id: "window.showAll",
      label: "Show all",
      enabled: () => panes.some(({ id }) => !manager.isOpen(id)),
      run: manager.showAll,
      hint: "Open every window",
    })
    .register({
      id: "window.resetLayout",
      label: "Reset layout",
      run: manager.reset,
      hint: "Every window open and where it was at first",
    });
}

import { OWN_WINDOWS } from "../../base";
import { controlsIn, Windows } from "../../frame";
import type { WindowManager } from "../../frame/types";
import type { Ground } from "../ground";
import { $ } from "../page/basics";
import type { Later } from "../types";
import type { Pane } from "./row";

/** The deed to read over the agent's chat, and the title beside them. The map and the chain wait to be opened. */
const DEFAULT_LAYOUT = {
  tree: {
    dir: "row" as const,
    kids: [{ dir: "col" as const, kids: ["doc", "chat"], sizes: [0.745, 0.255] }, "flow"],
    sizes: [0.375, 0.625],
  },
  closed: { map: true, chain: true },
  home: { chain: { set: ["flow"], side: "bottom" as const, share: 0.257 } },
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
    waits: true, // until `applyStart` of the layouts
    onChange() {
      later().fullScreen.follow();
      for (const pane of ws.panes) pane.nudge?.();
    },
    onOpen: (_, pane) => later().fullScreen.giveWay(pane),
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

function offerWindow({ commands, toast }: Needs, manager: WindowManager, pane: Pane): void {
  const { id, badge, title, menuName: label = title } = pane;
  commands.register({
    id: `window.${id}`,
    label,
    badge,
    checkbox: true,
    checked: () => manager.isOpen(id),
    run() {
      manager.toggle(id);
      // A menu gives the keys back to its button. Whoever chose by keys goes on in the window that was opened, and a
      // screen reader tells so. After a click there, the next Space or Enter would press a button nobody has looked at.
      const byKeys = window.event?.type === "keydown" && document.activeElement?.closest("[role=menubar]");
      if (byKeys && manager.isOpen(id)) firstControl(pane.el)?.focus();
    },
    hint: `Show or close the ${label} window`,
  });
  if (!manager.canPop || !OWN_WINDOWS.includes(id)) return;
  commands.register({
    id: `window.own.${id}`,
    label,
    badge,
    checkbox: true,
    checked: () => manager.isPopped(id),
    run() {
      if (manager.isPopped(id)) manager.popBack(id);
      else if (!manager.popOut(id)) toast(`Corvane couldn't open a window of its own for ${label}.`, true);
    },
    hint: `Open ${label} in a window of its own, to move it to another monitor (untick to put it back here)`,
  });
}

/** The header's stop for Tab is the button that was used last: in a window that was closed there, the one that closes it. */
const firstControl = (el: HTMLElement) =>
  controlsIn(el).find(
    (control) => !control.matches(":disabled") && control.checkVisibility({ visibilityProperty: true }),
  );

function offerAll({ commands, panes }: Needs, manager: WindowManager): void {
  commands
    .register({
      id: "window.hideAll",
      label: "Hide all",
      enabled: () => panes.some(({ id }) => manager.isOpen(id)),
      run: manager.hideAll,
      hint: "Close every window",
    })
    .register({
      id: "window.showAll",
      label: "Show all",
      enabled: () => panes.some(({ id }) => id !== "web" && !manager.isOpen(id)),
      run: manager.showAll,
      hint: "Open every window",
    })
    .register({
      id: "window.resetLayout",
      label: "Reset layout",
      run: manager.reset,
      hint: "The document over Merro's chat on the left, Title Flow on the right; DeedMap and the Chain of Title closed",
    });
  // Where nobody can be spoken to, the keys and the others who name it find it switched off.
  if (!panes.some(({ id }) => id === "chat"))
    commands.register({
      id: "window.chat",
      label: "Merro chat",
      checkbox: true,
      checked: () => false,
      enabled: () => false,
      run() {},
    });
}

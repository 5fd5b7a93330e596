import { desktopBridge, h, OWN_WINDOWS } from "../../base";
import { plain, read } from "../layout";
import { onNarrow, printAsOnScreen } from "../paper";
import { hideAll, reset, setLayout, showAll, snapshot } from "./arrangements";
import { addChrome } from "./chrome";
import { close } from "./close";
import { type Desk, isDocked, isOpen, isPopped } from "./desk";
import { dockAt, dockEdge, open, settle, swapWindows } from "./docking";
import { createMoveLayer, moveByHead } from "./move";
import { apply, hasNewSize } from "./place";
import { listenForOwnWindows, popBack, popOut } from "./popout";
import type { WindowManager, WindowsOptions } from "./types";

/** Arranges the workspace's windows: docked in one tree, closed, or in windows of their own. */
export const Windows = { attach };

function attach(options: WindowsOptions): WindowManager {
  const desk = deskOf(options);
  const { workspace, windows, narrow } = desk;
  workspace.classList.add("wm-on");
  settle(desk);
  for (const window of windows) {
    addChrome(desk, window);
    moveByHead(desk, window);
  }
  workspace.append(desk.note);

  // The border box, since stacking the windows changes the padding.
  new ResizeObserver(() => hasNewSize(desk) && apply(desk)).observe(workspace, { box: "border-box" });
  addEventListener("resize", () => options.onChange?.());
  onNarrow(narrow, () => apply(desk));
  listenForOwnWindows(desk);
  printAsOnScreen(narrow);
  for (const { el } of windows) el.hidden = true; // measuring the workspace would lay out what has no place yet
  if (!options.waits) apply(desk);
  return managerOf(desk);
}

function deskOf(options: WindowsOptions): Desk {
  const { workspace, store, defaultLayout } = options;
  const bridge = desktopBridge();
  const canPop = bridge?.popouts === true;
  const windows = options.windows.map((spec) => ({
    ...spec,
    canPop: canPop && OWN_WINDOWS.includes(spec.id),
    ownButton: null,
    maximiseButton: null,
    cornerPictures: new Map(),
    own: null,
    stood: null,
    unroll: null,
  }));
  return {
    options,
    workspace,
    windows,
    byId: new Map(windows.map((window) => [window.id, window])),
    layout: read(store?.get("layout", null), windows, defaultLayout),
    placed: { windows: new Map(), gaps: [] },
    area: null,
    gap: 0,
    narrow: matchMedia("(max-width: 760px)"),
    bridge,
    canPop,
    isMac: bridge?.platform === "darwin",
    note: h("p", { class: "wm-empty", hidden: true }),
    gapBars: [],
    cornerHandles: new Map(),
    moveLayer: createMoveLayer(),
    move: null,
  };
}

function managerOf(desk: Desk): WindowManager {
  return {
    apply: () => apply(desk),
    dockAt: (id, target, side) => dockAt(desk, id, target, side),
    dockEdge: (id, side) => dockEdge(desk, id, side),
    swap: (id, other) => swapWindows(desk, id, other),
    reset: () => reset(desk),
    close: (id) => close(desk, id),
    open: (id) => open(desk, id),
    toggle: (id) => (isOpen(desk, id) ? close(desk, id) : open(desk, id)),
    hideAll: () => hideAll(desk),
    showAll: () => showAll(desk),
    popOut: (id, place) => popOut(desk, id, place),
    popBack: (id) => popBack(desk, id),
    isPopped: (id) => isPopped(desk, id),
    canPop: desk.canPop,
    snapshot: () => snapshot(desk),
    setLayout: (layout, fits) => setLayout(desk, layout, fits),
    ownWindow: (id) => desk.byId.get(id)?.own ?? null,
    get state() {
      return plain(desk.layout);
    },
    inTree: (id) => isDocked(desk, id),
    isOpen: (id) => isOpen(desk, id),
  };
}

import type { DesktopBridge } from "../../base/types";
import type { Layout, Placed, Rect, WindowId } from "../layout";
import { windowsOf } from "../layout";
import type { Move, MoveLayer } from "./move";
import type { WindowSpec, WindowsOptions } from "./types";

export const CORNERS = ["ne", "nw", "se", "sw"] as const;
export type Corner = (typeof CORNERS)[number];

/** What every part of the window manager works on. */
export interface Desk {
  options: WindowsOptions;
  workspace: HTMLElement;
  /** In the order used wherever several windows are handled in turn. */
  windows: ManagedWindow[];
  byId: Map<WindowId, ManagedWindow>;
  layout: Layout;
  /** Where the last layout pass put everything; nothing while the page is narrow. */
  placed: Placed;
  /** The room that it shared out. Null before the first, and while the page is narrow. */
  area: Rect | null;
  /** The room between windows at the last layout pass, in pixels. */
  gap: number;
  /** The page is narrow: the windows stand in one column, and nothing moves or resizes. */
  narrow: MediaQueryList;
  bridge: DesktopBridge | null;
  /** Windows of their own can open here, though not for every window. */
  canPop: boolean;
  isMac: boolean;

  /** Shown where no window is docked. */
  note: HTMLElement;
  gapBars: HTMLElement[];
  cornerHandles: Map<string, HTMLElement>;
  moveLayer: MoveLayer;
  move: Move | null;
}

export interface ManagedWindow extends WindowSpec {
  /** It can stand in a window of its own here. */
  canPop: boolean;
  ownButton: HTMLElement | null;
  maximiseButton: HTMLElement | null;
  cornerPictures: Map<Corner, Element>;
  /** The browser window that holds it now, and where it stood in the page before. */
  own: Window | null;
  stood: { parent: Element | null; next: Node | null } | null;
  /** Puts back what scrolling lost on the way between two documents, once the window is laid out again. */
  unroll: (() => void) | null;
}

export const isOpen = ({ byId, layout }: Desk, id: WindowId): boolean => byId.has(id) && !(id in layout.closed);

export const isPopped = ({ byId, layout }: Desk, id: WindowId): boolean => byId.has(id) && id in layout.popped;

export const isDocked = ({ layout }: Desk, id: WindowId): boolean => windowsOf(layout.tree).includes(id);

import type { HomePlace, Layout, Rect, Side, Tree, WindowId } from "../layout";

export type { HomePlace, LayoutSplit, Rect, Side, Tree, WindowId } from "../layout";

/** One window of the workspace. */
export interface WindowSpec {
  id: WindowId;
  el: HTMLElement;
  /** A press on it moves the window; the manager adds its buttons there. */
  head: HTMLElement;
  /** The name in every label and tooltip. */
  title: string;
  /** The look of the buttons the manager adds; the small icon button when absent. */
  btnClass?: string;
  /** Closed until somebody opens it, also in a layout saved before this window existed. */
  startClosed?: boolean;
  /** Show all leaves it closed unless it was docked when Hide all ran. */
  onDemand?: boolean;
  /** Where it docks when nothing else places it (the right), and the room it takes there (a third). */
  edge?: Side;
  share?: number;
}

export interface WindowsOptions {
  workspace: HTMLElement;
  windows: readonly WindowSpec[];
  /** Without it nothing is kept from one start to the next. */
  store?: { get(key: string, byDefault?: unknown): unknown; set(key: string, value: unknown): unknown };
  /** After every layout pass, and on every resize of the main window. */
  onChange?(): void;
  /** Somebody is to see a window, which may be open already. */
  onOpen?(id: WindowId, element: HTMLElement): void;
  /** After the user closed a window, or the browser window it was in. */
  onClose?(id: WindowId, element: HTMLElement): void;
  /** The windows stay hidden until the page calls `apply` or `setLayout`: what it starts with is laid out once. */
  waits?: boolean;
  defaultLayout?: { tree?: Tree | null; closed?: Record<WindowId, unknown>; home?: Record<WindowId, HomePlace> };
}

/** Where every window is, as a saved layout keeps it. */
export type LayoutSnapshot = Pick<Layout, "tree" | "home" | "closed" | "popped">;

export interface WindowManager {
  /** Lays the windows out again. */
  apply(): void;
  /** Docks a window beside another, in half its room. */
  dockAt(id: WindowId, target: WindowId, side: Side): void;
  /** Docks a window along a whole edge of the workspace. */
  dockEdge(id: WindowId, side: Side): void;
  swap(id: WindowId, other: WindowId): void;
  /** The default layout again. */
  reset(): void;
  close(id: WindowId): void;
  /** Reopens a closed window where it was docked. An open one stays as it is. */
  open(id: WindowId): void;
  toggle(id: WindowId): void;
  hideAll(): void;
  showAll(): void;
  /** Puts the window in a window of its own; false when none opened. */
  popOut(id: WindowId, place?: Rect | null): boolean;
  popBack(id: WindowId): void;
  isPopped(id: WindowId): boolean;
  /** Whether windows of their own can open here. */
  readonly canPop: boolean;
  snapshot(): LayoutSnapshot;
  /**
   * Puts a layout in place. `fits` says whether a place on the screen is on one now. Answers how many windows it tried
   * to open on their own.
   */
  setLayout(layout: unknown, fits?: ((place: Rect) => boolean) | null): number;
  /** The browser window that holds the window now. */
  ownWindow(id: WindowId): Window | null;
  readonly state: Layout;
  inTree(id: WindowId): boolean;
  isOpen(id: WindowId): boolean;
}

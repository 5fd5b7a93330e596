import type { WindowId, WindowSpec } from "../../frame/types";
import type { Timeline } from "../../views/types";
import type { Ground } from "../ground";
import type { Edition } from "../page/edition";
import type { Later } from "../types";

/** A window of the workspace: all that the page has to know of it. `Handle` is what the others may ask of it. */
export interface WindowRow<Handle = unknown> {
  id: WindowId;
  title: string;
  /** What the menus call it, where that is more than its title. */
  menuName?: string;
  badge?: string;
  exists?: undefined;
  /** Where it docks when no layout places it, and whether it waits closed until somebody asks for it. */
  home?: Pick<WindowSpec, "startClosed" | "onDemand" | "edge" | "share">;
  /** The look of the buttons in its header. */
  buttons?: string;
  /** Fills the empty element. Its header is the `.pane-head` or `.dm-toolbar` in it. */
  create(at: WindowPlace): Handle;
}

/** A window that only some copies have. In the others its handle is null. */
export interface OptionalWindowRow<Handle = unknown> extends Omit<WindowRow<Handle>, "exists"> {
  exists(edition: Edition): boolean;
}

export interface WindowPlace extends Ground {
  el: HTMLElement;
  timeline: Timeline;
  later: Later;
}

/** A window that this copy has. */
export interface Pane extends Omit<WindowRow, "exists"> {
  el: HTMLElement;
  /** Its handle's own: the windows were laid out again, and it may want to look at what it shows. */
  nudge?(): void;
}

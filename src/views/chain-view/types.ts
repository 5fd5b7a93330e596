import type { ChainDoc, ChainGraph, EventNode } from "../../chain/types";
import type { ScaleMode, Timeline } from "../timeline";
import type { Note } from "./notes";

export interface ContextInfo {
  event?: string;
  line?: string;
  /** The instrument's date, else the one under the pointer; none on a lot's name. */
  key?: number;
  /** In the window, in pixels. */
  x: number;
  y: number;
}

export interface ChainViewOptions {
  /** The pane: its content is replaced. */
  el: HTMLElement;
  timeline: Timeline;
  /** False where no agent can be reached, who would build a chain. */
  merro?: boolean;
  onSelect?(event: EventNode): void;
  onHover?(event: EventNode | null): void;
  onContext?(info: ContextInfo): void;
  onLineDblClick?(info: { line: string; key: number; x: number; y: number }): void;
}

export interface ZoomState {
  zoomed: boolean;
  f0: number;
  f1: number;
  /** The dates at the drawing's left and right edges. */
  from: number | null;
  to: number | null;
  minYears: number;
}

export interface ChainPane {
  /** The same path again keeps the zoom. A graph that was built of `doc` before is taken as it is. */
  setChain(doc: unknown, path?: string | null, graph?: ChainGraph): void;
  empty(message?: string): void;
  select(id: string | null, options?: { keepTimeline?: boolean }): void;
  /** `quiet` leaves the user's own choice as it is kept. */
  setScale(mode: string, quiet?: boolean): void;
  readonly scaleMode: ScaleMode;
  highlightBranch(id: string | null | undefined): void;
  /** Rings instruments whose documents describe what is pointed at elsewhere. */
  highlightEvents(ids?: readonly string[] | null): void;
  /** The instruments on the lit branch. */
  readonly branch: string[];
  range(): { min: number; max: number } | null;
  readonly chain: ChainDoc | null;
  readonly graph: ChainGraph | null;
  readonly selected: string | null;
  readonly notes: Note[];
  readonly cramped: boolean;
  zoom(factor: number): void;
  fit(): void;
  readonly zoomed: ZoomState;
}

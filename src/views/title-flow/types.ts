import type { ChainGraph, EventNode, NameMention, OwnerNode, TitleFlow, TitleSheet } from "../../chain/types";
import type { Timeline } from "../timeline";

export interface TitleFlowOptions {
  /** The window's element; it is emptied and filled. */
  el: HTMLElement;
  timeline: Timeline;
  /** False where no agent can be reached: words that speak of it are left out. */
  merro?: boolean;
  /** Whether none works there after all, which is known only once the page has asked. */
  isAlone?(): boolean;
  store?: TitleFlowStore | null;
  /** A deed was clicked or stepped to. */
  onSelect?(event: string): void;
  /** A deed, or a lot by its sheet's heading. */
  onHover?(hovered: EventNode | { line: string } | null): void;
  onOwnerHover?(node: OwnerNode | null): void;
  /** Null lets go of a pinned owner. */
  onOwnerClick?(node: OwnerNode | null): void;
  /** A sheet was double-clicked: its newest deed. */
  onSheetPick?(sheet: SheetPick): void;
  /** Given only where the chain can be edited. */
  onContext?(at: SheetContext): void;
  /** Given only where the chain can be edited. */
  onVerify?(event: string, status: "verified" | "unreviewed"): void;
  /** The description in a deed's own words, read from its document. */
  wordsOf?(event: string): Promise<string | null | undefined>;
}

/** Where each chain's view and its moved sheets are kept. */
export interface TitleFlowStore {
  get(key: string, fallback: unknown): unknown;
  set(key: string, value: unknown): unknown;
}

export interface SheetPick {
  id: string;
  line: string;
  label: string;
  event: string;
  key: number;
  date: string;
}

/** What a right click on a sheet was on; `x` and `y` in the window. */
export type SheetContext =
  | { event: string; line: string; x: number; y: number }
  | { line: string; sheet: string; key: number | undefined; x: number; y: number };

/** A point (x, y) of the field shows at (tx + x * k, ty + y * k). */
export interface FlowView {
  tx: number;
  ty: number;
  k: number;
}

/** Sheets moved by hand, each by so many pixels from its place in the bracket. */
export type MovedSheets = Record<string, [dx: number, dy: number]>;

export interface HighlightOptions {
  pin?: boolean;
  /** Pinning the pinned owner again lets go, unless this is false. */
  toggle?: boolean;
  scroll?: Scroll | false;
  flash?: boolean;
}

/** "sheet": the row's whole sheet, from its heading on. */
export type Scroll = "nearest" | "center" | "sheet";

export interface TitleFlowWindow {
  /** Reads a chain in short turns, so that the `setChain` that follows holds up nobody. Another reading ends it. */
  readAhead(graph: ChainGraph): Promise<void>;
  /** A graph that was built of `doc` before is taken as it is. */
  setChain(doc: unknown, path: string, graph?: ChainGraph): void;
  empty(message?: string, heading?: string): void;
  select(event: string | null, options?: { scroll?: boolean | Scroll }): void;
  /** Lights or pins an owner; true when they have a row. */
  highlightNode(node: OwnerNode | null, options?: HighlightOptions): boolean;
  highlightBranch(line: string | null | undefined): void;
  showLot(line: string): boolean;
  mentions(node: OwnerNode): NameMention[];
  fit(): void;
  zoom(factor: number): void;
  arrange(): void;
  /** Edit mode, as against View. */
  setEditable(on: boolean): void;
  readonly moved: MovedSheets;
  readonly model: TitleFlow | null;
  readonly sheets: readonly TitleSheet[];
  readonly graph: ChainGraph | null;
  readonly selected: string | null;
  readonly pinned: OwnerNode | null;
  readonly view: FlowView;
}

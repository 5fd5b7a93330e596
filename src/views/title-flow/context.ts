/** What the parts of one Title Flow window share. */
import type { OwnerNode, TitleSheet } from "../../chain/types";
import type { Glide } from "../glide";
import type { Reading } from "./ahead";
import type { fetchCardWords } from "./card";
import type { Placed, Point } from "./layout";
import type { FlowChain, ShownRow } from "./reading";
import type { FlowView, Scroll, TitleFlowOptions } from "./types";
import { READABLE, type Size } from "./view";
import type { DeedWords, OwnerWords, SheetWords } from "./words";

export interface Flow {
  readonly options: TitleFlowOptions;
  readonly parts: FlowParts;
  /** Brings a row into view. */
  show(row: DrawnRow, how: Scroll): void;
  /** Whether deeds can be marked as verified now. */
  isEditable: boolean;
  /** Null while the window is empty. */
  chain: FlowChain | null;
  /** The chain that is shown next. */
  ahead: Reading | null;
  /** The path of the chain shown, or last shown. */
  path: string;
  selected: string | null;
  nodeHover: OwnerNode | null;
  nodePin: OwnerNode | null;
  /** The lot whose branch is lit. */
  branchLine: string | null;
  /** In tree order. */
  drawn: DrawnSheet[];
  rows: DrawnRow[];
  rowOf: WeakMap<Element, DrawnRow>;
  joins: DrawnJoin[];
  /** Whether this chain has been laid out; before that there is nothing to show or to zoom. */
  laidOut: boolean;
  /** Until its first frame: the view goes straight to where it is sent, and only what shows there is drawn. */
  isOpening: boolean;
  /** The gauge's size when the sheets were measured; empty when they are yet to be. */
  measured: string;
  /** The room that names and remarks take in their columns, as measured. */
  heights: Map<string, number>;
  /** The measuring under way; a later one, or another chain, ends it. */
  measuring: object | null;
  /** The sheets out of sight are drawn in short turns. */
  drawingRest: ReturnType<typeof setTimeout> | undefined;
  /** A row to show as soon as it is laid out. */
  wanted: { row: DrawnRow; how: Scroll } | null;
  moved: Map<string, [dx: number, dy: number]>;
  shift: Point | null;
  world: Size | null;
  /** The field's, as last laid out: asking the browser at every step would lay the page out each time. */
  size: Size;
  view: FlowView;
  /** The view as it was last moved by anybody, and the field's size then: what a narrower field shows is made from it. */
  chosen: { view: FlowView; size: Size };
  readonly glide: Glide<FlowView>;
  /** A view yet to be kept. */
  saving: { path: string; view: FlowView; timer: ReturnType<typeof setTimeout> } | null;
  /** Each deed's status when the chain was last set; null before the first. */
  statusWas: Map<string, string> | null;
  /** Until when a deed that just arrived is marked, in milliseconds since the epoch. */
  arrived: Map<string, number>;
  /** Fetched after the first frame: the page starts without a card. */
  cardWords: ReturnType<typeof fetchCardWords>;
  cardEvent: string | null;
  cardTimer: ReturnType<typeof setTimeout> | undefined;
  note: { row: DrawnRow; pinned: boolean } | null;
  /** The next click ends a drag. */
  justPanned: boolean;
  hovered: { row: DrawnRow } | { sheet: DrawnSheet } | null;
  /** The date and the branch last painted, as finding out who stood at a date takes long. */
  painted: { date: number; owners: CurrentOwners } | null;
  branch: { line: string; date: number; events: ReadonlySet<string> } | null;
  /** Ends the dragging of a sheet, as when the sheets are drawn anew under it. */
  dropSheet: (() => void) | null;
}

export interface FlowParts {
  title: HTMLElement;
  zoomBar: HTMLElement;
  zoomLabel: HTMLElement;
  arrange: HTMLElement;
  field: HTMLElement;
  /** Out of sight; its size changes when the sheets' text does. */
  gauge: HTMLElement;
  /** Out of sight; words are measured in it. */
  ruler: HTMLElement;
  /** Everything that pans and zooms. */
  world: HTMLElement;
  /** Beneath the sheets. */
  merges: SVGSVGElement;
  /** Over the sheets. */
  links: SVGSVGElement;
  /** The date on every sheet, while they are too small for words. */
  overview: SVGSVGElement;
  note: HTMLElement;
  key: HTMLElement;
  blank: HTMLElement;
  card: HTMLElement;
  /** Out of sight; a screen reader reads out the deed that the arrow keys came to. */
  said: HTMLElement;
}

export interface CurrentOwners {
  /** Each lot's, by its line. */
  lots: ReadonlyMap<string, OwnerNode>;
  /** The owner of each undivided share, by its lane. */
  shares: ReadonlyMap<string, OwnerNode>;
}

/** A sheet as the chain has it. */
export interface SheetRecord {
  sh: TitleSheet;
  words: SheetWords;
  /** The dates it holds for; endless for its lot's last sheet. */
  since: number;
  until: number;
  /** All that shows of it, as text. */
  look: string;
}

export type SheetReading = SheetRecord & { rows: RowRecord[] };

export interface RowRecord {
  r: ShownRow;
  words: OwnerWords | DeedWords;
  key: number;
  /** The owner of another lot, repeated at the foot of this one's sheet. */
  foreign: boolean;
}

export interface DrawnSheet extends SheetRecord, Placed {
  el: HTMLElement;
  heading: HTMLElement;
  /** Dims the rows that are yet to come. Its lower edge is the date's line. */
  veil: HTMLElement;
  dateChip: HTMLElement;
  rows: DrawnRow[];
  w: number;
  /** Nothing until it is measured. */
  h: number;
  graphLeft: number;
  graphW: number;
  /** The width of its border. */
  inset: number;
  headH: number;
  below: DrawnSheet | null;
  above: DrawnSheet[];
  /** Null until its rows are drawn. */
  svg: SVGSVGElement | null;
  spine: SVGElement | null;
  /** How many rows are yet to come, as last painted. */
  cut: number;
  chip: string | null;
  lit: boolean;
  /** What it shows is out of date. Only sheets in sight are painted. */
  stale: boolean;
}

export interface DrawnRow extends RowRecord {
  sheet: DrawnSheet;
  i: number;
  /** Null until its sheet is drawn. */
  el: HTMLElement | null;
  top: number;
  height: number;
  dot: SVGElement | null;
  /** The states last painted, as bits. */
  state: number;
}

export interface DrawnJoin {
  el: SVGElement;
  isLit(inBranch: (sheet: DrawnSheet) => boolean): boolean;
}

/** The window that holds the field now: the main one's frames stop while it is minimised. */
export const windowOf = ({ parts }: Flow): Window & typeof globalThis =>
  (parts.field.ownerDocument.defaultView ?? window) as Window & typeof globalThis;

export const isClosed = ({ parts }: Flow): boolean => parts.field.closest("[hidden]") !== null;

export const isFar = ({ view }: Flow): boolean => view.k < READABLE;

/** A press that moves no further than this is a click. */
export const CLICK_REACH = 4;

/** While the view or a sheet is dragged, nothing is hovered. */
export const isPanning = ({ parts }: Flow): boolean => parts.field.classList.contains("tf-panning");

export function drawnRow(flow: Flow, target: EventTarget | null): DrawnRow | null {
  const el = (target as Element | null)?.closest?.(".tf-row");
  return (el && flow.rowOf.get(el)) ?? null;
}

export function drawnSheet(flow: Flow, target: EventTarget | null): DrawnSheet | null {
  const el = (target as Element | null)?.closest?.(".tf-sheet");
  return (el && flow.drawn.find((sheet) => sheet.el === el)) || null;
}

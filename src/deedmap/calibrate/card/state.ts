import type { Feet, MapLayer, Placement } from "../../types";

/** A point on the sheet, in its own units from its top left corner, downwards. */
export type Spot = [u: number, v: number];

export type SizeMethod = "merro" | "manual" | "bar" | "units" | "rough";
export type TurnMethod = "merro" | "none" | "degrees" | "arrow" | "rough";
export type ManualMode = "handles" | "points";

/** What a click on the map may be awaited for: a and b on the sheet, a2 and b2 where they belong, or the pin. */
export type Picked = "a" | "b" | "a2" | "b2" | "pin";

export interface BarTool {
  p0: Spot;
  p1: Spot;
}

/** `len` is missing until a saved arrow is drawn again. */
export interface ArrowTool {
  at: Spot;
  bearing: number;
  len?: number;
}

/** The sheet's record as it was before a change. */
export type Before = Pick<MapLayer, "placement" | "calibration" | "locked">;

/** What Undo takes back, as long as the sheet is as the change left it. */
export interface LastChange {
  before: Before;
  /** The sheet as it was left: see `stateOf`. */
  after: string;
  /** The lots layers that went along. */
  lots: MovedLots[];
  message: string;
}

export interface MovedLots {
  id: string;
  before: Pick<MapLayer, "placement" | "tie">;
  after: string;
}

export interface CardState {
  /** The layer's own record: a map that is read again has others. */
  L: MapLayer | null;
  /** Shown on the map, and not saved. */
  work: Placement | null;
  /** The sheet's saved placement as the card knows it: another one was set by somebody else. */
  known?: Placement;
  /** Where a sheet without a place first showed: it stays there, whatever is tried. */
  start: Pick<Placement, "e" | "n" | "scale"> | null;
  last: LastChange | null;

  size: SizeMethod;
  manual: ManualMode;
  rotation: TurnMethod;

  /** Stays put while the sheet is sized or turned by hand. Without one, the sheet's middle does. */
  pin: Spot | null;
  points: { a: Spot | null; b: Spot | null; a2: Feet | null; b2: Feet | null };
  bar: BarTool | null;
  arrow: ArrowTool | null;
  /** As typed. */
  typed: {
    from: string;
    to: string;
    barUnit: string;
    page: string;
    pageUnit: string;
    map: string;
    mapUnit: string;
    dpi: string;
    degrees: string;
    note: string;
  };

  /** Ends the reading that is under way. */
  running: AbortController | null;
  /** The sheet whose scale bar is being looked for. */
  finding: MapLayer | null;
  picking: Picked | null;

  /** Expanded; else it is the pill, or hidden. */
  open: boolean;
  /** Which menus were used since it opened. Until one is, it is brief. */
  shown: { size: boolean; rot: boolean };
  status: { text: string; busy: boolean };
}

export const NO_POINTS = { a: null, b: null, a2: null, b2: null };

export const newState = (merro: boolean): CardState => ({
  L: null,
  work: null,
  start: null,
  last: null,
  size: merro ? "merro" : "bar",
  manual: "handles",
  rotation: merro ? "merro" : "arrow",
  pin: null,
  points: { ...NO_POINTS },
  bar: null,
  arrow: null,
  typed: {
    from: "0",
    to: "",
    barUnit: "feet",
    page: "1",
    pageUnit: "inches",
    map: "",
    mapUnit: "feet",
    dpi: "300",
    degrees: "0",
    note: "",
  },
  running: null,
  finding: null,
  picking: null,
  open: false,
  shown: { size: false, rot: false },
  status: { text: "", busy: false },
});

import type { DistanceEstimate, DistanceResult, DrawingUnits } from "../deeds/measures/types";

/** A deed's drawing as solved: east and north in the drawing's feet, azimuths in degrees clockwise from north. */
export interface SolvedDrawing {
  version: string;
  meta: DrawingMeta;
  points: SolvedPoint[];
  lines: SolvedLine[];
  figures: SolvedFigure[];
  annotations: SolvedAnnotation[];
  issues: DrawingIssue[];
  /** Null when nothing has a position. */
  bounds: DrawingBounds | null;
  /** No finding is an error. */
  ok: boolean;
  /** Only when a variation was given and could be read. */
  variation?: { deg: number; text: string; from: "layer" | "drawing"; trueNorth?: number };
}

export interface SolveOptions extends DrawingUnits {
  /** The map layer's own variation: takes the place of the drawing's, also when it is "0". */
  variation?: unknown;
  /** How far true north lies clockwise of the north that the drawing is drawn by, in degrees: turned compass bearings count from it. */
  trueNorth?: number | undefined;
}

/** Whatever the file says about the deed. What the map reads of it may be missing or of another type. */
export type DrawingMeta = Record<string, unknown>;

export interface Position {
  e: number;
  n: number;
}

export interface DrawingIssue {
  level: "error" | "warning" | "info";
  /** The point, line or figure concerned. */
  ref: string | number | null;
  message: string;
}

export interface DrawingBounds {
  minE: number;
  minN: number;
  maxE: number;
  maxN: number;
}

export interface SolvedPoint {
  id: string;
  label: string;
  e: number | null;
  n: number | null;
  fixed: boolean;
  /** Placed through a placeholder value, directly or by way of other such points. */
  provisional: boolean;
  status: "fixed" | "computed" | "unresolved";
  isStart: boolean;
  monument: Record<string, unknown> | null;
  notes: string;
  refs: string[];
}

/** Where a working value came from. "fallback" is a placeholder: everything placed from it is provisional. */
export type ValueSource = "deed" | "estimate" | "closure" | "inferred" | "fallback";

export type LineStyle = "connector" | "known" | "approx" | "unknown-bearing" | "unknown-distance" | "unknown-both";

export type ValueStatus = "none" | "unknown" | "known" | "approximate";

export interface BearingEstimate {
  az: number;
  method: string;
  note: string;
}

export interface SolvedLine {
  id: string;
  from: string;
  to: string;
  kind: "curve" | "straight";
  text: string;
  /** False for a connector, which has no metes and bounds. */
  hasCall: boolean;
  adjoiner: string;
  along: string;
  notes: string;
  refs: string[];
  placed: boolean;
  provisional: boolean;
  a: Position | null;
  b: Position | null;
  style: LineStyle;
  derived: Exclude<ValueSource, "deed"> | null;
  /** How many calls without a bearing or a distance share the figure's gap with this one. */
  inferredOf?: number;
  bearing: {
    status: ValueStatus;
    text: string;
    /** The deed's azimuth after the variation. */
    az: number | null;
    /** The same before the variation, when one turned it. */
    magnetic: number | null;
    working: number | null;
    source: ValueSource | null;
    estimate: BearingEstimate | null;
    /** The azimuth of a general direction that the words give. */
    hint: number | null;
  };
  distance: {
    status: ValueStatus;
    text: string;
    ft: number | null;
    unit: DistanceResult["unit"];
    value: number | null;
    working: number | null;
    source: ValueSource | null;
    estimate: DistanceEstimate | null;
  };
  /** By how much a line solved by closure still misses. */
  residual?: number;
  /** By how much the line, drawn from one placed end, misses the other. */
  closeGap?: number;
  /** The line as drawn. */
  inverse?: { az: number; ft: number };
  arc?: SolvedArc;
  /** Every place where the far corner could be when only the bearing is unknown. */
  locus?: { c: Position; r: number; az: number | null };
  labels: { bearing: string; distance: string };
}

export interface SolvedArc {
  c: Position;
  r: number;
  direction: "left" | "right";
  /** Central angle in degrees. */
  delta: number;
  length: number;
}

export interface SolvedFigure {
  id: string | number;
  name: string;
  closed: boolean;
  lines: string[];
  /** The lines run head to tail, and a closed figure's come back to their start. */
  chained: boolean;
  /** What closure did, in words. */
  solved: string | null;
  /** Why closure wasn't tried. */
  note: string | null;
  /** The other of two solutions. */
  alternate: { lineA: string; distance: number; lineB: string; bearing: number } | null;
  unknowns: number;
  perimeter?: number;
  provisional?: boolean;
  area?: { sqft: number; acres: number };
  /** Why a closed figure has no area, in words. */
  noArea?: string;
  /** `az` is the course that would close the figure, `precision` the n of 1:n; null when it closes. */
  misclosure?: { ft: number; az: number | null; precision: number | null };
}

export interface SolvedAnnotation {
  id: string;
  text: string;
  e: number;
  n: number;
  /** Degrees clockwise. */
  rotation: number;
}

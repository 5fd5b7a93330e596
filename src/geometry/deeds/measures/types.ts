/** The foot that a drawing's or a project's numbers are in: 0.3048 m, or the US survey foot of 1200/3937 m. */
export type Foot = "ft" | "us_ft";

export type UnitKey =
  | "ft"
  | "usft"
  | "m"
  | "yd"
  | "in"
  | "mi"
  | "rod"
  | "ch"
  | "lk"
  | "vara"
  | "fur"
  | "fathom"
  | "pace"
  | "ell"
  | "arpent"
  | "toise"
  | "league"
  | "cubit";

/** A distance as a file or a person gives it; every field may be missing or wrong. */
export interface DistanceRecord {
  value?: unknown;
  unit?: unknown;
  /** Feet per unit; above zero it beats the table. */
  factor_ft?: unknown;
  text?: unknown;
  status?: unknown;
  approx?: unknown;
  estimate?: unknown;
}

export interface DistancePart {
  value: number;
  unit: UnitKey;
}

export interface DistanceEstimate {
  ft: number;
  method: string;
  note: string;
}

export interface DistanceResult {
  /** "none": nothing was given. "unknown": the deed says there is no distance. A refused distance keeps "known". */
  status: "none" | "unknown" | "known" | "approximate";
  /** In feet of the foot in force. Test `ok` first: a refused distance of zero keeps its length. */
  ft: number | null;
  approx: boolean;
  text: string;
  unit: UnitKey | "custom" | "mixed" | null;
  value?: number | null;
  parts?: DistancePart[];
  /** What an old measure was taken to be. */
  note?: string;
  ok: boolean;
  error: string | null;
  estimate?: DistanceEstimate | null;
}

/** `error` without a final full stop, in lower case, for a sentence of the caller's. Null: there was nothing to read. */
export type BearingResult =
  { az: number; general?: true; error?: undefined } | { error: string; side?: true; az?: undefined } | null;

/** An angle or a magnetic variation (signed degrees, east positive). Null: not an angle, or nothing given. */
export type AngleResult = { deg: number; error?: undefined } | { error: string; deg?: undefined } | null;

export type Precision = "minute" | "second" | "tenth";

/** How labels write a drawing's numbers, in the project's units and a person's rounding. */
export interface LabelFormat {
  bearing?(az: number): string;
  angle?(deg: number): string;
  distance?(ft: number): string;
}

/** The part of a solve's options that these readers and texts follow. */
export interface DrawingUnits {
  foot?: string | undefined;
  format?: LabelFormat | null | undefined;
}

import type { FitClass, FitMeasure, FitVerdict, GeoRecord, MapDoc, MapLayer } from "./types";

/**
 * The modules that the map works with, and without: an edition may leave any of them out, so each is looked up on the
 * page at the moment of use.
 */
export const services = {
  get units() {
    return published<Units>("CorvaneUnits");
  },
  get crs() {
    return published<CoordinateSystems>("CorvaneCRS");
  },
  get deeds() {
    return published<Deeds>("DescDraw");
  },
  get declination() {
    return published<Declination>("Geomag");
  },
  get exports() {
    return published<Exports>("GeoExport");
  },
  get chain() {
    return published<Chains>("Chain");
  },
  get store() {
    return published<{ readOnly: string | null }>("LocalApi");
  },
  get mapFit() {
    return published<MapFits>("MapFit");
  },
  get lotEditor() {
    return published<{ attach(map: unknown): LotEditor }>("DeedMapLotEditor");
  },
  get calibrate() {
    return published<Calibrates>("Calibrate");
  },
};

const published = <T>(name: string) => (globalThis as Record<string, unknown>)[name] as T | undefined;

export type UnitId = "us_ft" | "ft" | "m" | "ch";
export type GridUnit = "m" | "ftUS" | "ft";

export interface Units {
  setProject(units: Record<string, unknown> | null): void;
  onChange(listener: () => void): () => void;
  current(): {
    unit: UnitId;
    decimals: number;
    bearing: string;
    foot: "us_ft" | "ft";
    also: UnitId[];
    shown: UnitId[];
    rounding: Record<string, number>;
    project?: unknown;
    stated?: boolean;
  };
  descdrawOptions(): Record<string, unknown>;
  metersPerFoot(): number;
  dist(ft: number): string;
  coord(e: number, n: number, options?: { unit?: UnitId }): string;
  area(sqft: number): string;
  bearing(azimuth: number): string;
  angle(degrees: number): string;
  label(unit?: UnitId): string;
  summary(): string;
  toUnit(ft: number, unit: UnitId): number;
  fromUnit(value: number, unit: UnitId): number;
  setShown(shown: UnitId[], ticked?: UnitId): boolean;
  setRounding(unit: UnitId, decimals: number): boolean;
  setBearing(rounding: string): void;
  /** Whether the agent notes each measurement in every unit shown. */
  annotate(): boolean;
  setAnnotate(on: boolean): void;
  UNITS: Record<UnitId, { name: string; short: string }>;
  ORDER: readonly UnitId[];
  DECIMALS: readonly number[];
  decimalsText(decimals: number): string;
  BEARINGS: readonly string[];
  BEARING_NAMES: Record<string, string>;
  [more: string]: unknown;
}

export interface CoordinateSystem {
  id: string;
  name: string;
  kind: "geographic" | "spcs83" | "spcs27" | "ldp" | "utm";
  st?: string;
  state?: string;
  zone?: string | number;
  fips?: string;
  family?: string;
  datum?: string;
  nad27?: boolean;
  bbox?: [west: number, south: number, east: number, north: number];
  counties?: string[];
}

/** A map as it lies in its coordinate system. */
export interface EarthPlacement {
  system: CoordinateSystem;
  toGrid(e: number, n: number): [E: number, N: number];
  toLocal(E: number, N: number): [e: number, n: number];
  toLonLat(e: number, n: number): [lon: number, lat: number];
  toLocalLL(lon: number, lat: number): [e: number, n: number];
}

export interface CoordinateSystems {
  list(): CoordinateSystem[];
  get(id: string): CoordinateSystem | null;
  suggest(place: { lon?: number; lat?: number; st?: string; county?: string }): string[];
  short(id: string): string;
  format(id: string, E: number, N: number, unit?: GridUnit, options?: { plain?: boolean }): string;
  dms(degrees: number, positive: string, negative: string): string;
  fromGrid(id: string, E: number, N: number, unit?: GridUnit): [lon: number, lat: number];
  combinedScale(
    id: string,
    lon: number,
    lat: number,
    elevation: number,
    geoid: number,
  ): { k: number; ef: number; csf: number };
  legalFoot(id: string): GridUnit | null;
  unitFor(linear: unknown): GridUnit;
  UNIT: Record<GridUnit, number>;
  UNIT_NAME: Record<GridUnit, string>;
  UNIT_SHORT: Record<GridUnit, string>;
  /** Whether it is a NAD27 system, which the shift grids must be loaded for. */
  needsGrids(id: string): boolean;
  gridsReady(): boolean;
  loadGrids(): Promise<boolean>;
  place(geo: GeoRecord, metresPerFoot: number): EarthPlacement | null;
  makeGeo(spec: Record<string, unknown>, metresPerFoot?: number): GeoRecord;
  accuracy(geo: GeoRecord): string;
}

export interface Declination {
  declination(
    lat: number,
    lon: number,
    year: number,
  ):
    | { deg: number; model: string; year: number; range: number; horizontal?: number; note?: string; error?: undefined }
    | { error: string };
  describe(result: unknown, lat: number, lon: number): string;
  /** Whether this copy carries the magnetic models. */
  ready(): boolean;
}

export interface Exports {
  parsePoints(
    text: string,
    format: "PNEZD" | "PENZD",
  ): { points: { p: string; n: number; e: number; z: number | null; d: string }[]; skipped: number[] };
  [more: string]: unknown;
}

export interface Deeds {
  solve(doc: unknown, options?: Record<string, unknown>): SolvedDrawing;
  parseVariation(text: unknown): { deg?: number; error?: string } | null;
  formatVariation(degrees: number): string;
  formatBearing(azimuth: number): string;
  formatAngle(degrees: number): string;
}

export interface LocalPoint {
  e: number;
  n: number;
}

export interface DrawingPoint {
  id: string;
  label?: string;
  /** Null while the deed doesn't say where it is. */
  e?: number | null;
  n?: number | null;
  isStart?: boolean;
  provisional?: boolean;
  monument?: { type?: string; status?: string; text?: string } | null;
  notes?: string;
  refs?: string[];
}

export interface DrawingLine {
  id: string;
  from: string;
  to: string;
  kind: "straight" | "curve";
  text?: string;
  hasCall?: boolean;
  placed: boolean;
  provisional?: boolean;
  a?: LocalPoint | null;
  b?: LocalPoint | null;
  style: "known" | "approx" | "connector" | "unknown-distance" | "unknown-bearing" | "unknown-both";
  derived?: "closure" | "inferred" | "estimate" | "fallback" | null;
  inferredOf?: number;
  bearing?: {
    status: string;
    text?: string;
    az?: number | null;
    /** Before the declination turned it. */
    magnetic?: number | null;
    working?: number | null;
    source?: string | null;
  };
  distance?: {
    status: string;
    text?: string;
    ft?: number | null;
    unit?: string | null;
    value?: number | null;
    working?: number | null;
    source?: string | null;
  };
  inverse?: { az: number; ft: number } | null;
  residual?: number;
  closeGap?: number;
  arc?: { c: LocalPoint; r: number; direction: "left" | "right"; delta: number; length: number } | null;
  locus?: { c: LocalPoint; r: number; az?: number | null } | null;
  labels?: { bearing?: string; distance?: string };
  adjoiner?: string;
  along?: string;
  notes?: string;
  refs?: string[];
}

/** A deed drawing with every call walked, in the drawing's own feet. */
export interface SolvedDrawing {
  meta?: {
    title?: string;
    source?: { instrument?: string; book?: string; page?: string; recorded?: string; signed?: string };
    basis_of_bearings?: unknown;
  };
  points: DrawingPoint[];
  lines: DrawingLine[];
  figures: {
    id: string | number;
    name?: string;
    closed?: boolean;
    chained?: boolean;
    lines: string[];
    solved?: string | null;
    note?: string | null;
    alternate?: { lineA: string; distance: number; lineB: string; bearing: number } | null;
    perimeter?: number;
    provisional?: boolean;
    area?: { sqft: number; acres: number } | null;
    misclosure?: { ft: number; az?: number | null; precision?: number | null } | null;
  }[];
  annotations: { text: string; e: number; n: number; rotation?: number }[];
  issues: { level: "error" | "warning" | "info"; ref?: string | number | null; message: string }[];
  bounds: { minE: number; minN: number; maxE: number; maxN: number } | null;
  variation?: { deg: number; text: string; from: "layer" | "drawing" } | null;
}

/** The chain of title as the map reads it. */
export interface ChainGraph {
  lines: Map<string, { lane: number; start?: unknown; name?: string }>;
  order: string[];
}

export interface StandingLot {
  line: string;
  name: string;
  label: string;
  members: string[];
  owner: string;
  since: string;
  event?: string;
  shares?: { owner: string; share: string; event: string; lane: string }[];
}

export interface Chains {
  lotTitle(name: string, lower?: boolean): string;
  checkout(graph: ChainGraph, date: number): StandingLot[];
  /** Empty in the view-only edition. */
  ops?: Record<string, unknown>;
}

export interface MapFits {
  DEFAULTS: FitClass[];
  NOT_COMPARED: string;
  MAX_CLASSES: number;
  clean(list: unknown): { ok: boolean; classes: FitClass[]; errors: string[] };
  classes(doc: MapDoc): FitClass[];
  problem(doc: MapDoc): { errors: string[]; classes: FitClass[] } | null;
  parcelKey(text: string): string[];
  sameParcel(name: string, id: string): boolean;
  measure(pairs: { drawn: readonly number[]; ref: readonly number[] }[]): FitMeasure | null;
  measureParcels(ring: unknown, parcels: unknown, own?: string | null): FitMeasure | null;
  classify(measure: FitMeasure | null, classes: FitClass[]): FitVerdict;
  describe(measure: FitMeasure | null): string;
}

export interface Calibrates {
  followSheet(
    layers: MapLayer[],
    sheet: MapLayer,
    size: { w: number; h: number },
    now?: string,
  ): { moved: { layer: string; rms: number }[]; missed: string[] };
  [more: string]: unknown;
}

export interface LotEditor {
  readonly on: boolean;
  setOn(on: boolean): void;
  toggle(): void;
  reset(): void;
  pointer(type: "down" | "move" | "up" | "cancel", event: PointerEvent): boolean;
  key(event: KeyboardEvent): boolean;
  editing(layer: MapLayer): boolean;
  drawLayer(layer: MapLayer): boolean;
}

/** What a map hands to the exports, and what it gets back. Positions are map feet, east then north. */

export type Pair = readonly [number, number];

export interface ExportPoint {
  id?: string | null;
  name?: string | null;
  /** The monument's kind, such as "point" or "iron pin". */
  kind?: string | null;
  certainty?: string | null;
  layer?: string | null;
  e: number;
  n: number;
}

export interface ExportLine {
  id?: string | null;
  name?: string | null;
  certainty?: string | null;
  layer?: string | null;
  coords: Pair[];
}

export interface ExportLot {
  id?: string | null;
  name?: string | null;
  layer?: string | null;
  /** The corners, with or without the first one repeated at the end. */
  ring: Pair[];
}

export interface ExportFeatures {
  points?: ExportPoint[] | null;
  lines?: ExportLine[] | null;
  lots?: ExportLot[] | null;
}

export type Convert = (e: number, n: number) => Pair;

export interface ZipFile {
  name: string;
  data: Uint8Array;
}

export interface ExportContext {
  title?: string | null;
  /** To the placed system's grid; to its own longitude and latitude when that's what the system is. */
  toGrid?: Convert | null;
  /** To longitude and latitude. Absent for a map without a location. */
  toLonLat?: Convert | null;
  crs?: string | null;
  units?: "m" | "ftUS" | "ft" | null;
  /** The feet that the map's own numbers are in: international ones unless said. */
  mapFoot?: "ftUS" | "ft" | null;
  system?: string | null;
  unitName?: string | null;
  /** The placed system is a latitude-and-longitude one. */
  geographic?: boolean;
  /** Packs files into a ZIP, in their order: KMZ and shapefiles need it. */
  zip?: ((files: ZipFile[]) => Uint8Array) | null;
  /** A system's .prj text in meters. */
  prj?: ((crs: string) => string | null | undefined) | null;
}

export type ExportFormatId = "dxf" | "kmz" | "kml" | "geojson" | "shp" | "pnezd";

export interface ExportFormat {
  id: ExportFormatId;
  label: string;
  ext: string;
  needs?: "lonlat";
}

export interface ExportResult {
  name: string;
  bytes: Uint8Array;
  mime: string;
  /** Sentences for the user about the coordinates written. */
  notes: string[];
}

/** The coordinates a CAD or GIS file is written in. */
export interface CoordinateSource {
  at: Convert;
  what: string;
  units?: "m" | "ftUS" | "ft" | null;
  crs?: string | null;
}

/** Features with nothing missing and nothing too short to draw. */
export interface CleanFeatures {
  points: ExportPoint[];
  lines: ExportLine[];
  lots: ExportLot[];
}

/** A row of a point file. */
export interface ParsedPoint {
  p: string;
  n: number;
  e: number;
  z: number | null;
  d: string;
}

export interface ParsedPoints {
  points: ParsedPoint[];
  /** Line numbers, from 1, of the lines that weren't points. */
  skipped: number[];
}

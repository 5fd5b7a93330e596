/** Easting and northing, or longitude and latitude: east always stands first. */
export type Coordinates = [number, number];

export type GridUnit = "m" | "ftUS" | "ft";

/** West, south, east, north in degrees. A west greater than the east crosses the 180th meridian. */
export type Box = [number, number, number, number];

export interface GeographicSystem {
  kind: "geographic";
  id: string;
  name: string;
  proj4: string;
  nad27?: true;
}

interface Zone {
  id: string;
  name: string;
  proj4: string;
  st: string;
  state: string;
  zone: string;
  bbox: Box;
  counties: string[];
}

export interface StatePlane83 extends Zone {
  kind: "spcs83";
  fips: string;
}

export interface StatePlane27 extends Zone {
  kind: "spcs27";
  fips: string;
  nad27: true;
}

export interface LowDistortion extends Zone {
  kind: "ldp";
  family: string;
}

export interface UtmZone {
  kind: "utm";
  id: string;
  name: string;
  proj4: string;
  zone: number;
  datum: "NAD83" | "WGS84";
}

export type CoordinateSystem = GeographicSystem | StatePlane83 | StatePlane27 | LowDistortion | UtmZone;

/** One grid of shifts from NAD27 to NAD83: rows from the north, each from the west. */
export interface ShiftGrid {
  lon0: number;
  lat0: number;
  step: number;
  w: number;
  h: number;
  /** Base64 of little-endian 32-bit floats: each node's latitude and longitude shift in arc-seconds. */
  data: string;
}

export interface Nadcon5Table {
  conus: ShiftGrid;
  alaska: ShiftGrid;
}

export interface CombinedScale {
  /** The projection's scale factor. */
  k: number;
  /** The elevation factor. */
  ef: number;
  /** Both together: grid distance over ground distance. */
  csf: number;
}

/** A map point in map feet and its grid coordinates (longitude and latitude in a geographic system). */
export interface GeoTie {
  e: number;
  n: number;
  E: number;
  N: number;
  label?: string;
}

export interface GeoGround {
  elevation_ft: number;
  geoid_m: number;
  note: string;
}

/** Says where a map lies on the earth, as kept in its document. */
export interface PlacedGeo {
  crs: string;
  units?: GridUnit;
  anchor: GeoTie;
  /** Grid azimuth = map azimuth + rotation, in degrees. */
  rotation: number;
  /** Grid distance = map distance × scale. */
  scale: number;
  north?: "grid" | "true" | "angle";
  method: "point" | "fit";
  ground?: GeoGround;
  fit?: { points: number; rms: number; scaled: boolean; ties: (GeoTie & { res: number })[] };
  note?: string;
  /** The map's origin on NAD83. */
  lat: number;
  lon: number;
  accuracy: string;
  set_at: string;
}

/** A map whose origin alone is known. */
export interface OriginGeo {
  lat: number;
  lon: number;
  crs?: undefined;
  anchor?: undefined;
}

export type Geo = PlacedGeo | OriginGeo;

/** What a placement works from; a record from an older or newer version may lack the rest. */
export type GeoFrame = Pick<PlacedGeo, "crs" | "anchor"> & Partial<Pick<PlacedGeo, "units" | "rotation" | "scale">>;

type Numeric = number | string;

export interface TieSpec {
  e?: Numeric;
  n?: Numeric;
  E?: Numeric;
  N?: Numeric;
  label?: string;
}

/** What a person or the agent knows about a map's place. Numbers may come as text. */
export interface PlacementSpec {
  crs?: string;
  units?: string;
  /** "point" unless another is given; every other one means "fit". */
  mode?: string;
  at?: { e?: Numeric; n?: Numeric; label?: string };
  E?: Numeric;
  N?: Numeric;
  north?: string;
  angle?: Numeric;
  scale?: Numeric;
  ground?: { elevation_ft?: Numeric; geoid_m?: Numeric; note?: string };
  ties?: TieSpec[];
  letScale?: boolean;
  note?: string;
}

export interface GeoPlacement {
  system: CoordinateSystem;
  /** Map feet to coordinates of the system, in the record's unit. */
  toGrid(e: number, n: number): Coordinates;
  toLocal(E: number, N: number): Coordinates;
  /** Map feet to NAD83 longitude and latitude. */
  toLonLat(e: number, n: number): Coordinates;
  toLocalLL(lon: number, lat: number): Coordinates;
  /** How far true north lies clockwise of the map's own north at a map point, in degrees. */
  trueNorth(e: number, n: number): number;
}

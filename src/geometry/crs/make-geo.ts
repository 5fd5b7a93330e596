/*
 * Turns loosely typed input into the record that places a map, or throws a sentence fit to be
 * shown. The system and its units are settled first; then either one point or a least number of
 * ties gives the anchor, rotation and scale. Both ways convert their position to longitude and
 * latitude and refuse it when it lies far outside the system's area. `makeGeo` finally runs the
 * result through `place` to find where the map's origin lies, and adds the note, the accuracy
 * sentence and the time.
 */
import { grouped } from "../../base";
import { numberOf } from "../read-number";
import { get, UNIT } from "./catalogue";
import { combinedScale, convergence, fromGrid } from "./convert";
import { fitPoints } from "./fit";
import { FOOT, place } from "./place";
import { besideBox, unrolled } from "./suggest";
import { accuracy } from "./text";
import type { CoordinateSystem, Coordinates, GeoTie, GridUnit, PlacedGeo, PlacementSpec, TieSpec } from "./types";

/**
 * What both ways of placing must supply; `makeGeo` adds the fields left out here.
 */
type Method = Omit<PlacedGeo, "note" | "lat" | "lon" | "accuracy" | "set_at">;

/**
 * The record that places a map, made of what a person or the agent knows. An error's message is the sentence to show.
 * For a NAD27 system, load the grids first.
 */
export function makeGeo(spec: PlacementSpec, mPerFt?: number, now = new Date()): PlacedGeo {
  const system = systemOf(spec);
  const units = unitsOf(spec, system);
  const byPoint = !spec.mode || spec.mode === "point";
  const placed = byPoint ? placedByPoint(spec, system, units) : placedByFit(spec, system, units, mPerFt || FOOT);
  // This is the position of map point (0, 0), not of the anchor. `place` gives null only without
  // an anchor or a known system, and both have been settled by now. It gets the same `mPerFt` as
  // the fit, since a fitted scale holds only for the foot it was fitted with.
  const [lon, lat] = place(placed, mPerFt)!.toLonLat(0, 0);
  const note = String(spec.note ?? "").trim(); // the agent may send a number
  return {
    ...placed,
    ...(note && { note: note.slice(0, 300) }),
    lat: rounded(lat, 11),
    lon: rounded(lon, 11),
    accuracy: accuracy(placed),
    set_at: now.toISOString(),
  };
}

/**
 * With 11 decimals of a degree this keeps about a thousandth of a millimeter on the ground, and
 * the multiplied value still fits a double's whole numbers.
 */
const rounded = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals;

function systemOf({ crs }: PlacementSpec): CoordinateSystem {
  if (!crs) throw new Error("Choose a coordinate system.");
  const system = get(crs);
  if (!system) throw new Error(`Unknown coordinate system ${crs}.`);
  return system;
}

function unitsOf({ units }: PlacementSpec, system: CoordinateSystem): GridUnit | undefined {
  // Undefined units mark a geographic system from here on: `placedByFit` refuses on that sign, and
  // the record gets no `units`.
  if (system.kind === "geographic") return undefined;
  if (units === "m" || units === "ftUS" || units === "ft") return units;
  throw new Error("Say the units: ftUS (US survey feet), ft (international feet) or m.");
}

function placedByPoint(spec: PlacementSpec, system: CoordinateSystem, units?: GridUnit): Method {
  const geographic = system.kind === "geographic";
  const [E, N] = [numberOf(spec.E), numberOf(spec.N)];
  if (!Number.isFinite(E) || !Number.isFinite(N))
    throw new Error(`Enter the point's ${geographic ? "latitude and longitude" : "northing and easting"}.`);
  // No map point at all means the map's origin. One with only `e` or only `n` is refused, not
  // filled up with zero.
  const at = spec.at ?? { e: 0, n: 0 };
  const [e, n] = [numberOf(at.e), numberOf(at.n)];
  if (!Number.isFinite(e) || !Number.isFinite(n)) throw new Error("Say which map point the coordinates are for.");

  const position: Coordinates = geographic ? [E, N] : fromGrid(system.id, E, N, units);
  // This must come before `checkArea`: comparisons with NaN are false, so in a system with a box a
  // position that is NaN would count as inside.
  if (!isOnMap(position))
    throw new Error(
      `Those coordinates aren't in ${system.name}. Check the system, the units and which number is the northing.`,
    );
  checkArea(system, position);

  const north = spec.north === "true" || spec.north === "angle" ? spec.north : "grid";
  // For true north the rotation is the convergence at the anchor. In a projected system, map north
  // therefore agrees with true north exactly only there.
  const rotation = rotationOf(north, spec, system, position);
  const { scale, ground } = scaleOf(spec, system, position);
  return {
    crs: system.id,
    ...(units && { units }),
    anchor: { e, n, E, N, ...labelOf(at) },
    rotation,
    scale,
    north,
    method: "point",
    ...(ground && { ground }),
  };
}

/**
 * A latitude of NaN fails the comparison too, so only the longitude needs its own test.
 */
const isOnMap = ([lon, lat]: Coordinates) => Math.abs(lat) <= 85 && Number.isFinite(lon);
const labelOf = ({ label }: { label?: string }) => (label ? { label } : {});

function rotationOf(north: string, { angle }: PlacementSpec, { id }: CoordinateSystem, position: Coordinates): number {
  if (north === "grid") return 0;
  if (north === "true") return convergence(id, ...position);
  const turn = numberOf(angle);
  if (!Number.isFinite(turn)) throw new Error("Enter map north's angle in degrees.");
  return turn;
}

/** The scale factor as given, or worked out from the ground's height. */
function scaleOf(
  spec: PlacementSpec,
  system: CoordinateSystem,
  position: Coordinates,
): Pick<PlacedGeo, "scale" | "ground"> {
  if (system.kind === "geographic") return { scale: 1 };
  const { ground } = spec;
  // Undefined, null and an empty field all mean that no scale was given. Zero counts as given and
  // is refused by the check.
  const given = spec.scale ?? "";
  if (given === "" && ground) return checkedScale(scaleOnGround(ground, system, position));
  // A given scale wins over the ground's heights. The ground record then stays only if its note
  // says where the scale came from.
  const known = ground?.note ? { ground: ground as PlacedGeo["ground"] } : {};
  return checkedScale({ scale: given === "" ? 1 : numberOf(given), ...known });
}

function checkedScale<Scaled extends { scale: number }>(scaled: Scaled): Scaled {
  if (isNearOne(scaled.scale)) return scaled;
  throw new Error("The combined scale factor is usually very close to 1 (0.9996, 1.00004).");
}

/**
 * NaN fails both comparisons, so a scale that can't be read is refused as well. The range is wide
 * enough for real factors but catches feet taken for meters, which show as about 0.3 or 3.3.
 */
const isNearOne = (scale: number) => scale > 0.9 && scale < 1.1;

function scaleOnGround(ground: NonNullable<PlacementSpec["ground"]>, { id }: CoordinateSystem, position: Coordinates) {
  const elevation_ft = numberOf(ground.elevation_ft);
  const geoid_m = numberOf(ground.geoid_m);
  if (!Number.isFinite(elevation_ft) || !Number.isFinite(geoid_m))
    throw new Error("Working out the combined scale factor needs the elevation (feet) and the geoid height (meters).");
  // The elevation goes in as meters, like the geoid height: 250 ft is 76.2 m, and with a geoid
  // height of -26 m the place is 50.2 m above the ellipsoid.
  const { k, ef, csf } = combinedScale(id, ...position, elevation_ft * UNIT.ftUS, geoid_m);
  const [product, factor, height] = [csf, k, ef].map((value) => value.toFixed(8));
  const note =
    `Combined scale factor ${product} = scale factor ${factor} × elevation factor ${height}` +
    ` (${elevation_ft} ft, geoid ${geoid_m} m).`;
  // The scale keeps 12 decimals while the note shows 8, so multiplying the note's factors may
  // differ in the last digit.
  return { scale: rounded(csf, 12), ground: { elevation_ft, geoid_m, note } };
}

function placedByFit(
  spec: PlacementSpec,
  system: CoordinateSystem,
  units: GridUnit | undefined,
  mPerFt: number,
): Method {
  if (!units)
    throw new Error("Known points are fitted in a projected system. Choose a State Plane, UTM or regional system.");
  // A tie without a readable map point is left out. One that has a map point but lacks a
  // coordinate stops the whole fit below, so that it isn't dropped unnoticed.
  const ties = (spec.ties ?? []).map(readTie).filter(({ e, n }) => Number.isFinite(e) && Number.isFinite(n));
  if (ties.length < 2) throw new Error("Tie at least two map points to their coordinates.");
  if (ties.some(({ E, N }) => !Number.isFinite(E) || !Number.isFinite(N)))
    throw new Error("Every tied point needs a northing and an easting.");

  // For a foot of 0.3048 m this is 0.3048 on a grid in meters and about 0.999998 on one in US
  // survey feet. Bringing the map into grid units first keeps the fitted scale near 1 whatever the
  // units.
  const size = mPerFt / UNIT[units]; // grid units in a map foot
  const scaled = spec.letScale === true;
  const { rotation, scale, center, residuals, rms } = fitPoints(
    ties.map(({ e, n, E, N }) => ({ local: [e * size, n * size], grid: [E, N] })),
    { scale: scaled },
  );
  if (!isNearOne(scale))
    throw new Error(
      `The fitted scale would be ${Number(scale.toPrecision(4))}: ` +
        "check the units (feet or meters) and that the tied points are different points.",
    );
  // Only the middle of the ties is checked against the earth and the system's area, not each tie.
  const position = fromGrid(system.id, ...center.grid, units);
  if (!isOnMap(position))
    throw new Error(`Those coordinates aren't in ${system.name}. Check the system and the units.`);
  checkArea(system, position);
  // The anchor is the middle of the ties, divided by `size` to bring it back to map feet.
  // Residuals are in grid units and matched to the ties by index, so the ties must keep their
  // order.
  return {
    crs: system.id,
    units,
    anchor: { e: center.local[0] / size, n: center.local[1] / size, E: center.grid[0], N: center.grid[1] },
    rotation,
    scale,
    method: "fit",
    fit: {
      points: ties.length,
      rms,
      scaled,
      ties: ties.map(({ label, ...tie }, i) => ({ ...tie, res: Math.hypot(...residuals[i]!), ...labelOf({ label }) })),
    },
  };
}

const readTie = (tie: TieSpec): GeoTie => ({
  e: numberOf(tie.e),
  n: numberOf(tie.n),
  E: numberOf(tie.E),
  N: numberOf(tie.N),
  ...labelOf(tie),
});

const AREA_MARGIN = 0.5; // degrees
const MILES_PER_DEGREE = 69.17;

/** Swapped numbers and wrong zones show as a place far from where the system is used. */
function checkArea(system: CoordinateSystem, position: Coordinates): void {
  const miles = milesOutside(system, position);
  if (miles === null) return;
  const distance = `${grouped(miles)} ${miles === 1 ? "mile" : "miles"}`;
  throw new Error(
    `Those coordinates are about ${distance} outside ${system.name}. ` +
      "Check which number is the northing and which the easting, the units, and the zone.",
  );
}

/**
 * Null means inside or near enough; a number is the distance to show.
 */
function milesOutside(system: CoordinateSystem, [lon, lat]: Coordinates): number | null {
  // A degree of longitude shrinks with the cosine of the latitude: 2° at 45° north is about 98
  // miles.
  const miles = (dLon: number, dLat: number) =>
    Math.round(Math.hypot(dLon * MILES_PER_DEGREE * Math.cos((lat * Math.PI) / 180), dLat * MILES_PER_DEGREE));
  if (system.kind === "utm") {
    // The zone's middle meridian, -75 for zone 18. The shorter way round is taken, so for zone 1
    // (middle -177) a longitude of 179 is 4° off, not 356°, and still passes.
    const off = Math.abs(lon - (6 * system.zone - 183)) % 360;
    const d = Math.min(off, 360 - off);
    if (d <= 3 + 2 * AREA_MARGIN && lat >= -80.5 && lat <= 84.5) return null;
    return Math.max(1, miles(Math.max(0, d - 3), 0));
  }
  if (system.kind === "geographic") return null;
  const [west, south, east, north] = unrolled(system.bbox);
  const x = besideBox(system.bbox, lon);
  const dLon = beyond(x, west, east);
  const dLat = beyond(lat, south, north);
  return dLon || dLat ? miles(dLon, dLat) : null;
}

/** How far a value lies outside its bounds; within the margin it counts as inside. */
function beyond(value: number, low: number, high: number): number {
  // Negative inside the bounds. With an upper bound of 47.5, 47.9 counts as inside, while 48.5
  // gives the full 1.0, measured from the bound and not from the margin.
  const off = Math.max(low - value, value - high);
  return off > AREA_MARGIN ? off : 0;
}

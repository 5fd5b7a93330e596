import { get, UNIT_SHORT } from "./catalogue";
import type { CoordinateSystem, GridUnit, PlacedGeo } from "./types";

/** How a map was placed, in a sentence or more. */
export function accuracy(geo: Omit<PlacedGeo, "accuracy" | "lat" | "lon" | "set_at">): string {
  const system = get(geo.crs);
  if (!system) return "";
  const parts = [
    "nad27" in system && "NAD27 through NGS's NADCON5 (about 0.15 m)",
    geo.ground?.note?.replace(/\.$/, ""),
    geo.method === "fit" ? fitText(geo) : pointText(geo, system),
    "NAD83 and WGS84 treated as the same (about 1 to 2 m apart)",
  ];
  return `${parts.filter(Boolean).join(". ")}.`;
}

function fitText({ fit, units }: Pick<PlacedGeo, "fit" | "units">): string {
  if (!fit) return "";
  const scale = fit.scaled ? "scale fitted" : "map distances kept";
  return `Fitted to ${fit.points} known points, RMS ${fixed(fit.rms, 3)} ${UNIT_SHORT[units || "m"]}, ${scale}`;
}

function pointText(
  { north, rotation, scale }: Pick<PlacedGeo, "north" | "rotation" | "scale">,
  system: CoordinateSystem,
) {
  const geographic = system.kind === "geographic";
  const ownNorth = `${geographic ? "true" : "grid"} north`;
  const factor = geographic ? "" : `, combined scale factor ${scale}`;
  return `Placed by one point; map north is ${directionText()}${factor}`;

  function directionText(): string {
    // Convergence is counted from true north to grid north, the rotation the other way round.
    if (north === "true") return `true north (grid convergence there ${fixed(0 - rotation, 4)}°)`;
    return north === "angle" ? `${fixed(rotation, 4)}° from ${ownNorth}` : ownNorth;
  }
}

/** Coordinates as text, the northing or latitude first, as surveyors write them. */
export function format(id: string, E: number, N: number, unit?: GridUnit, { plain = false } = {}): string {
  const system = get(id);
  if (!system) return "";
  const text = (value: number, decimals: number) => (plain ? plainFixed(value, decimals) : fixed(value, decimals));
  if (system.kind === "geographic") return `${text(N, 7)}°, ${text(E, 7)}°`;
  const decimals = unit === "m" ? 3 : 2;
  return `N ${text(N, decimals)}  E ${text(E, decimals)} ${UNIT_SHORT[unit || "m"]}`;
}

/** Degrees, minutes and seconds with the letter of the hemisphere. */
export function dms(value: number, pos: string, neg: string): string {
  const total = Math.round(Math.abs(value) * 3600 * 1e4); // rounded before it is split: no 60.0000 seconds
  const seconds = (total % 600_000) / 1e4;
  const minutes = Math.floor(total / 600_000);
  const rest = `${twoDigits(minutes % 60)}'${seconds.toFixed(4).padStart(7, "0")}"`;
  return `${Math.floor(minutes / 60)}°${rest} ${value < 0 ? neg : pos}`;
}

const twoDigits = (value: number) => String(value).padStart(2, "0");

function fixed(value: number, decimals: number): string {
  const [whole = "", fraction] = plainFixed(value, decimals).split(".");
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ",");
  return fraction ? `${grouped}.${fraction}` : grouped;
}

/** Halves go up, by the number as it is written: 1.005 is 1.01, though the nearest double lies below it. */
function plainFixed(value: number, decimals: number): string {
  const shifted = Number(`${value}e${decimals}`);
  const tiny = Number.isNaN(shifted); // written with an exponent of its own
  return ((tiny ? 0 : Math.round(shifted) / 10 ** decimals) + 0).toFixed(decimals); // + 0 takes the sign from a zero
}

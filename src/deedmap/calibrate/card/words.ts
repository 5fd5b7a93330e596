import { grouped } from "../../../base";
import { CorvaneUnits } from "../../../geometry";
import type { MapLayer } from "../../types";
import { halfTurn, POINTS_PER_INCH, toPlaces, wholeTurn } from "../numbers";

const PLACES_PER_INCH: Partial<Record<ReturnType<typeof CorvaneUnits.current>["unit"], number>> = { m: 1, ch: 2 };

/** "1 in = 400 sft" for a PDF page, "1.333 sft per px" for a picture. */
export function scaleText(feetPerUnit: number, isPdf: boolean): string {
  const { unit } = CorvaneUnits.current();
  const label = CorvaneUnits.label(unit);
  const inUnit = CorvaneUnits.toUnit(feetPerUnit, unit);
  return isPdf
    ? `1 in = ${grouped(inUnit * POINTS_PER_INCH, PLACES_PER_INCH[unit] ?? 0)} ${label}`
    : `${grouped(inUnit, 3)} ${label} per px`;
}

/** `north` is where a sheet's north arrow points on the map. */
export function rotText(rotation: number, north: number): string {
  const turn = halfTurn(rotation);
  return Math.abs(halfTurn(turn - north)) < 0.05 ? "top is north" : `turned ${turnText(turn)}`;
}

/** "12.5° counter-clockwise" */
export const turnText = (turn: number): string =>
  `${grouped(Math.abs(turn), 1)}° ${turn > 0 ? "clockwise" : "counter-clockwise"}`;

/** "12.5", and never "360.0". */
export const bearingText = (bearing: number): string => grouped(wholeTurn(toPlaces(bearing, 1)), 1);

const isSized = ({ calibration }: MapLayer) => !!calibration?.size_method || calibration?.feet_per_unit != null;
const isTurned = ({ calibration }: MapLayer) => !!calibration?.rotation_method || calibration?.north_bearing != null;

/** What the folded card says. */
export function pillText(title: string, sheet: MapLayer, isPdf: boolean, north: number): string {
  const { calibration, placement } = sheet;
  const about = calibration?.ambiguous ? "≈ " : "";
  const scale = placement?.scale || calibration?.feet_per_unit || 1;
  return [
    title,
    isSized(sheet) ? about + scaleText(scale, isPdf) : "scale ?",
    isTurned(sheet) ? `N ${about}${bearingText(north - (placement?.rotation ?? 0))}°` : "north ?",
    ...(about ? ["Ambiguous"] : []),
  ].join(" · ");
}

export function nowText(sheet: MapLayer, isPdf: boolean, north: number, merro: boolean): string {
  const { calibration, placement, locked } = sheet;
  if (!locked || !placement) return "Not sized or turned yet.";
  const [is, about, roughly] = calibration?.ambiguous
    ? ["Now (approximate): ", "about ", "roughly "]
    : ["Now: ", "", ""];
  const scale = isSized(sheet) ? about + scaleText(placement.scale || 1, isPdf) : "scale not set";
  const turn = isTurned(sheet) ? roughly + rotText(placement.rotation ?? 0, north) : "orientation not set";
  return `${is}${scale} · ${turn}${merro && calibration?.method === "merro" ? " (by Merro)" : ""}`;
}

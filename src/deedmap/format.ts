import { services } from "./services";

/** A number as the map shows it: "1,234.50", or "–" where there is none. */
export function fmt(value: number | null | undefined, decimals = 2): string {
  if (value === null || value === undefined || !Number.isFinite(value)) return "–";
  return value.toLocaleString("en-US", { minimumFractionDigits: decimals, maximumFractionDigits: decimals });
}

export const uDist = (ft: number) => services.units?.dist(ft) ?? `${fmt(ft)} ft`;

export const uCoord = (e: number, n: number) => services.units?.coord(e, n) ?? `E ${fmt(e)}  N ${fmt(n)} ft`;

export const uArea = (sqft: number, acres: number) =>
  services.units?.area(sqft) ?? `${fmt(sqft, 0)} sq ft (${fmt(acres, 3)} ac)`;

export const uBearing = (azimuth: number) =>
  services.units?.bearing(azimuth) ?? services.deeds?.formatBearing(azimuth) ?? "";

export const uAngle = (degrees: number) => services.units?.angle(degrees) ?? services.deeds?.formatAngle(degrees) ?? "";

export const lotTitle = (name: string) => services.chain?.lotTitle(name) ?? `Lot ${name}`;

/** Metres in one map foot: the project may be kept in US survey feet. */
export const ftM = () => services.units?.metersPerFoot() ?? 0.3048;

/** The agent is named in texts unless the host says that it can't be reached. */
export const hasAgent = (deps: { merro?: boolean }) => deps.merro !== false;

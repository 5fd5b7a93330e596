import { grouped } from "../base";
import { CorvaneUnits } from "../geometry";
import type { MapDoc } from "./types";

/** A number as the map shows it: "1,234.50", or "–" where there is none. */
export function fmt(value: number | null | undefined, decimals = 2): string {
  if (value === null || value === undefined || !Number.isFinite(value)) return "–";
  return grouped(value, decimals);
}

/** Metres in one foot of the open map, or of another: it may be kept in US survey feet. */
export const ftM = (map?: Pick<MapDoc, "units">) => CorvaneUnits.metersPerFoot(map && (map.units?.linear ?? null));

/** The agent is named in texts unless the host says that it can't be reached. */
export const hasAgent = (deps: { merro?: boolean }) => deps.merro !== false;

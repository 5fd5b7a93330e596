import { grouped } from "../base";
import { CorvaneUnits } from "../geometry";

/** A number as the map shows it: "1,234.50", or "–" where there is none. */
export function fmt(value: number | null | undefined, decimals = 2): string {
  if (value === null || value === undefined || !Number.isFinite(value)) return "–";
  return grouped(value, decimals);
}

/** Metres in one map foot: the project may be kept in US survey feet. */
export const ftM = () => CorvaneUnits.metersPerFoot();

/** The agent is named in texts unless the host says that it can't be reached. */
export const hasAgent = (deps: { merro?: boolean }) => deps.merro !== false;

import { canonicalUnit, unitLength } from "../measures/length-units";
import type { DistancePart } from "../measures/types";
import { figuresIn } from "../words/lengths";
import { accountOf } from "./account";
import { callLength } from "./call-length";

export interface DistanceReading {
  ft: number;
  /** The words say "about", "more or less" or the like. */
  hedged: boolean;
  parts: DistancePart[];
  error?: undefined;
}

type Refusal = { error: string };

/** Reads a deed's words for a distance. Null: they hold no length. `factor` is the default unit's length, when given. */
export function readDistanceText(
  text: string,
  defaultUnit: unknown,
  factor: unknown,
): DistanceReading | Refusal | null {
  const { lengths, ways, strays, fault, unknown, twofold, isCurve } = accountOf(text);
  const length = callLength(lengths);
  if (fault) return { error: fault.of === "length" ? `${fault.error} in "${text}"` : fault.error };
  if (!length) return null;
  if (length === "several") return { error: `it gives more than one length in "${text}"` };
  if (strays.length || ways.some(({ given }) => given === "figures"))
    return { error: `a number with no unit beside the distance (${figuresIn(text)}) in "${text}"` };
  const words = unknown ?? twofold ?? (isCurve && "curve");
  if (words) return { error: `"${words}" isn't known beside a distance, in "${text}"` };
  const bare = canonicalUnit(defaultUnit) ?? "ft";
  const parts = length.parts.map(({ value, unit }) => ({ value, unit: unit ?? bare }));
  const ft = parts.reduce((sum, { value, unit }) => sum + value * unitLength(unit, unit === bare ? factor : null), 0);
  return Number.isFinite(ft) ? { ft, hedged: length.isAbout, parts } : null;
}

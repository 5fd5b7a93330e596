import { isGiven } from "../../given";
import { isNum, numberOf } from "../../read-number";
import { canonicalUnit, roughNote, unitLength } from "../measures/length-units";
import { labelFormat, withFoot } from "../measures/settings";
import type { DistanceEstimate, DistanceRecord, DistanceResult } from "../measures/types";
import { figuresIn, type Part } from "../words/lengths";
import { accountOf } from "./account";
import { callLength } from "./call-length";

/** A call's distance: nothing, a number in the default unit, the deed's words, or a record. What isn't certain is refused in `error`. */
export function parseDistance(input: unknown, defaultUnit?: unknown, opts?: { foot?: string }): DistanceResult {
  const read = () => readDistance(input, defaultUnit);
  return opts?.foot ? withFoot(opts.foot, read) : read();
}

/** Feet as label text; without options, as the drawing's labels write distances. */
export function formatFeet(ft: number | null | undefined, opts?: { decimals?: number }): string {
  if (!Number.isFinite(ft)) return "?";
  const format = labelFormat();
  return !opts && format?.distance ? format.distance(ft!) : `${ft!.toFixed(opts?.decimals ?? 2)}'`;
}

/** A length that was read in a call's words, as `parseDistance` gives it. */
export const distanceOf = (text: string, parts: readonly Part[], { typed, foot }: { typed: string; foot: string }) =>
  withFoot(foot, () => {
    const result = { ...NOTHING, text };
    return checked(result, takeParts(result, parts, typed));
  });

const NOTHING: DistanceResult = {
  status: "known",
  ft: null,
  approx: false,
  text: "",
  unit: null,
  ok: true,
  error: null,
};

function readDistance(input: unknown, defaultUnit: unknown): DistanceResult {
  if (!isGiven(input)) return { ...NOTHING, status: "none" };
  const record = recordOf(input);
  const result = { ...NOTHING, text: isGiven(record.text) ? String(record.text) : "" };
  if (record.status === "unknown") return withEstimate({ ...result, status: "unknown" }, record, defaultUnit);
  result.approx = record.status === "approximate" || record.approx === true;
  const error = isNum(record.value) ? readValue(result, record, defaultUnit) : readText(result, record, defaultUnit);
  const read = checked(result, error);
  return read.ok ? withEstimate(read, record, defaultUnit) : read;
}

/** Says what an old measure was taken to be. */
function checked(result: DistanceResult, error: string | null): DistanceResult {
  if (error !== null) return { ...result, ok: false, error };
  if (!(result.ft! > 0)) return { ...result, ok: false, error: "distance must be greater than zero" };
  const units = new Set([result.unit ?? "", ...(result.parts ?? []).map(({ unit }) => unit)]);
  const notes = [...units].map(roughNote).filter((note) => note !== undefined);
  if (notes.length) Object.assign(result, { approx: true, note: notes.join("; ") });
  return result.approx ? { ...result, status: "approximate" } : result;
}

function recordOf(input: unknown): DistanceRecord {
  if (typeof input === "number") return { value: input };
  return typeof input === "string" ? { text: input } : (input as DistanceRecord);
}

/** Sets what the record's figure gives, or answers why it can't be used. */
function readValue(result: DistanceResult, record: DistanceRecord, defaultUnit: unknown): string | null {
  const word = record.unit || defaultUnit || "ft";
  const key = canonicalUnit(word);
  const length = !key && record.factor_ft ? numberOf(record.factor_ft) : unitLength(word, record.factor_ft);
  if (!Number.isFinite(length)) return `unknown unit "${record.unit ?? ""}"`;
  const value = Number(record.value);
  Object.assign(result, { ft: value * length, unit: key ?? "custom", value });
  return null;
}

function readText(result: DistanceResult, record: DistanceRecord, defaultUnit: unknown): string | null {
  const { text } = result;
  if (!text) return "distance has no value";
  const { lengths, ways, strays, fault, unknown, twofold, isCurve } = accountOf(text);
  const length = callLength(lengths);
  if (fault) return fault.of === "length" ? `${fault.error} in "${text}"` : fault.error;
  if (length === "several") return `it gives more than one length in "${text}"`;
  if (length && (strays.length || ways.some(({ given }) => given === "figures")))
    return `a number with no unit beside the distance (${figuresIn(text)}) in "${text}"`;
  const words = length && (unknown ?? twofold ?? (isCurve && "curve"));
  if (words) return `"${words}" isn't known beside a distance, in "${text}"`;
  result.approx ||= !!length?.isAbout;
  return takeParts(result, length?.parts ?? [], record.unit || defaultUnit, record.factor_ft);
}

/** `factor`: the default unit's length, when given. */
function takeParts(result: DistanceResult, read: readonly Part[], defaultUnit: unknown, factor?: unknown) {
  const bare = canonicalUnit(defaultUnit) ?? "ft";
  const parts = read.map(({ value, unit }) => ({ value, unit: unit ?? bare }));
  const ft = parts.reduce((sum, { value, unit }) => sum + value * unitLength(unit, unit === bare ? factor : null), 0);
  if (!parts.length || !Number.isFinite(ft)) return `could not read the distance "${result.text}"`;
  const { unit, value } = parts.length === 1 ? parts[0]! : { unit: "mixed" as const, value: null };
  Object.assign(result, { ft, unit, value, parts });
  return null;
}

function withEstimate(result: DistanceResult, { estimate }: DistanceRecord, defaultUnit: unknown): DistanceResult {
  return isGiven(estimate) ? { ...result, estimate: readEstimate(estimate, defaultUnit) } : result;
}

function readEstimate(estimate: unknown, defaultUnit: unknown): DistanceEstimate | null {
  if (typeof estimate !== "object") return null;
  const { method, note, ...record } = estimate as Record<string, unknown>;
  const { ok, ft } = readDistance({ ...record, status: "known", estimate: null }, defaultUnit);
  return ok && ft ? { ft, method: String(method || "other"), note: String(note || "") } : null;
}

import { isGiven } from "../../given";
import { isNum, numberOf } from "../../read-number";
import { canonicalUnit, roughNote, unitLength } from "../measures/length-units";
import { labelFormat, withFoot } from "../measures/settings";
import type { DistanceEstimate, DistanceRecord, DistanceResult } from "../measures/types";
import { readDistanceText } from "./distance-text";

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

function readDistance(input: unknown, defaultUnit: unknown): DistanceResult {
  const result: DistanceResult = {
    status: "known",
    ft: null,
    approx: false,
    text: "",
    unit: null,
    ok: true,
    error: null,
  };
  if (!isGiven(input)) return { ...result, status: "none" };
  const record = recordOf(input);
  result.text = isGiven(record.text) ? String(record.text) : "";
  if (record.status === "unknown") return withEstimate({ ...result, status: "unknown" }, record, defaultUnit);

  result.approx = record.status === "approximate" || record.approx === true;
  const error = isNum(record.value) ? readValue(result, record, defaultUnit) : readText(result, record, defaultUnit);
  if (error) return { ...result, ok: false, error };
  if (!(result.ft! > 0)) return { ...result, ok: false, error: "distance must be greater than zero" };

  const units = new Set([result.unit ?? "", ...(result.parts ?? []).map(({ unit }) => unit)]);
  const notes = [...units].map(roughNote).filter((note) => note !== undefined);
  if (notes.length) Object.assign(result, { approx: true, note: notes.join("; ") });
  if (result.approx) result.status = "approximate";
  return withEstimate(result, record, defaultUnit);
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
  if (!result.text) return "distance has no value";
  const reading = readDistanceText(result.text, record.unit || defaultUnit, record.factor_ft);
  if (!reading) return `could not read the distance "${result.text}"`;
  if (reading.error !== undefined) return reading.error;
  const { ft, parts, hedged } = reading;
  const [only] = parts;
  const whole = parts.length === 1 ? only! : { unit: "mixed", value: null };
  Object.assign(result, { ft, unit: whole.unit, value: whole.value, parts });
  result.approx ||= hedged;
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

import { labelFormat } from "./settings";
import type { Precision } from "./types";

export interface TextOptions {
  precision?: Precision | undefined;
}

/** An azimuth as a quadrant bearing, N 45°30'15" E; without options, as the drawing's labels write bearings. */
export function formatBearing(az: number | null | undefined, opts?: TextOptions): string {
  const format = labelFormat();
  if (!opts && format?.bearing) return format.bearing(az as number);
  if (!Number.isFinite(az)) return "?";
  const { letters, angle } = quadrantOf(norm360(az!));
  const { d, m, s } = dms(angle, opts?.precision);
  if (d === 90 && m === 0 && s === 0) return `Due ${letters[1]}`;
  return `${letters[0]} ${twoDigits(d)}°${twoDigits(m)}'${secondsText(s, opts?.precision)} ${letters[1]}`;
}

function quadrantOf(az: number): { letters: string; angle: number } {
  if (az <= 90) return { letters: "NE", angle: az };
  if (az <= 180) return { letters: "SE", angle: 180 - az };
  if (az <= 270) return { letters: "SW", angle: az - 180 };
  return { letters: "NW", angle: 360 - az };
}

/** An angle's size in degrees, minutes and seconds; without options, as the drawing's labels write angles. */
export function formatAngle(deg: number, opts?: TextOptions): string {
  const format = labelFormat();
  if (!opts && format?.angle) return format.angle(deg);
  if (!Number.isFinite(deg)) return "?";
  const { d, m, s } = dms(deg, opts?.precision);
  return `${d}°${twoDigits(m)}'${secondsText(s, opts?.precision)}`;
}

/** A variation as `parseVariation` reads it back: 7°30' W. None reads "0° (none)", which is for people alone. */
export function formatVariation(deg: number | null | undefined): string {
  if (!deg || !Number.isFinite(deg)) return "0° (none)";
  const angle = formatAngle(Math.abs(deg)).replace(/'00"$/, "'").replace(/°00'$/, "°");
  return `${angle} ${deg < 0 ? "W" : "E"}`;
}

const STEP_SECONDS: Record<Precision, number> = { minute: 60, second: 1, tenth: 0.1 };

/** Degrees, minutes and seconds, rounded before they are taken apart, so that 59.99" carries over. */
function dms(deg: number, precision?: Precision): { d: number; m: number; s: number } {
  const step = STEP_SECONDS[precision!] ?? STEP_SECONDS.second;
  const seconds = tenths(Math.round((Math.abs(deg) * 3600) / step) * step);
  const d = Math.floor(seconds / 3600 + 1e-9);
  const rest = tenths(seconds - d * 3600);
  const m = Math.floor(rest / 60 + 1e-9);
  return { d, m, s: tenths(rest - m * 60) };
}

/** Clears the noise that binary fractions leave. */
const tenths = (seconds: number) => Math.round(seconds * 10) / 10;

const twoDigits = (n: number) => String(n).padStart(2, "0");

function secondsText(s: number, precision?: Precision): string {
  if (precision === "minute") return "";
  return precision === "tenth" ? `${s.toFixed(1).padStart(4, "0")}"` : `${twoDigits(s)}"`;
}

/** An azimuth brought into [0, 360). */
export function norm360(deg: number): number {
  const rest = deg % 360;
  return rest < 0 ? rest + 360 : rest + 0; // + 0, since -360 leaves a minus zero
}

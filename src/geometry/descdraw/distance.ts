import type { DistanceResult } from "./types";

/** Reads a call's distance: nothing, a number in the default unit, the deed's words, or a distance record. */
export function parseDistance(_input: unknown, _defaultUnit?: unknown, _opts?: { foot?: string }): DistanceResult {
  throw new Error("parseDistance isn't written yet");
}

/** Feet as label text; without options, as the drawing's labels write distances. */
export function formatFeet(_ft: number | null | undefined, _opts?: { decimals?: number }): string {
  throw new Error("formatFeet isn't written yet");
}

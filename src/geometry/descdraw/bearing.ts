import type { BearingResult } from "./types";

/** Reads a call's bearing: an azimuth, the deed's words, or a record. */
export function parseBearing(_input: unknown): BearingResult {
  throw new Error("parseBearing isn't written yet");
}

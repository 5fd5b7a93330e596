import type { AngleResult } from "./types";

/** An azimuth brought into [0, 360). */
export function norm360(deg: number): number {
  const rest = deg % 360;
  return rest < 0 ? rest + 360 : rest;
}

export function normalizeAngleText(_text: string): string {
  throw new Error("normalizeAngleText isn't written yet");
}

export function parseAngle(_text: unknown): AngleResult {
  throw new Error("parseAngle isn't written yet");
}

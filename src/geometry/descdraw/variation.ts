import type { AngleResult } from "./types";

export function parseVariation(_v: unknown): AngleResult {
  throw new Error("parseVariation isn't written yet");
}

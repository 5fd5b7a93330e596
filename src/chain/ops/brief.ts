/** The job's brief beside the project's map. */
import type { JobBrief } from "../types";

export function briefKey(lot: unknown): string | null {
  throw new Error("not built yet");
}

/**
 * A caller may pass null or undefined for the file, and has to handle null as an answer before
 * using the brief.
 */
export function readBrief(file: string | null | undefined, briefFile?: string): JobBrief | null {
  throw new Error("not built yet");
}

export function sameStreetsOf(value: unknown): [string, string][] {
  throw new Error("not built yet");
}

export function sameStreetsHere(file: string | null | undefined): [string, string][] {
  throw new Error("not built yet");
}

export function besideMap(
  file: string,
  fits: (name: string) => boolean,
  fitsToo?: (name: string) => boolean,
): string | null {
  throw new Error("not built yet");
}

/** Deeds' quoted words and the features of the map they name. */
import type { BrokenLink, ChainDoc, ChainGraph, Evidence, MapDoc, MapFeatureIds } from "../types";

/**
 * Readonly stops typed code from assigning to the table but doesn't freeze it at run time. A key
 * it doesn't hold reads as undefined, even though the type promises a list.
 */
export const KNOWN_FIELDS: Readonly<Record<string, readonly string[]>> = {};

export const WORDING: Readonly<Record<string, number>> = {};

/**
 * The result is void, so a caller learns of findings through the two callbacks. Both take two
 * strings, the ref first, so swapped arguments would still pass the type check.
 */
export function checkAnnotations(
  annotations: unknown,
  ref: string,
  err: (ref: string, message: string) => void,
  warn: (ref: string, message: string) => void,
): void {
  throw new Error("not built yet");
}

export function goodRects(value: unknown): boolean {
  throw new Error("not built yet");
}

export function mapFeatureIds(deedmap: MapDoc): MapFeatureIds {
  throw new Error("not built yet");
}

export function lineUses(doc: ChainDoc, lineId: string, deedmap?: MapDoc | null, mapName?: string): string[] {
  throw new Error("not built yet");
}

export function brokenLinks(doc: ChainDoc, deedmap: MapDoc): BrokenLink[] {
  throw new Error("not built yet");
}

export function evidence(graph: ChainGraph, kind: string, id: string): Evidence {
  throw new Error("not built yet");
}

/** Hints for the map from the deeds' words: how surely a line is drawn, and which north its bearings use. */
import type { CertaintyHint, ChainDoc, ChainGraph, CompassHint, MapDoc, PartialLinkHint } from "../types";

export function fixedAlong(quote: unknown): string | null {
  throw new Error("not built yet");
}

export function certaintyHints(graph: ChainGraph, deedmap: MapDoc): CertaintyHint[] {
  throw new Error("not built yet");
}

export function magneticWords(text: unknown): string | null {
  throw new Error("not built yet");
}

export function magneticBasis(doc: ChainDoc, deedmap: MapDoc): CompassHint[] {
  throw new Error("not built yet");
}

export function partialDeeds(doc: ChainDoc): PartialLinkHint[] {
  throw new Error("not built yet");
}

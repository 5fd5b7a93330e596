/** Present-day listings that show a lot's newest deed to be the latest. */
import type {
  ChainDoc,
  ChainGraph,
  CurrentListing,
  CurrentState,
  CurrentStep,
  EventNode,
  Fields,
  LineNode,
  ListingState,
} from "../types";

/**
 * Readonly in its type, so an importer can read the list but not add to it without a cast.
 */
export const LISTING_KINDS: readonly string[] = [];

export const LISTING_KEYS: readonly string[] = [];

export const LISTING_DAYS: number = 0;

export const NO_LISTING_BY: readonly string[] = [];

export function bpKey(value: unknown): string {
  throw new Error("not built yet");
}

export function lotDeeds(graph: ChainGraph, line: LineNode): EventNode[] {
  throw new Error("not built yet");
}

/**
 * Unlike `lotDeeds`, this accepts a null or undefined line, so a caller may pass the result of a
 * lookup straight in.
 */
export function newestDeeds(graph: ChainGraph, line: LineNode | null | undefined): EventNode[] {
  throw new Error("not built yet");
}

/**
 * Null is part of the result's type: a caller has to handle a listing that leads to no deed.
 */
export function listingDeed(graph: ChainGraph, listing: CurrentListing): EventNode | null {
  throw new Error("not built yet");
}

export function listingCites(listing: CurrentListing): string {
  throw new Error("not built yet");
}

export function deedCites(event: EventNode): string {
  throw new Error("not built yet");
}

/**
 * Both flags in `needs` are optional, as is `needs` itself, so leaving one out has to mean the
 * same as not asking.
 */
export function listingProblem(listing: Fields, doc: ChainDoc, needs?: { address?: boolean; owner?: boolean }): string {
  throw new Error("not built yet");
}

export function noneProblem(listing: Fields, doc: ChainDoc): string {
  throw new Error("not built yet");
}

export function listingProves(listing: CurrentListing, graph: ChainGraph): string {
  throw new Error("not built yet");
}

export function listingsOf(graph: ChainGraph, lineId: string): ListingState[] {
  throw new Error("not built yet");
}

export function currentOf(graph: ChainGraph, lineId: string): CurrentState | null {
  throw new Error("not built yet");
}

/**
 * Its type has no null, whereas `currentOf` may return one for the same graph and lot.
 */
export function currentStep(graph: ChainGraph, lineId: string): CurrentStep {
  throw new Error("not built yet");
}

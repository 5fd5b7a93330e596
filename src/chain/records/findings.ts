/** What readings of deeds' words, searches, listings, streets and the map answer. */
import type { CurrentListing, Direction, SearchRecord } from "./document";
import type { EventNode } from "./graph";

/** Where a record's search stands. */
export interface SearchState {
  done: boolean;
  why: string;
  record: SearchRecord | null;
  need?: string;
}

export interface SearchContext {
  deedYear?: number | null;
  names?: string[];
  from?: number | null;
}

export interface ListingState {
  listing: CurrentListing;
  proves: boolean;
  why: string;
  event: EventNode | null;
}

export interface CurrentState {
  listing: CurrentListing;
  event: EventNode;
  read: string;
  key: number;
  /** Read today, so the lot is drawn to today; else to the day it was read. */
  today: boolean;
  days: number;
  stale: boolean;
}

export interface CurrentStep {
  applies: boolean;
  open: boolean;
  by: "listing" | "none" | "";
  why: string;
  /** The ids of the lot's newest deeds. */
  newest: string[];
  record: CurrentListing | null;
  /** The day the stale listing was read, which makes a step of its own of each. */
  stale: string;
}

/** Where words put a piece of land, by street key ("elm road"). */
export interface LandPlace {
  sides: Map<string, Direction>;
  streets: Set<string>;
  names: Map<string, string>;
}

export interface SideConflict {
  event: string;
  street: string;
  side: Direction;
  lot_side: Direction;
  source: string;
}

export interface MapFeatureIds {
  monument: Set<string>;
  line: Set<string>;
  parcel: Set<string>;
}

export interface BrokenLink {
  event: string;
  document: number;
  annotation: string;
  kind: string;
  id: string;
}

export interface Evidence {
  kind: string;
  id: string;
  original: Wording | null;
  best: Wording | null;
  all: Wording[];
}

/** A deed's words for a feature of the map. */
export interface Wording {
  event: string;
  date: string;
  signed: string;
  type: string;
  book: string;
  page: string;
  docket: string;
  document: number;
  annotation: string;
  docPage: number;
  quote: string;
  certainty: string;
  note: string;
  ids: string[];
}

export interface CertaintyHint {
  line: string;
  drawn: string;
  best: string | null;
  event?: string;
  annotation?: string;
  message: string;
}

export interface CompassHint {
  event: string;
  words: string;
  message: string;
}

export interface PartialLinkHint {
  event: string;
  parcel: string;
  links: number;
  fullest: string;
  fullest_links: number;
  message: string;
}

export interface RecitalFound {
  event: string;
  where: string;
  quote: string;
}

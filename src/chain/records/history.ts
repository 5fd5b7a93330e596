/** What the queries on lots, history and owners answer. */

export interface StandingLot {
  line: string;
  name: string;
  label: string;
  members: string[];
  owner: string;
  since: string;
  event: string;
  shares?: { owner: string; share: string; event: string; lane: string }[];
  /** Asks what a paper is, where that decides who the owner is. */
  asks?: string;
}

export interface EventSummary {
  id: string;
  line: string;
  date: string;
  /** The date as written in the Old Style, else empty. */
  written: string;
  kind: string;
  grantor: string;
  grantee: string;
  status: string;
  book: string;
  page: string;
  docket: string;
  number: string;
  type: string;
  merges: string[];
  documents: { path: string; label: string; pages: number | null; sha256: string; annotations: number }[];
}

export type LogEntry =
  | { type: "event"; depth: number; line: string; event: EventSummary }
  | { type: "merge"; depth: number; line: string; from: string; event: string }
  | { type: "exception"; depth: number; line: string; out: string; event: EventSummary }
  | { type: "split"; depth: number; line: string; from: string; at: string; date: string; rejoins: boolean }
  | { type: "listed"; depth: number; line: string };

export interface ChainDiff {
  from: string;
  to: string;
  before: StandingLot[];
  after: StandingLot[];
  events: EventSummary[];
  created: { line: string; date: string; from: string | null }[];
  ended: { line: string; date: string; reason: string }[];
}

export interface Branch {
  segs: ({ line: string; until: number; child: boolean } | { line: string; split: true })[];
  events: Set<string>;
}

/** "after:" and the instrument that made someone an owner, or "before:" and the first one that names them. */
export type OwnerNode = string;

export interface VestedOwner {
  node: OwnerNode;
  name: string;
}

export interface InstrumentCode {
  code: string;
  label: string;
  re?: RegExp;
  kind?: string;
}

export type Likeness = "same" | "close" | "related" | "none";

/** A sale after which the seller conveys again: a part of the lot, to be split off. */
export interface PartSale {
  event: string;
  line: string;
  grantor: string;
  grantee: string;
  date: string;
  next: string;
  /** The part was taken by a public body. */
  taking?: true;
}

/** Several owners' deeds in a row to one grantee: shares gathered in, not a chain of owners. */
export interface GatheredShares {
  line: string;
  events: string[];
  grantee: string;
  grantors: string[];
}

/** Title Flow: who held each lot, and by which deed. */
import type { OwnerNode } from "./history";

export interface TitleFlow {
  lanes: { id: string; name: string; col: number }[];
  rows: FlowRow[];
  /** Where in `rows` each owner stands. */
  index: Map<OwnerNode, number>;
}

export type FlowRow = OwnerRow | DeedRow;

export interface OwnerRow {
  type: "owner";
  node: OwnerNode;
  line: string;
  event: string | null;
  origin?: true;
  name: string;
  status: string;
  since?: string;
  key: number;
  /** On a sheet's foot: this owner stands on the sheet below. */
  from?: true;
  sheet?: string;
  share?: string;
  joined?: true;
}

export interface DeedRow {
  type: "deed";
  event: string;
  line: string;
  date: string;
  key: number;
  kind: string;
  status: string;
  grantor: string;
  grantee: string;
  instrument: string;
  ref: string;
  book: string;
  page: string;
  docket: string;
  number: string;
  signed: string;
  recorded: string;
  shown: { date: string; signed: string; recorded: string };
  grantorNode: OwnerNode;
  fork: { line: string; node: OwnerNode } | null;
  merges: { line: string; node: OwnerNode | null }[];
  mismatch: GrantorMismatch | null;
  /** Asks what the paper is, where that decides who owns the lot. */
  asks?: string;
  notes: string;
  documents: number;
  shares: { name: string; share: string }[];
  share: string;
  code: string;
  label: string;
}

/** A deed's grantor is named otherwise than the owner before it. */
export interface GrantorMismatch {
  named: string;
  vested: string;
  note: string;
  likely: string;
  level: "mild" | "strong";
  likeness: string;
  swapped?: true;
  /** The owners who should have signed too, or who must have died. */
  missing?: string;
}

export interface NameMention {
  node: OwnerNode;
  event: string;
  date: string;
  document: number;
  annotation: string;
  page: number;
  quote: string;
  role: string;
  of: string;
  key: number;
  seq: number;
}

/** One run of a lot's title, from the owner it began with to its newest. */
export interface TitleSheet {
  id: string;
  line: string;
  name: string;
  part: number;
  parts: number;
  label: string;
  members: string[];
  first: string;
  last: string;
  until: string | null;
  top: OwnerNode;
  below: string | null;
  above: string[];
  splits: { line: string; event: string; date: string }[];
  merged: string[];
  into: { line: string; sheet: string; event: string; date: string; shares?: true } | null;
  ended: { date: string; reason: string } | null;
  rows: FlowRow[];
  share?: { lane: string; holder: string; fraction: string; from: string; first?: boolean };
  via?: string;
  since: string;
  n: number;
}

export interface LotRef {
  map: string;
  lot: string;
  kind: "Map" | "Sheet";
  from: "name" | "id";
  at: number;
  end: number;
}

/** What a change to a chain gives. */
import type { ChainDoc, Fields } from "./document";
import type { Issue } from "./graph";

export interface Change {
  doc: ChainDoc;
  summary: string;
  warnings: Issue[];
  /** Nothing was to be changed: `doc` is the input itself. */
  unchanged?: true;
  id?: string;
  parent?: string;
  lots?: string[];
  removed?: string[];
  into?: Record<string, string>;
  made?: boolean;
  settled_otherwise?: SettledOtherwise[];
}

/** A lot that two copies of one deed settled otherwise. */
export interface SettledOtherwise {
  key: string;
  lot: string;
  kept: string;
  other: string;
  from: string;
}

export interface JobBrief {
  mode: "directed" | "blanket";
  lots: string[];
  abutters: string;
  orders: { key: string; status: string; text: string; lots: string[] }[];
  exclude: string[];
  target: string;
  sameStreets: [string, string][];
}

export interface UserSaves {
  notes: Fields;
  revs: number[];
  marks: Set<string>;
  missing: boolean;
  older?: boolean;
}

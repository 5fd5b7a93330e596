/** What a change to a chain takes and gives. */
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

/** Named values as a form, the agent's JSON or a command line gives them. `by` is the writer. */
export type ChangeFields = Fields;

export interface ChangeOptions {
  /** The lines a job's target names, where the caller reads targets in its own way. */
  targetLines?(doc: ChainDoc, target: string): string[];
}

export type Operation = (doc: ChainDoc, fields: ChangeFields, options?: ChangeOptions) => Change;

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

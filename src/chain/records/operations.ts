/**
 * What each change to a chain takes, by the operation's name. A new operation begins with its row here: `ops/editor.ts` and
 * `editing/differences/operations.ts` don't compile until they have theirs.
 */
import type { LISTING_KEYS } from "../model/research/listings";
import type { Change } from "./changes";
import type {
  Annotation,
  ChainDoc,
  DocumentEntry,
  EventRecord,
  ExceptionEntry,
  Fields,
  Instrument,
  MapDoc,
  ShareEntry,
} from "./document";
import type { EVENT_FIELDS, InstrumentField } from "./event-fields";

export interface OperationFields {
  target: { target: string };
  notException: ExceptionMark & { why: string; also?: readonly ExceptionMark[]; again?: boolean };
  add: DeedFields & { line: string; merges?: readonly string[] };
  /** `event` is a deed that the lot `new` has already. */
  split: DeedFields & { from: string; new: string; name?: string; rooted?: boolean; event?: string } & Place;
  /** At the deed `event`, or by a new one. */
  merge: DeedFields & { into: string; from: string; event?: string };
  amend: DeedFields & { event: string; line?: string; add_note?: string; clear?: readonly string[] } & Place;
  order: { event: string } & Place;
  remove: { event: string };
  aside: { event: string; why: string; about?: string };
  unaside: { aside: string; line: string };
  asideFile: DeedFields & { why?: string; about?: string };
  asideAttach: { aside: string; document: Known<DocumentEntry> };
  lineAdd: { id: string; name?: string; from?: string | null; tie?: string; why?: string } & Place;
  /** One line more, or all the notes anew. */
  lineNote: { id: string; add_note?: string; notes?: string };
  lineSide: { id: string; street: string; side: string; source: string; quote?: string };
  lineRename: { id: string; name: string };
  lotName: { members: readonly string[]; name: string };
  record: { list: string; entry: Fields | string };
  markCurrent: { [Name in Exclude<(typeof LISTING_KEYS)[number], "by">]?: string };
  lineMove: { id: string } & Place;
  /** An empty date, or `reopen`, lets the lot stand again. */
  lineEnd: { id: string; date?: string | null; reason?: string; reopen?: boolean };
  lineRemove: { id: string; map?: MapDoc | null; map_name?: string };
  attach: { event: string; document: Known<DocumentEntry>; replace?: boolean };
  /** Without either, all of its documents. */
  detach: { event: string; sha256?: string; path?: string };
  annotate: InDocument & { annotation: Partial<Known<Annotation>> };
  unannotate: InDocument & { id?: string };
  revert: { to: ChainDoc; op?: string; summary?: string };
  rebase: { id: string; onto?: string | null; at?: string };
  ruleOut: MeetingFields & { why: string; despite_recital?: string; skip_recital_check?: boolean; file?: string };
  park: MeetingFields & { why: string; needs: string; seen?: string };
  setAside: MeetingFields & { needs: string };
  reopenMeeting: MeetingFields & { why?: string };
  join: { event: string; lines?: readonly string[]; parent?: string; name?: string };
}

/** Without the fields of other versions, so that a misspelt one doesn't compile. */
type Known<Held> = { [Name in keyof Held as string extends Name ? never : Name]: Held[Name] };

export type OperationName = keyof OperationFields;
export type FieldsOf<Name extends OperationName> = OperationFields[Name] & Writer;
export type InitFields = Writer & {
  title?: string;
  job?: string;
  target?: string;
  line?: string;
  name?: string;
};

export type Writer = {
  /** Who makes the change: "user", or else one of the agent's. */
  by?: string;
  /** Lets the agent's gap tool settle a finding. */
  __settling?: unknown;
};

/** An instrument as it is told flat: what its record holds, and beside it what its reference does. */
export type DeedFields = { [Name in Exclude<(typeof EVENT_FIELDS)[number], "shares">]?: EventRecord[Name] } & {
  [Name in InstrumentField]?: string;
} & {
  id?: string;
  /** Also in words: "Ann Roe=1/2; Ben Roe=1/2". */
  shares?: readonly ShareEntry[] | string;
  instrument?: Instrument;
  /** "old_style": the flat dates are in the Old Style. */
  calendar?: string;
};

/** Next to which lot, or to which instrument of the same day. */
type Place = {
  before?: string;
  after?: string;
};

/** Where a lot meets the land of a deed on another one. */
export type MeetingFields = {
  lot: string;
  held_by: string;
};

type ExceptionMark = Pick<ExceptionEntry, "key" | "words" | "kind"> & {
  event: string;
  /** The entry as the owner's list had it. */
  seen?: Fields;
};

type InDocument = {
  event: string;
  /** By its place from 1, or how its SHA-256 begins; else the first. */
  document?: string;
  /** The annotation as the page showed it. */
  seen?: Fields;
};

export interface ChangeOptions {
  /** The lines a job's target names, where the caller reads targets in its own way. */
  targetLines?(doc: ChainDoc, target: string): string[];
}

export type Operation<Given> = (doc: ChainDoc, fields: Given, options?: ChangeOptions) => Change;

export type Operations = { [Name in OperationName]: Operation<FieldsOf<Name>> };

export interface NewChain {
  /** Starts a chain. Undefined in the view-only edition, as they all are; only this one is asked for there. */
  init?(fields: InitFields): Change;
}

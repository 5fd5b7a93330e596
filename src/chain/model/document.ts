/** The `.chain` format: its version, its ids and its tables of words. */
import { isRecord } from "../../base";
import type { ChainDoc, EventRecord, Instrument, Status } from "../types";
import { FIELDS } from "./record-fields";
import { isPresent, list, textOf } from "./text";

/** What a new chain is written as. */
export const VERSION = "0.4";
/** Files of this major version can be changed here; newer ones are only read. */
export const MAJOR = 0;

export const KINDS = [
  "origin",
  "deed",
  "probate",
  "will",
  "foreclosure",
  "tax",
  "court",
  "merger",
  "plan",
  "other",
] as const;

export const STATUSES = ["unreviewed", "verified", "missing", "questioned"] as const satisfies readonly Status[];

/** The kinds that need both a grantor and a grantee. */
export const NEEDS_PARTIES = ["deed", "probate", "will", "foreclosure", "tax", "court", "merger"] as const;

export const TARGET_KINDS = ["monument", "line", "parcel", "name"] as const;
export const ROLES = ["grantor", "grantee"] as const;

/** How directly an annotation's words identify what they name. */
export const LINKS = ["direct", "approximate", "uncertain"] as const;

export const ASIDE_FIELDS = FIELDS.aside;

const ID_RE = /^[A-Za-z0-9][A-Za-z0-9_-]{0,63}$/;

/** Ids are text: a number is none, even where its digits would pass. */
export function isId(value: unknown): value is string {
  return typeof value === "string" && ID_RE.test(value);
}

/** Where and how a deed is recorded; no fields where its record holds none that can be read. */
export function instrumentOf(event: Partial<EventRecord> | null | undefined): Instrument {
  return isRecord(event?.instrument) ? event.instrument : {};
}

export interface FormatVersion {
  major: number;
  minor: number;
}

export function formatOf(value: unknown): FormatVersion | null {
  const match = value ? /^(\d+)\.(\d+)/.exec(textOf(value)) : null;
  return match ? { major: Number(match[1]), minor: Number(match[2]) } : null;
}

/** Whether a newer version of the format made this chain: it can be shown here, not changed. */
export function isNewerFormat(doc: unknown): boolean {
  const format = isRecord(doc) ? formatOf(doc.chain) : null;
  return format !== null && format.major > MAJOR;
}

/**
 * The lowest minor version that can hold what the document holds. A change raises the file to it, so that an older
 * Corvane never silently drops what it doesn't know.
 */
export function minorNeeded(doc: ChainDoc): number {
  let needed = 0;
  for (const [minor, holds] of minorTests()) if (minor > needed && holds(doc)) needed = minor;
  return needed;
}

function minorTests(): [minor: number, holds: (doc: ChainDoc) => boolean][] {
  const anyEvent = (test: (event: Record<string, unknown>) => unknown) => (doc: ChainDoc) =>
    list(doc.events).some((event) => isRecord(event) && test(event));
  const anyLine = (test: (line: Record<string, unknown>) => unknown) => (doc: ChainDoc) =>
    list(doc.lines).some((line) => isRecord(line) && test(line));
  return [
    [3, anyEvent((event) => event.grantor_note)],
    [4, anyEvent((event) => event.old_style)],
    [5, anyEvent((event) => list(event.documents).some((entry) => isRecord(entry) && entry.watermarked === true))],
    [6, (doc) => list(doc.lot_names).length > 0],
    [7, anyEvent((event) => isPresent(event.shares) || isPresent(event.interest))],
    [8, anyLine((line) => line.at)],
    [9, (doc) => list(doc.asides).length > 0],
    [9, anyEvent((event) => isPresent(event.drawings))],
    [10, anyEvent((event) => isPresent(event.order) || isPresent(event.placed))],
    [11, anyEvent((event) => isPresent(event.exceptions) || isPresent(event.slips))],
    [12, (doc) => isPresent(doc.target)],
    [
      12,
      anyEvent((event) =>
        list(event.exceptions).some(
          (entry) => isRecord(entry) && (isPresent(entry.settled) || isPresent(entry.bounds)),
        ),
      ),
    ],
    [13, (doc) => [doc.searches, doc.recitals, doc.explanations].some((records) => list(records).length > 0)],
    [14, (doc) => list(doc.current_listings).length > 0],
    [15, anyLine((line) => list(line.sides).length > 0 || (typeof line.tie === "object" && line.tie !== null))],
  ];
}

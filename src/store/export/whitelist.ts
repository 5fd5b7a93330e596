/** Builds a chain or a map afresh from the keys that an export may carry, so that what nobody thought of stays home. */
import { isRecord, type Json } from "../project/json";
import type { NoteLine } from "../types";
import { type ExportContext, type Exporting, exportContext } from "./context";
import { CHAIN_KEYS, MAP_KEYS, type RecordSpec, type Spec, type ValueClass } from "./keys";
import { unheld } from "./names";
import { keptLines, noteAt, type Rekeyed, writersOf } from "./notes";
import { recordOf, records } from "./records";
import type { Scrub } from "./scrub";
import { trimLots } from "./trim";

/** A document as it goes. The members beside its own keys are no part of its JSON. */
export type Exported = Json & {
  readonly dropped: number;
  readonly outside: string[];
  readonly noteList: NoteLine[];
  readonly notesLeft: number;
};

export function exportChain(chain: unknown, scrub: Scrub, given: Exporting = {}): Exported {
  const context = exportContext(scrub, given);
  const exported = recordOf(byKeys(chain, CHAIN_KEYS, context));
  for (const event of records(exported.events)) {
    for (const document of records(event.documents)) {
      // A chain whose document has no path could be opened, but never saved again.
      if (document.path === "") document.path = unheld("document", given.heldName ?? (() => false));
    }
  }
  return withFindings(exported, context);
}

export interface ExportingMap extends Exporting {
  /** The chain's lots that go; without it no lot is trimmed. */
  keepLines?: ReadonlySet<string> | null;
  /** The map's lines that only deeds left out drew. */
  theirLines?: ReadonlySet<string>;
  /** The chain's deeds that go. */
  keepDeeds?: ReadonlySet<string> | null;
}

export function exportMap(map: unknown, scrub: Scrub, given: ExportingMap = {}): Exported {
  const context = exportContext(scrub, given);
  const exported = recordOf(byKeys(map, MAP_KEYS, context));
  if (given.keepLines && Array.isArray(exported.layers)) {
    const { keepLines, theirLines = new Set(), keepDeeds } = given;
    exported.layers = trimLots(exported.layers, keepLines, theirLines, keepDeeds);
  }
  return withFindings(exported, context);
}

function withFindings(exported: Json, { dropped, outside, notes, notesLeft }: ExportContext): Exported {
  const findings = { dropped, outside, noteList: [...notes], notesLeft };
  for (const [name, value] of Object.entries(findings)) Object.defineProperty(exported, name, { value });
  return exported as Exported;
}

/** A value as the whitelist lets it go, or undefined when it is left out. */
function byKeys(value: unknown, spec: Spec, context: ExportContext): unknown {
  if (typeof spec === "string") return byClass(value, spec, context);
  if (Array.isArray(value)) {
    const item = isListSpec(spec) ? spec[0] : spec;
    return value.map((entry) => byKeys(entry, item, context)).filter((entry) => entry !== undefined);
  }
  if (isListSpec(spec)) return byKeys(value, spec[0], context);
  return isRecord(value) ? recordByKeys(value, spec, context) : byClass(value, spec.text, context);
}

const isListSpec = (spec: Spec): spec is readonly [Spec] => Array.isArray(spec);

/** A single value by its class. Lists go item by item; a record in a value's place is nothing that this version knows. */
function byClass(value: unknown, by: ValueClass, context: ExportContext): unknown {
  if (Array.isArray(value)) {
    return value.map((entry) => byClass(entry, by, context)).filter((entry) => entry !== undefined);
  }
  if (typeof value === "string") {
    const text = textByClass(value, by, context);
    if (text === undefined) context.dropped++;
    return text;
  }
  if (value === null || typeof value === "number" || typeof value === "boolean") return value;
  context.dropped++;
  return undefined;
}

function textByClass(text: string, by: ValueClass, context: ExportContext): string | undefined {
  switch (by) {
    case "K":
      return text;
    case "Q":
      return context.scrub(text, "quote");
    case "P":
      return context.path(text);
    case "U":
      return context.url(text);
    case "S":
      return context.source(text);
    case "I":
      return isToken(text) ? text : undefined;
    default:
      return context.scrub(text);
  }
}

const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d{1,9})?)?(?:Z|[+-]\d\d:?\d\d)?$/;

/** An id's shape. Anything longer or wilder could be a text of its own. */
export const isToken = (text: string): boolean => /^[A-Za-z0-9 ._-]{1,80}$/.test(text) || TIME.test(text);

const NOTE_FIELDS = new Set(["notes", "note", "grantor_note"]);

function recordByKeys(record: Json, spec: RecordSpec, context: ExportContext): Json {
  const exported: Json = {};
  const rekey: Rekeyed = new Map();
  const around = context.at;
  context.at = noteAt(record, spec.place, around);
  for (const [key, value] of Object.entries(record)) {
    const own = spec.keys.get(key) ?? (spec.noteKeys?.test(key) ? "N" : undefined);
    if (own === undefined) {
      context.dropped++;
    } else if (own === "X") {
      // The format asks for the list.
      if (key === "revisions") exported.revisions = [];
    } else {
      const isNote = own === "N" && NOTE_FIELDS.has(key) && typeof value === "string" && !spec.wholeNotes;
      const kept = isNote ? keptLines(value, key, record, context, rekey) : byKeys(value, own, context);
      if (kept !== undefined) exported[key] = kept;
    }
  }
  context.at = around;
  if (exported.note_by !== undefined || rekey.size > 0) {
    const writers = writersOf(exported.note_by, rekey);
    if (writers) exported.note_by = writers;
    else delete exported.note_by;
  }
  return exported;
}

/** Where the person stood, and nothing else of a view. */
export function exportView(view: unknown): Json | null {
  if (!isRecord(view)) return null;
  const { timeline, selected, map } = view;
  const exported: Json = {};
  if (typeof timeline === "string" || typeof timeline === "number") exported.timeline = timeline;
  if (typeof selected === "string") exported.selected = selected;
  const [e, n, k] = isRecord(map) ? [map.e, map.n, map.k].map(Number) : [];
  if ([e, n, k].every(Number.isFinite)) exported.map = { e, n, k };
  return exported;
}

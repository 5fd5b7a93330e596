/** Compares what the user saw of the things a change names with the chain as it is now. */
import { isRecord, listOf } from "../../base";
import { Chain, textOf } from "../../chain";
import type { ChainDoc, ChangeFields, EventRecord, Fields } from "../../chain/types";
import {
  deedSaid,
  documentIn,
  entryIn,
  eventIn,
  type Look,
  linesCalled,
  lotDeeds,
  lotIn,
  lotName,
  noteIn,
  type SeenEntry,
} from "./look";
import { FILE_PARTS, LINE_PARTS, NOTE_PARTS } from "./part-names";
import { fileText, noteText, partText } from "./part-texts";
import { deedParts, type PartRow, partsOf } from "./parts";
import * as refusal from "./refusals";
import { sameValue } from "./same-value";

/** Something that reads otherwise than the user saw it. */
export interface ChangeRow {
  what: string;
  was: string;
  now: string;
  /** Said when the user doesn't want the change made to it. */
  msg: string;
  /** The fields of the exception's mark that it concerns. */
  mark?: Fields;
  /** Of a deed's part. */
  event?: string;
  part?: string;
}

/** `gone`: something that the change names is no longer there, in words. */
export type Since = { gone: string } | { gone: null; changes: ChangeRow[] };

/** These are checked against the deeds of the lots they name. */
const LOT_DEED_OPS = new Set(["add", "merge", "split", "lineEnd", "markCurrent"]);
/** These touch a deed's documents alone, so that only its card must still read the same. */
const DOC_OPS = new Set(["annotate", "unannotate", "detach", "attach"]);

const ITS_DETAILS = "its details";

/** Ends the comparing at once. */
class Gone extends Error {}

export function changesSince(op: string, fields: ChangeFields, look: Look, doc: ChainDoc): Since {
  try {
    const deeds = look.deeds.flatMap((seen) => deedChanges(op, seen, doc));
    const others = [
      ...look.lines.flatMap((seen) => lotChanges(op, seen, doc)),
      ...look.names.flatMap((seen) => nameChanges(seen, doc)),
      ...markChanges(fields, look, doc),
      ...noteChanges(op, fields, look, doc),
      ...documentChanges(fields, look, doc),
    ];
    // An exception's own row says already what changed in the deed's exceptions.
    const told = new Set(others.map(({ mark }) => mark?.event));
    const rest = deeds.filter(({ part, event }) => part !== "its exceptions" || !told.has(event));
    return { gone: null, changes: [...others, ...rest] };
  } catch (error) {
    if (error instanceof Gone) return { gone: error.message };
    throw error;
  }
}

function deedChanges(op: string, { id, ev, doc: seenIn }: Look["deeds"][number], doc: ChainDoc): ChangeRow[] {
  const event = eventIn(doc, id);
  if (!event) throw new Gone(refusal.deedGone(id, deedSaid(ev)));
  const [was, now] = [deedView(op, ev), deedView(op, event)];
  if (sameValue(was, now)) return [];
  const parts = deedParts(was, now, { was: seenIn, now: doc });
  const [saidThen, saidNow] = [deedSaid(ev), deedSaid(event)];
  const msg = refusal.deedChanged(
    id,
    saidThen,
    saidNow,
    parts.map(({ top }) => top),
  );
  return rowsOf(parts, saidThen, saidNow).map(({ part, was, now }) => {
    return { what: `Instrument ${id}, ${part}`, was, now, msg, event: id, part };
  });
}

function deedView(op: string, event: EventRecord): Fields {
  if (!DOC_OPS.has(op)) return { ...event, note_by: undefined }; // it goes with the notes, and is nothing to read
  const { id, kind, date, grantor, grantee, instrument } = event;
  const { book, page } = instrument ?? {};
  return { id, kind, date, grantor, grantee, instrument: { book, page } };
}

/** Where no part can be told, one row stands for them all. */
function rowsOf(parts: readonly PartRow[], was: string, now: string): Pick<PartRow, "part" | "was" | "now">[] {
  return parts.length ? [...parts] : [{ part: ITS_DETAILS, was, now: `${now} (its details changed)` }];
}

function lotChanges(op: string, { id, name, rec, deeds }: Look["lines"][number], doc: ChainDoc): ChangeRow[] {
  const lot = lotIn(doc, id);
  const title = Chain.lotTitle(name);
  if (!lot) throw new Gone(refusal.lotGone(title));
  const rows: ChangeRow[] = [];
  const nameNow = lotName(lot);
  if (nameNow !== name) {
    rows.push({ what: Chain.lotTitle(id), was: name, now: nameNow, msg: refusal.lotRenamed(id, name, nameNow) });
  } else if (!sameValue(rec, lot)) {
    const parts = partsOf(rec, lot, LINE_PARTS, (_, value) => partText(value));
    const msg = refusal.lotChanged(title);
    for (const { part, was, now } of rowsOf(parts, name, nameNow))
      rows.push({ what: `${title}, ${part}`, was, now, msg });
  }
  const deedsNow = lotDeeds(doc, id);
  if (LOT_DEED_OPS.has(op) && deedsNow !== deeds) {
    rows.push({ what: `${title}, its deeds`, was: deeds, now: deedsNow, msg: refusal.lotDeedsChanged(title) });
  }
  return rows;
}

function nameChanges({ name, ids }: Look["names"][number], doc: ChainDoc): ChangeRow[] {
  const idsNow = linesCalled(doc, name);
  if (sameValue(ids, idsNow)) return [];
  const said = (lots: readonly string[]) => (lots.length ? `lot ${lots.join(", ")}` : "no lot");
  const msg = refusal.nameMoved(name);
  return [{ what: `The lot called "${name}"`, was: said(ids), now: said(idsNow), msg }];
}

function markChanges(fields: ChangeFields, { marks }: Look, doc: ChainDoc): ChangeRow[] {
  if (!marks) return [];
  const also = listOf(fields.also).map((mark, at) => [mark, marks.also[at]] as const);
  return [[fields, marks.main] as const, ...also].flatMap(([mark, seen]) => markChange(mark, seen, doc));
}

function markChange(mark: unknown, seen: SeenEntry | undefined, doc: ChainDoc): ChangeRow[] {
  if (!isRecord(mark) || !seen?.had) return []; // the operation judges it
  const event = textOf(mark.event);
  const entry = entryIn(doc, event, mark.key, seen.words);
  if (!entry) throw new Gone(refusal.exceptionGone(event, seen.words));
  const now = textOf(entry.words);
  if (!now.trim()) throw new Gone(refusal.exceptionBlank(event));
  const what = `The exception in ${event}`;
  if (now !== seen.words) {
    return [{ what, was: seen.words, now, mark, msg: refusal.exceptionReworded(seen.words, now) }];
  }
  const chosen = textOf(mark.words);
  if (rowHolds(chosen, seen.words)) return [];
  return [{ what, was: chosen, now: seen.words, mark, msg: refusal.exceptionElsewhere(chosen, seen.words) }];
}

/** A row of the list may show more of the deed's words than the entry holds, never others. */
function rowHolds(row: string, words: string): boolean {
  const [whole, part] = [row, words].map((text) => text.replace(/\s+/g, " ").trim()) as [string, string];
  return whole !== "" && part !== "" && ` ${whole} `.includes(` ${part} `);
}

function noteChanges(op: string, fields: ChangeFields, { note }: Look, doc: ChainDoc): ChangeRow[] {
  if (!note?.had) return [];
  const event = textOf(fields.event);
  const verb = op === "unannotate" ? "delete" : "change";
  const now = noteIn(doc, fields, note.a.id);
  if (!now) throw new Gone(refusal.noteGone(verb, note.quote, event));
  if (Chain.annotationSig(now) === note.sig) return [];
  const quoteNow = textOf(now.quote);
  const msg = refusal.noteChanged(verb, note.quote, event, quoteNow);
  const parts = partsOf(note.a, now, NOTE_PARTS, noteText);
  return rowsOf(parts, note.quote, quoteNow).map(({ part, was, now }) => {
    return { what: `The annotation on ${event}, ${part}`, was, now, msg };
  });
}

function documentChanges(fields: ChangeFields, { doc: seen }: Look, doc: ChainDoc): ChangeRow[] {
  if (!seen?.had) return [];
  const event = textOf(fields.event);
  const now = documentIn(doc, fields);
  if (!now) throw new Gone(refusal.documentGone(event));
  if (Chain.annotationSig(now) === seen.sig) return [];
  const parts = partsOf(seen.d, now, FILE_PARTS, fileText);
  return rowsOf(parts, seen.label, textOf(now.label) || "the document").map(({ part, was, now }) => {
    return { what: `The document on ${event}, ${part}`, was, now, msg: refusal.documentChanged(event) };
  });
}

/** Compares what the user saw of the things a change names with the chain as it is now. */
import { Chain, textOf } from "../../chain";
import type { ChainDoc, EventRecord, Fields } from "../../chain/types";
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

const ITS_DETAILS = "its details";

/** Ends the comparing at once. */
class Gone extends Error {}

export function changesSince(look: Look, doc: ChainDoc): Since {
  try {
    const deeds = look.deeds.flatMap((seen) => deedChanges(seen, doc));
    const others = [
      ...look.lines.flatMap((seen) => lotChanges(seen, doc)),
      ...look.names.flatMap((seen) => nameChanges(seen, doc)),
      ...look.marks.flatMap((seen) => markChange(seen, doc)),
      ...noteChanges(look, doc),
      ...documentChanges(look, doc),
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

function deedChanges({ id, ev, doc: seenIn, isCard }: Look["deeds"][number], doc: ChainDoc): ChangeRow[] {
  const event = eventIn(doc, id);
  if (!event) throw new Gone(refusal.deedGone(id, deedSaid(ev)));
  const [was, now] = [ev, event].map(isCard ? cardOf : wholeOf) as [Fields, Fields];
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

/** Who wrote which note goes with the notes, and is nothing to read. */
const wholeOf = (event: EventRecord): Fields => ({ ...event, note_by: undefined });

function cardOf({ id, kind, date, grantor, grantee, instrument }: EventRecord): Fields {
  const { book, page } = instrument ?? {};
  return { id, kind, date, grantor, grantee, instrument: { book, page } };
}

/** Where no part can be told, one row stands for them all. */
function rowsOf(parts: readonly PartRow[], was: string, now: string): Pick<PartRow, "part" | "was" | "now">[] {
  return parts.length ? [...parts] : [{ part: ITS_DETAILS, was, now: `${now} (its details changed)` }];
}

function lotChanges({ id, name, rec, deeds }: Look["lines"][number], doc: ChainDoc): ChangeRow[] {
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
  if (deeds !== null && deedsNow !== deeds) {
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

function markChange({ mark, words }: Look["marks"][number], doc: ChainDoc): ChangeRow[] {
  if (words === null) return []; // the operation judges it
  const event = textOf(mark.event);
  const entry = entryIn(doc, mark, words);
  if (!entry) throw new Gone(refusal.exceptionGone(event, words));
  const now = textOf(entry.words);
  if (!now.trim()) throw new Gone(refusal.exceptionBlank(event));
  const what = `The exception in ${event}`;
  if (now !== words) {
    return [{ what, was: words, now, mark, msg: refusal.exceptionReworded(words, now) }];
  }
  const chosen = textOf(mark.words);
  if (rowHolds(chosen, words)) return [];
  return [{ what, was: chosen, now: words, mark, msg: refusal.exceptionElsewhere(chosen, words) }];
}

/** A row of the list may show more of the deed's words than the entry holds, never others. */
function rowHolds(row: string, words: string): boolean {
  const [whole, part] = [row, words].map((text) => text.replace(/\s+/g, " ").trim()) as [string, string];
  return whole !== "" && part !== "" && ` ${whole} `.includes(` ${part} `);
}

function noteChanges({ fields, note }: Look, doc: ChainDoc): ChangeRow[] {
  if (!note) return [];
  const event = textOf(fields.event);
  const verb = fields.annotation ? "change" : "delete";
  const quote = textOf(note.quote);
  const now = noteIn(doc, fields, note.id);
  if (!now) throw new Gone(refusal.noteGone(verb, quote, event));
  if (sameValue(note, now)) return [];
  const quoteNow = textOf(now.quote);
  const msg = refusal.noteChanged(verb, quote, event, quoteNow);
  const parts = partsOf(note, now, NOTE_PARTS, noteText);
  return rowsOf(parts, quote, quoteNow).map(({ part, was, now }) => {
    return { what: `The annotation on ${event}, ${part}`, was, now, msg };
  });
}

function documentChanges({ fields, document: seen }: Look, doc: ChainDoc): ChangeRow[] {
  if (!seen) return [];
  const event = textOf(fields.event);
  const now = documentIn(doc, fields);
  if (!now) throw new Gone(refusal.documentGone(event));
  if (sameValue(seen, now)) return [];
  const parts = partsOf(seen, now, FILE_PARTS, fileText);
  const [was, is] = [seen, now].map(({ label }) => textOf(label) || "the document") as [string, string];
  return rowsOf(parts, was, is).map(({ part, was, now }) => {
    return { what: `The document on ${event}, ${part}`, was, now, msg: refusal.documentChanged(event) };
  });
}

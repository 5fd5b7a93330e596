/**
 * Instruments that pass no land to anyone, such as an agreement on a road's upkeep: kept beside the deed or lot they
 * speak of, not between two conveyances.
 */
import { isRecord } from "../../base";
import { sameInstrument } from "../model/parties/parties";
import { readAlone, type Signer } from "../model/parties/signer";
import { personsOf, signingOf } from "../model/parties/signing";
import { isGiven, list, textOf } from "../model/text";
import { EVENT_FIELDS } from "../records/event-fields";
import type {
  Annotation,
  ChainDoc,
  Change,
  DeedFields,
  EventRecord,
  Fields,
  FieldsOf,
  Instrument,
  SideNote,
} from "../types";
import { oldStyleNow } from "./amend";
import { clone } from "./clone";
import { attachedText, linkDocument } from "./documents";
import { eventFrom } from "./fields";
import { afterChange, draft, finish } from "./finish";
import { words } from "./given";
import { eventOf, findAside, findEvent, findLine } from "./lookup";
import { filedNow, nextEventId } from "./new-records";
import { splitAtError } from "./reports/reports";

/** Takes an instrument out of the chain. */
export function aside(given: ChainDoc, fields: FieldsOf<"aside">): Change {
  const doc = draft(given);
  const event = eventOf(doc, fields.event);
  const why = textOf(fields.why).trim();
  if (!why) {
    throw new Error(
      'Say why it transfers no land: --why "an agreement for the upkeep of the road: it conveys nothing".',
    );
  }
  const { id, line, merges, ...record } = event;
  if (list(merges).length > 0) throw new Error(`${id} merges lots, so it is part of the chain and stays in it.`);
  splitAtError(doc, id, `take ${id} out of the chain`);
  const about = isGiven(fields.about) ? String(fields.about) : line;
  if (about === id) throw new Error("A side note is about another deed or a lot, not itself.");
  if (!isHere(doc, about)) throw new Error(`No deed or lot "${about}" for it to be about.`);

  doc.events = doc.events.filter((other) => other !== event);
  const links = dropNameLinks(doc, id);
  const { about: _about, why: _why, ...own } = record;
  doc.asides = [...list(doc.asides), { id, about, ...own, why }];
  const taken = links > 0 ? `; ${links} name ${links === 1 ? "link" : "links"} to it taken off` : "";
  return finish(doc, "aside", `Took ${id} out of the chain: a side note on ${about} (${why})${taken}`, fields.by);
}

/** Takes off the words of other deeds that name a party of this one, and counts them. */
function dropNameLinks(doc: ChainDoc, id: string): number {
  const names = (annotation: Annotation) =>
    annotation?.target?.kind === "name" && list(annotation.target.ids).includes(id);
  let dropped = 0;
  doc.events = doc.events.map((event) => {
    const links = list(event?.documents).flatMap((entry) => list(entry?.annotations).filter(names)).length;
    if (links === 0) return event;
    dropped += links;
    const documents = event.documents!.map((entry) =>
      entry?.annotations ? { ...entry, annotations: entry.annotations.filter((one) => !names(one)) } : entry,
    );
    return { ...event, documents };
  });
  return dropped;
}

/** Puts a side note back among a lot's instruments. */
export function unaside(given: ChainDoc, { aside: id, line: lot, by }: FieldsOf<"unaside">): Change {
  const doc = draft(given);
  const note = sideNoteOf(doc, id);
  if (!isGiven(lot) || !findLine(doc, lot)) {
    const other = isGiven(lot) ? ` ("${lot}" isn't one)` : "";
    throw new Error(`Which lot does it go on? --line <id>${other}.`);
  }
  doc.asides = doc.asides!.filter((other) => other !== note);
  const { id: _id, about: _about, why: _why, line: _line, ...record } = note;
  const event = {
    id: findEvent(doc, note.id) ? nextEventId(doc, lot) : note.id,
    line: lot,
    ...record,
  } as EventRecord;
  if (!isGiven(event.date)) {
    throw new Error(`Side note ${note.id} has no date, so it can't go in the chain: give it one first.`);
  }
  event.kind ||= "other";
  filedNow(event);
  doc.events.push(event);
  if (doc.asides.length === 0) delete doc.asides;
  const summary = `Put ${note.id} back in the chain as ${event.id} on ${lot}`;
  return finish(doc, "unaside", summary, by, { at: event.filed_at });
}

/** Files an instrument straight to a side note: a new one, the one it has, or the event it was filed as. */
export function asideFile(given: ChainDoc, fields: FieldsOf<"asideFile">): Change {
  const found = theOne(given.asides, fields);
  const event = found ? undefined : theOne(given.events, fields);
  if (event) return eventToSideNote(given, event.id, fields);

  const doc = draft(given);
  const note = found && ownSideNote(doc, found);
  const why = textOf(fields.why).trim() || textOf(note?.why).trim();
  if (!why) {
    throw new Error(
      'Say why it transfers no land ("why": "an agreement for the upkeep of the road: it conveys nothing").',
    );
  }
  const about = textOf(fields.about) || textOf(note?.about);
  if (!about || !isHere(doc, about)) {
    const other = about && `; "${about}" isn't one`;
    throw new Error(`Which deed or lot is it about? ("about": the event or lot id it mentions${other}).`);
  }
  const { drawings: _drawings, ...read } = readFields(fields, note, "other");
  if (note) {
    setFields(note, fields, read);
    Object.assign(note, { about, why });
    return { ...finish(doc, "aside", `Amended side note ${note.id} on ${about}`, fields.by), id: note.id };
  }
  const id = newSideNoteId(doc, fields.id, read.instrument);
  doc.asides = [...list(doc.asides), { id, about, ...read, why }];
  const summary = `Kept ${id} as a side note on ${about}, out of the chain (${why})`;
  return { ...finish(doc, "aside", summary, fields.by), id };
}

function eventToSideNote(given: ChainDoc, id: string, fields: FieldsOf<"asideFile">): Change {
  const { about, why = "", by } = fields;
  const change = afterChange(given, aside(given, { event: id, about: words(about), why, by }));
  const note = findAside(change.doc, id)!;
  setFields(note, fields, readFields(fields, note, note.kind || "other"));
  return { ...change, id };
}

/** What was settled of the side note's own exceptions and slips stays settled, as on an event. */
function readFields(fields: DeedFields, note: SideNote | undefined, kind: string): Partial<EventRecord> {
  const status = isGiven(fields.status) ? fields.status : note?.status;
  return eventFrom({ ...fields, kind: isGiven(fields.kind) ? fields.kind : kind, status }, note);
}

function setFields(note: SideNote, fields: DeedFields, read: Partial<EventRecord>): void {
  for (const name of EVENT_FIELDS) {
    if (name !== "old_style" && isGiven(fields[name]) && name in read) (note as Fields)[name] = read[name];
  }
  // A date given as `old_style` alone comes in the New Style too.
  if (read.old_style?.date) note.date = read.date;
  const texts = oldStyleNow(note, read, fields, read.old_style);
  if (Object.keys(texts).length > 0) note.old_style = texts;
  else delete note.old_style;
  if (read.instrument) note.instrument = { ...note.instrument, ...read.instrument };
}

/**
 * By its id, else by its page: which may hold a deed and the discharge of a mortgage, between other parties. An index
 * writes their names its own way.
 */
function theOne<T extends EventRecord | SideNote>(
  records: readonly T[] | undefined,
  fields: DeedFields,
): T | undefined {
  const { id, book, page, number, grantor, grantee } = fields;
  const held = list(records).filter(isRecord) as T[];
  const byId = isGiven(id) ? held.find((record) => record.id === id) : undefined;
  if (byId || !isGiven(book) || !isGiven(page)) return byId;
  const instrument = { book, page, ...(isGiven(number) && { number }) };
  const isOne = (given: Fields) => (record: T) => sameInstrument(given as EventRecord, record as EventRecord);
  const onPage = held.filter(isOne({ instrument }));
  return (
    onPage.find(isOne({ instrument, grantor, grantee })) ??
    onPage.find((record) => isOneParty(grantor, record.grantor) && isOneParty(grantee, record.grantee))
  );
}

/** Ben Day's agreement isn't the deed by Ann and Ben Day on its page, but "DAY BEN ET UX" may be both of them. */
function isOneParty(given: unknown, recorded: unknown): boolean {
  if (!given || !recorded) return true;
  const [one, other] = [readAlone(given), readAlone(recorded)];
  const isIn = (some: Signer, all: Signer) => personsOf(some).every((person) => signingOf(person, all) !== "");
  const stands = (some: Signer, all: Signer) => isIn(some, all) && (isIn(all, some) || LEAVES_OUT.test(some.text));
  return stands(one, other) || stands(other, one);
}
const LEAVES_OUT = /\bet\.?\s*(?:als?|ux|vir)\b/i;

function newSideNoteId(doc: ChainDoc, given: unknown, instrument: Instrument | undefined): string {
  const { book, page } = instrument ?? {};
  const name = isGiven(given) ? String(given) : book && page ? `aside-${book}-${page}` : "aside-n";
  const plain = name.replace(/[^A-Za-z0-9_-]/g, "-");
  const base = (/^[A-Za-z0-9]/.test(plain) ? plain : `aside${plain}`).slice(0, 60);
  let id = base;
  for (let n = 2; findEvent(doc, id) || findAside(doc, id); n++) id = `${base}-${n}`;
  return id;
}

/** Links a document to a side note, or brings the link it has up to date. */
export function asideAttach(given: ChainDoc, { aside: id, document, by }: FieldsOf<"asideAttach">): Change {
  const doc = draft(given);
  const note = ownSideNote(doc, sideNoteOf(doc, id));
  note.documents = linkDocument(list(note.documents), document);
  return finish(doc, "attach", `${attachedText(document)} to side note ${note.id}`, by);
}

function sideNoteOf(doc: ChainDoc, id: unknown): SideNote {
  const note = findAside(doc, id);
  if (!note) throw new Error(`No side note "${id ?? ""}".`);
  return note;
}

function ownSideNote(doc: ChainDoc, note: SideNote): SideNote {
  const copy = clone(note);
  doc.asides = doc.asides!.map((other) => (other === note ? copy : other));
  return copy;
}

const isHere = (doc: ChainDoc, id: string) => Boolean(findEvent(doc, id) || findLine(doc, id));

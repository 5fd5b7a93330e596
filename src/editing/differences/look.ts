/**
 * What the user saw of the things that a change names. The agent writes the same chain, so a change by hand is made
 * without a question only while all of this still reads the same.
 */
import { isRecord, listOf } from "../../base";
import { Chain, list, textOf } from "../../chain";
import type {
  Annotation,
  ChainDoc,
  ChangeFields,
  DocumentEntry,
  EventRecord,
  ExceptionEntry,
  Fields,
  LineRecord,
} from "../../chain/types";

export interface Look {
  deeds: { id: string; ev: EventRecord; doc: ChainDoc }[];
  lines: { id: string; name: string; rec: LineRecord; deeds: string }[];
  /** A target's words, and the lots they name. */
  names: { name: string; ids: string[] }[];
  /** Of the exceptions to be marked: the fields' own, and one for each of `also`. */
  marks?: { main: SeenEntry; also: SeenEntry[] };
  note?: SeenNote;
  doc?: SeenDocument;
}

export type SeenEntry = { had: true; words: string } | { had: false };
export type SeenNote = { had: true; sig: string; quote: string; note: string; a: Annotation } | { had: false };
export type SeenDocument = { had: true; sig: string; label: string; d: DocumentEntry } | { had: false };

/** The fields of a change that name a lot. */
const LINE_FIELDS = ["line", "from", "into", "after"];
const NOT_SEEN = { had: false } as const;

export function lookOf(op: string, fields: ChangeFields, doc: ChainDoc): Look {
  const { event, also, id, members, target } = fields;
  const deeds = texts([event, ...listOf(also).map((mark) => (isRecord(mark) ? mark.event : null))]).flatMap((id) => {
    const ev = eventIn(doc, id);
    return ev ? [{ id, ev, doc }] : [];
  });
  const namesLot = op.startsWith("line") && op !== "lineAdd";
  const lots = [...LINE_FIELDS.map((name) => fields[name]), namesLot ? id : null, ...listOf(members)];
  const lines = texts(lots).flatMap((id) => {
    const rec = lotIn(doc, id);
    return rec ? [{ id, name: lotName(rec), rec, deeds: lotDeeds(doc, id) }] : [];
  });
  const name = op === "target" && typeof target === "string" ? target.trim() : "";
  const look: Look = { deeds, lines, names: name ? [{ name, ids: linesCalled(doc, name) }] : [] };

  if (op === "notException") {
    const seen = (mark: unknown) => (isRecord(mark) ? entrySeen(doc, mark) : NOT_SEEN);
    look.marks = { main: seen(fields), also: listOf(also).map(seen) };
  }
  const annotation = isRecord(fields.annotation) ? fields.annotation.id : null;
  const noteId = op === "unannotate" ? id : op === "annotate" ? annotation : null;
  if (noteId) look.note = noteSeen(noteIn(doc, fields, noteId));
  if (op === "detach") look.doc = documentSeen(documentIn(doc, fields));
  return look;
}

/** The fields with what was seen, for the operations that act on nothing else. */
export function withLook(op: string, fields: ChangeFields, { marks, note }: Look): ChangeFields {
  if ((op === "annotate" || op === "unannotate") && note) {
    if (!note.had) return { ...fields, seen: note };
    const { a: _, ...seen } = note;
    return { ...fields, seen };
  }
  if (op !== "notException" || !marks) return fields;
  if (!Array.isArray(fields.also)) return { ...fields, seen: marks.main };
  const also = fields.also.map((mark, at) => (isRecord(mark) ? { ...mark, seen: marks.also[at] ?? NOT_SEEN } : mark));
  return { ...fields, seen: marks.main, also };
}

/** Each text once. */
const texts = (values: readonly unknown[]) =>
  [...new Set(values)].filter((value): value is string => typeof value === "string");

export const eventIn = (doc: ChainDoc, id: unknown): EventRecord | undefined =>
  list(doc.events).find((event) => event?.id === id);

export const lotIn = (doc: ChainDoc, id: unknown): LineRecord | undefined =>
  list(doc.lines).find((line) => line?.id === id);

export const lotName = ({ name, id }: LineRecord): string => textOf(name) || textOf(id);

/** A deed in one line: where it is recorded, its date, and who gave it to whom. */
export function deedSaid({ id, date, grantor, grantee, instrument }: EventRecord): string {
  const [book, page] = [textOf(instrument?.book).trim(), textOf(instrument?.page).trim()];
  const name = book && page ? `Book ${book} Page ${page}` : id;
  const dated = date ? ` of ${textOf(date)}` : "";
  return `${name}${dated}, ${textOf(grantor) || "no grantor"} to ${textOf(grantee) || "no grantee"}`;
}

export function lotDeeds(doc: ChainDoc, id: string): string {
  const deeds = list(doc.events).filter((event) => event?.line === id);
  const said = deeds.map((deed) => `${deed.id}: ${deedSaid(deed)}${deed.kind ? ` (${textOf(deed.kind)})` : ""}`);
  return said.join("; ") || "none";
}

/** The lots that go by this name or id. */
export function linesCalled(doc: ChainDoc, name: string): string[] {
  const named = list(doc.lines).filter((line) => line && (lotName(line) === name || line.id === name));
  return named.map(({ id }) => id).sort();
}

/** By its key, else by its very words: words that only look alike are other words. */
export function entryIn(doc: ChainDoc, event: unknown, key: unknown, words: unknown): ExceptionEntry | undefined {
  const entries = listOf(eventIn(doc, event)?.exceptions).filter(isRecord) as ExceptionEntry[];
  const chosen = textOf(key).trim();
  const atKey = chosen ? entries.find((entry) => entry.key === chosen) : undefined;
  return atKey ?? (textOf(words).trim() ? entries.find((entry) => entry.words === words) : undefined);
}

function entrySeen(doc: ChainDoc, { event, key, words }: Fields): SeenEntry {
  const entry = entryIn(doc, event, key, words);
  return entry ? { had: true, words: textOf(entry.words) } : NOT_SEEN;
}

export function noteIn(doc: ChainDoc, { event, document }: ChangeFields, id: unknown): Annotation | undefined {
  return list(documentNamed(eventIn(doc, event), document)?.annotations).find((annotation) => annotation?.id === id);
}

/** As the operations read it: the first when none is named, else by its place from 1 or how its sha256 begins. */
function documentNamed(event: EventRecord | undefined, which: unknown): DocumentEntry | undefined {
  const documents = list(event?.documents);
  const name = which === true ? "" : textOf(which).trim();
  if (!name) return documents[0];
  if (/^\d{1,4}$/.test(name)) return documents[Number(name) - 1];
  return name.length < 4 ? undefined : documents.find((document) => textOf(document?.sha256).startsWith(name));
}

function noteSeen(annotation: Annotation | undefined): SeenNote {
  if (!annotation) return NOT_SEEN;
  const start = (text: unknown) => Array.from(textOf(text)).slice(0, 80).join("");
  const { quote, note } = annotation;
  return { had: true, sig: Chain.annotationSig(annotation), quote: start(quote), note: start(note), a: annotation };
}

export function documentIn(doc: ChainDoc, { event, sha256, path }: ChangeFields): DocumentEntry | undefined {
  const isIt = (document: DocumentEntry) => (sha256 ? document?.sha256 === sha256 : !!path && document?.path === path);
  return list(eventIn(doc, event)?.documents).find(isIt);
}

function documentSeen(document: DocumentEntry | undefined): SeenDocument {
  if (!document) return NOT_SEEN;
  const { label } = document;
  return { had: true, sig: Chain.annotationSig(document), label: textOf(label) || "the document", d: document };
}

/** Notes that rule on where two lots meet: how they name the other lot's deed, and which deeds they speak of. */
import { isRecord } from "../../../base";
import type { ChainDoc, EventNode, EventRecord, LineNode } from "../../types";
import { instrumentOf } from "../document";
import { sameInstrument } from "../parties/parties";
import { list, listingText, textOf } from "../text";

export { ownRecitalsOf } from "../meetings/own-recitals";
export { NOTE_ABOUT_TOOLS, NOTE_MARKERS, READ_NOTE, RECITAL_NOTE, recitalLines, toolNote } from "./note-markers";
export { envTextDirs, whyNamesDeedWords } from "./reason-quotes";

export const RULED_OUT = "Meeting ruled out: ";
export const PARKED = "Meeting parked: ";

/** A copy with every record's keys in one order, so that equal records make equal text. */
export function canonical(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(canonical);
  if (!isRecord(value)) return value;
  // By UTF-16 units; records put their whole-number keys first by themselves.
  const keys = Object.keys(value).sort();
  return Object.fromEntries(keys.map((key) => [key, canonical(value[key])]));
}

/** What notes call a deed: its registry page, else its id. */
export function ruledOutKey(event: EventRecord): string {
  const { book, page } = instrumentOf(event);
  return book && page ? `Book ${textOf(book)} Page ${textOf(page)}` : textOf(event.id);
}

/** Tells a deed from the others on its registry page. */
export function pageTag(event: EventRecord): string {
  const clean = (value: unknown) => listingText(textOf(value).replace(/[[\]]/g, ""));
  const number = clean(instrumentOf(event).number);
  if (number) return `instrument ${number}`;
  const grantee = clean(event.grantee);
  return grantee ? `to ${grantee}` : `id ${textOf(event.id)}`;
}

/** The other instruments on a deed's registry page. */
export function pageMates(doc: ChainDoc, event: EventRecord): EventRecord[] {
  const { book, page } = instrumentOf(event);
  if (!book || !page) return [];
  return list(doc.events).filter((other) => {
    if (!isRecord(other) || other.id === event.id) return false;
    const on = instrumentOf(other);
    if (textOf(on.book) !== textOf(book) || textOf(on.page) !== textOf(page)) return false;
    return !sameInstrument(other, event);
  });
}

/** The key that a new note names a deed by. */
export function ruledOutKeyIn(doc: ChainDoc, event: EventRecord): string {
  const key = ruledOutKey(event);
  return pageMates(doc, event).length > 0 ? `${key} [${pageTag(event)}]` : key;
}

/**
 * The key by which a note line names a deed; null where it speaks of another. A line that names the page alone speaks of
 * every deed on it.
 */
export function noteKeyFor(line: string, prefix: string, event: EventRecord): string | null {
  const text = line.trim();
  if (!text.startsWith(prefix)) return null;
  const key = ruledOutKey(event);
  const named = text.slice(prefix.length);
  if (standsAt(named, key)) return key;
  if (!named.startsWith(`${key} [`)) return null;
  const end = named.indexOf("]", key.length);
  if (end < 0) return null;
  const tag = listingText(named.slice(key.length + 2, end)).toLowerCase();
  const tagged = named.slice(0, end + 1);
  return tag === pageTag(event).toLowerCase() && standsAt(named, tagged) ? tagged : null;
}

/** The key alone, or before words in brackets: "Page 3" doesn't begin "Page 30". */
const standsAt = (text: string, key: string) => text === key || text.startsWith(`${key} (`);

export function isRuledOut(deed: EventRecord, held: EventRecord): boolean {
  return ruledOutLine(deed, held) !== null;
}

/** The deed's note that the lot's land didn't come by the held deed. */
export function ruledOutLine(deed: EventRecord, held: EventRecord): string | null {
  return lineAbout(deed, RULED_OUT, held);
}

export function parkedLine(deed: EventRecord, held: EventRecord): string | null {
  return lineAbout(deed, PARKED, held);
}

export function parkedPrefix(held: EventRecord, doc?: ChainDoc | null): string {
  return PARKED + (doc ? ruledOutKeyIn(doc, held) : ruledOutKey(held));
}

/** Whether any deed of the lot rules the meeting out: the note may have moved from the first one. */
export function ruledOnLot(lot: LineNode, held: EventNode): boolean {
  return lot.events.some((event) => isRuledOut(event.src, held.src));
}

function lineAbout(deed: EventRecord, prefix: string, held: EventRecord): string | null {
  const notes = textOf(deed.notes);
  // Few notes hold such a line, and this is asked for every pair of lots.
  if (!notes.includes(prefix)) return null;
  const found = notes.split("\n").find((line) => noteKeyFor(line, prefix, held) !== null);
  return found === undefined ? null : found.trim();
}

/** Corrects an instrument: what is given is set, what is named in `clear` goes, the rest stays. */
import { isRecord } from "../../base";
import { dateKey, OS_FIELDS } from "../model/dates";
import { scanLabel } from "../model/instrument-words";
import { isGiven, isOneOf, isPresent, list, textOf } from "../model/text";
import { guardFindings, SETTLE_DOOR } from "../model/words/settled";
import { EVENT_FIELDS, INSTRUMENT_FIELDS } from "../records/event-fields";
import type { ChainDoc, Change, EventRecord, Fields, FieldsOf, OldStyle } from "../types";
import { eventFrom, oldStyleOf } from "./fields";
import { draft, finish, isSettling } from "./finish";
import { order } from "./instruments";
import { ownEvent } from "./lookup";
import { notesProgress } from "./note-lines";
import { splitAtError } from "./reports/reports";

/** Fields that steer the change and are none of the instrument's own. */
const STEERING = ["event", "by", "clear", "calendar", "__settling"];

export function amend(given: ChainDoc, fields: FieldsOf<"amend">): Change {
  if (isPresent(fields.before ?? fields.after)) return orderAlone(given, fields);

  const doc = draft(given);
  const event = ownEvent(doc, fields.event);
  const day = dateKey(event.date);
  const was = { notes: event.notes, grantor_note: event.grantor_note, label: scanLabel(event) };
  const oldStyle = oldStyleOf(fields);
  const set = withAddedNote({ ...fields, ...oldStyle?.ns }, event);
  const read = eventFrom({ kind: event.kind, status: event.status, ...set, old_style: null, calendar: null }, event);
  for (const name of EVENT_FIELDS) {
    if (name !== "old_style" && isPresent(set[name]) && name in read) (event as Fields)[name] = read[name];
  }
  if (read.instrument) event.instrument = { ...event.instrument, ...read.instrument };
  // Its place was one among the instruments of the old day.
  if (dateKey(event.date) !== day && !isGiven(set.order)) delete event.order;
  moveTo(doc, event, set.line);

  const texts = oldStyleNow(event, read, set, oldStyle?.texts);
  const cleared = list(fields.clear);
  if (!isSettling(fields)) refuseSettled(event, cleared);
  for (const name of cleared) clearField(event, texts, name);
  if (event.old_style || oldStyle || cleared.includes("old_style")) {
    if (Object.keys(texts).length > 0) event.old_style = texts;
    else delete event.old_style;
  }
  if (isRecord(event.instrument) && Object.keys(event.instrument).length === 0) delete event.instrument;
  renameScans(event, was.label);

  const changed = Object.keys(set).filter((name) => !STEERING.includes(name) && takesEffect(name, set[name]));
  const changes = [...changed, ...cleared.map((name) => `cleared ${name}`)].join(", ");
  const notesOnly =
    changed.length > 0 &&
    cleared.length === 0 &&
    changed.every((name) => name === "notes" || name === "grantor_note") &&
    !notesProgress(was.notes, event.notes) &&
    !notesProgress(was.grantor_note, event.grantor_note);
  const summary = `Amended ${event.id} (${changes})`;
  return finish(doc, "amend", summary, fields.by, notesOnly ? { notes_only: true } : {});
}

/**
 * A deed filed as a warranty deed, and corrected to a mortgage, has no "Warranty deed" among its scans. Where one has the
 * new type's name already, all keep theirs: corrected back, nothing would tell them apart.
 */
function renameScans(event: EventRecord, was: string): void {
  const label = scanLabel(event);
  const scans = list(event.documents).filter(isRecord);
  if (!label || scans.some((scan) => scan.label === label)) return;
  for (const scan of scans) if (scan.label === was) scan.label = label;
}

/** The order within a day isn't the instrument's alone, so nothing else goes along with it. */
function orderAlone(given: ChainDoc, fields: FieldsOf<"amend">): Change {
  const own = ["event", "by", "before", "after"];
  const others = Object.entries(fields).filter(([name, value]) => !own.includes(name) && isPresent(value));
  if (others.length > 0) {
    const flags = others.map(([name]) => `--${name.replaceAll("_", "-")}`).join(", ");
    throw new Error(`--before/--after only sets the same-day order: amend ${flags} in a separate amend.`);
  }
  return order(given, fields);
}

/** The fields with a note to add made into the whole notes. */
function withAddedNote({ add_note: added, ...fields }: Fields, event: EventRecord): Fields {
  if (!isPresent(added)) return fields;
  const notes = noteAdded(event.notes, added);
  if (isPresent(fields.notes)) throw new Error("Give --add-note or --notes, not both.");
  return { ...fields, notes };
}

/** Notes with one more line under them. */
export function noteAdded(notes: unknown, added: unknown): string {
  const line = textOf(added).trim();
  if (!line) throw new Error("--add-note needs the note to add.");
  const old = textOf(notes).trimEnd();
  return old ? `${old}\n${line}` : line;
}

function moveTo(doc: ChainDoc, event: EventRecord, line: unknown): void {
  if (!isGiven(line) || line === event.line) return;
  splitAtError(doc, event.id, `move ${event.id}`, String(line));
  event.line = line as string;
}

/** The dates as written in the Old Style. A date now set in the New Style alone loses its old reading. */
export function oldStyleNow(
  event: Partial<EventRecord>,
  read: Partial<EventRecord>,
  set: Fields,
  given: OldStyle | undefined,
): OldStyle {
  const texts: OldStyle = isRecord(event.old_style) ? { ...event.old_style } : {};
  for (const name of OS_FIELDS) {
    if (isGiven(name === "date" ? set.date : read.instrument?.[name])) delete texts[name];
  }
  return Object.assign(texts, given);
}

function clearField(event: EventRecord, oldStyle: OldStyle, name: string): void {
  if (name === "date" || name === "kind" || name === "status") {
    throw new Error(`An instrument always has a ${name}: change it instead of clearing it.`);
  }
  if (name === "old_style") for (const date of OS_FIELDS) delete oldStyle[date];
  else if (isOneOf(EVENT_FIELDS, name)) delete event[name];
  else if (isOneOf(INSTRUMENT_FIELDS, name)) {
    if (isRecord(event.instrument)) delete event.instrument[name];
    delete oldStyle[name];
  } else {
    throw new Error(`Can't clear "${name}" (fields: ${[...EVENT_FIELDS, ...INSTRUMENT_FIELDS].join(", ")}).`);
  }
}

/** What is settled goes only by the settle write: not by taking the whole list away either. */
function refuseSettled(event: EventRecord, cleared: readonly string[]): void {
  for (const name of ["exceptions", "slips"] as const) {
    if (!cleared.includes(name)) continue;
    try {
      guardFindings(list(event[name]), [], name); // Refuses what comes settled.
    } catch {
      throw new Error(`Some of ${event.id}'s ${name} are settled, so they can't be cleared. ${SETTLE_DOOR}`);
    }
  }
}

/** Empty text sets nothing, but takes the kind and the status back to their defaults. */
const takesEffect = (name: string, value: unknown) =>
  isGiven(value) || (value === "" && (name === "kind" || name === "status"));

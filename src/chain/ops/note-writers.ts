/** Who first wrote each line of an instrument's notes: kept with the event, under the line's key. */
import { isRecord } from "../../base";
import { noteKey } from "../hash";
import { list } from "../model/text";
import type { ChainDoc, EventRecord } from "../types";
import { eventsById } from "./lookup";
import { noteLines } from "./note-lines";
import { withoutPageTag } from "./page-tags";

/** Credits every note line that a change brought to its writer, and keeps the credits of those that stood. */
export function stampNoteAuthors(before: ChainDoc, after: ChainDoc, by?: unknown): ChainDoc {
  if (!Array.isArray(after?.events)) return after;
  const was = eventsById(before);
  const touched = list(after.events).filter((event) => isRecord(event) && !sameNotes(event, was.get(event.id)));
  if (touched.length === 0) return after;

  const now = eventsById(after);
  const credits = creditsOf(before);
  const writer = by ? String(by) : "merro";

  /** The writer of a line that an event didn't hold before: whoever wrote it where it was moved from, else this one. */
  const writerOf = (keys: string[]) => {
    for (const key of keys) {
      const credit = credits.get(key);
      if (credit && !holds(now.get(credit.event), keys)) return credit.by;
    }
    return writer;
  };

  for (const event of touched) {
    const old = was.get(event.id);
    const oldKeys = new Set(old ? noteLines(old).map(noteKey) : []);
    const lines = noteLines(event);
    const entries: [string, string][] = [];
    for (const line of lines) {
      const key = noteKey(line);
      const untagged = withoutPageTag(line);
      // A line that only gained its page's tag is no new line.
      const keys = untagged === null || lines.includes(untagged) ? [key] : [key, noteKey(untagged)];
      const kept = keys.find((one) => oldKeys.has(one));
      const credited = kept === undefined ? writerOf(keys) : creditIn(old, kept);
      if (credited !== undefined) entries.push([key, credited]);
    }
    if (entries.length > 0) event.note_by = Object.fromEntries(entries);
    else delete event.note_by;
  }
  return after;
}

function sameNotes(event: EventRecord, old: EventRecord | undefined): boolean {
  if (event === old || (!event.notes && !event.note_by)) return true;
  if (!old || (event.notes ?? "") !== (old.notes ?? "")) return false;
  return JSON.stringify(event.note_by) === JSON.stringify(old.note_by);
}

function creditsOf(doc: ChainDoc): Map<string, { by: string; event: string }> {
  const credits = new Map<string, { by: string; event: string }>();
  for (const event of list(doc?.events)) {
    if (!isRecord(event) || !isRecord(event.note_by)) continue;
    for (const key of noteLines(event).map(noteKey)) {
      const by = creditIn(event, key);
      if (by !== undefined && !credits.has(key)) credits.set(key, { by, event: event.id });
    }
  }
  return credits;
}

function creditIn(event: EventRecord | undefined, key: string): string | undefined {
  return isRecord(event?.note_by) ? event.note_by[key] : undefined;
}

const holds = (event: EventRecord | undefined, keys: readonly string[]) =>
  event !== undefined && noteLines(event).some((line) => keys.includes(noteKey(line)));

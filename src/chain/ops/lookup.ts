/** The records an operation names by id. */
import { isRecord } from "../../base";
import { list, textOf } from "../model/text";
import type { ChainDoc, EventRecord, LineRecord, SideNote } from "../types";
import { clone } from "./clone";

export function eventsById(doc: ChainDoc): Map<string, EventRecord> {
  const events = new Map<string, EventRecord>();
  for (const event of list(doc?.events)) if (isRecord(event) && event.id) events.set(event.id, event);
  return events;
}

export function findEvent(doc: ChainDoc, id: unknown): EventRecord | undefined {
  return list(doc.events).find((event) => isRecord(event) && event.id === id);
}

/** The instruments filed on a line. */
export function eventsOn(doc: ChainDoc, lineId: string): EventRecord[] {
  return list(doc?.events).filter((event) => isRecord(event) && textOf(event.line) === textOf(lineId));
}

export function findLine(doc: ChainDoc, id: unknown): LineRecord | undefined {
  return list(doc.lines).find((line) => isRecord(line) && line.id === id);
}

export function findAside(doc: ChainDoc, id: unknown): SideNote | undefined {
  return list(doc.asides).find((aside) => isRecord(aside) && aside.id === id);
}

/** The chain editor knows a record that is gone by how these refusals begin. */
export function eventOf(doc: ChainDoc, id: unknown): EventRecord {
  const event = findEvent(doc, id);
  if (!event) throw new Error(`No event "${id ?? ""}".`);
  return event;
}

export function lineOf(doc: ChainDoc, id: unknown): LineRecord {
  const line = findLine(doc, id);
  if (!line) throw new Error(`No line "${id ?? ""}".`);
  return line;
}

/** The instrument as the draft's own copy, to be changed in place. */
export function ownEvent(draft: ChainDoc, id: unknown): EventRecord {
  return own(draft.events, eventOf(draft, id));
}

export function ownLine(draft: ChainDoc, id: unknown): LineRecord {
  return own(draft.lines, lineOf(draft, id));
}

function own<T>(records: T[], record: T): T {
  const copy = clone(record);
  records[records.indexOf(record)] = copy;
  return copy;
}

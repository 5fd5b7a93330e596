/** Takes the notes of parked meetings off a lot's deeds, in the copy of the chain that an operation is changing. */
import { isRecord } from "../../../base";
import type { ChainDoc, EventRecord } from "../../types";
import { list, textOf } from "../text";
import { noteKeyFor, PARKED, parkedLine } from "../words/notes";
import { titleReader } from "./titles";

/** A lot and the deeds it held before a change. */
export interface LotPair {
  lot: string;
  ids: Set<string>;
}

/** Whether there were any about the held deed. */
export function dropParked(doc: ChainDoc, lot: string, held: EventRecord): boolean {
  const noted = list(doc.events).filter(
    (event) => isRecord(event) && textOf(event.line) === textOf(lot) && parkedLine(event, held) !== null,
  );
  for (const event of noted) keepLines(doc, event, (line) => noteKeyFor(line, PARKED, held) === null);
  return noted.length > 0;
}

/** Takes off the notes of meetings whose lots have become one title. */
export function dropSettledParks(doc: ChainDoc, pairs: readonly LotPair[]): void {
  const related = titleReader(doc);
  for (const { lot, ids } of pairs) {
    for (const event of [...list(doc.events)]) {
      if (!isRecord(event) || !ids.has(event.id) || !/^\s*Meeting parked:/im.test(textOf(event.notes))) continue;
      keepLines(doc, event, (line) => {
        if (!/^\s*Meeting parked:/i.test(line)) return true;
        const held = doc.events.find((other) => isRecord(other) && noteKeyFor(line, PARKED, other) !== null);
        return !held || !related(lot, held.line);
      });
    }
  }
}

export function lotPairs(doc: ChainDoc, lots: readonly string[]): LotPair[] {
  return lots.map((id) => {
    const lot = textOf(id);
    const deeds = list(doc.events).filter((event) => isRecord(event) && textOf(event.line) === lot);
    return { lot, ids: new Set(deeds.map((event) => event.id)) };
  });
}

/** The deed itself may still be the unchanged chain's, so a copy takes its place. */
function keepLines(doc: ChainDoc, event: EventRecord, kept: (line: string) => boolean): void {
  const lines = textOf(event.notes).split("\n");
  const left = lines.filter(kept);
  if (left.length === lines.length) return;
  const { notes: _notes, ...changed } = event;
  const notes = left.join("\n").trimEnd();
  doc.events[doc.events.indexOf(event)] = (notes ? { ...event, notes } : changed) as EventRecord;
}

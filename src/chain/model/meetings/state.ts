/**
 * What was decided about where two lots meet. A parked meeting waits, with a note on the lot, and one set aside waits
 * while it stays open. Either holds only as long as the deeds on both lots say what they said then.
 */
import { isRecord } from "../../../base";
import type { ChainDoc, EventRecord, MeetingRef, Park, Revision, SetAside } from "../../types";
import { addTo } from "../groups";
import { type ReadParty, readParty, sameInstrument } from "../parties/parties";
import { list, textOf } from "../text";
import { isRuledOut, parkedLine } from "../words/notes";
import { digestReader } from "./deeds-seen";
import { type Related, titleReader } from "./titles";

export interface MeetingState {
  parked(lot: unknown, held: string): Park | null;
  aside(lot: unknown, held: string): SetAside | null;
}

export function parkedNow(doc: ChainDoc, lot: string, held: string): Park | null {
  return meetingState(doc).parked(lot, held);
}

/** Newest first. */
export function parkedMeetings(doc: ChainDoc): Park[] {
  const { parked } = meetingState(doc);
  return refsIn(doc, "park").flatMap(({ lot, held_by }) => parked(lot, held_by) ?? []);
}

export function asideNow(doc: ChainDoc, lot: string, held: string): SetAside | null {
  return meetingState(doc).aside(lot, held);
}

/** Newest first. */
export function asideMeetings(doc: ChainDoc): SetAside[] {
  const { aside } = meetingState(doc);
  return refsIn(doc, "set_aside").flatMap(({ lot, held_by }) => aside(lot, held_by) ?? []);
}

/** For many meetings of one document. */
export function meetingState(
  doc: ChainDoc,
  related: Related = titleReader(doc),
  read: ReadParty = readParty,
): MeetingState {
  const digest = digestReader(doc);
  const events = new Map<string, EventRecord>();
  const deeds = new Map<string, EventRecord[]>();
  for (const event of list(doc.events)) {
    if (!isRecord(event)) continue;
    if (!events.has(event.id)) events.set(event.id, event);
    addTo(deeds, textOf(event.line), event);
  }
  const standing = standingRevisions(doc);
  const parks = standing.filter(({ park, unpark }) => isRecord(park) || isRecord(unpark));
  const asides = standing.filter(({ set_aside }) => isRecord(set_aside));

  /** Whether a revision speaks of this meeting, be it by a copy of the held deed on another lot. */
  const speaksOf = (ref: MeetingRef | undefined, lot: string, event: EventRecord) => {
    if (!isRecord(ref) || textOf(ref.lot) !== lot) return false;
    if (ref.held_by === event.id) return true;
    const other = events.get(ref.held_by);
    return other !== undefined && sameInstrument(other, event, read);
  };

  /** Whether the two lots are still apart and their deeds still say what they said at the decision. */
  const holds = ({ held_by, seen }: MeetingRef, lot: string, event: EventRecord) => {
    const decidedOn = events.get(held_by) ?? event;
    return !related(lot, decidedOn.line) && textOf(seen) === digest([lot, textOf(decidedOn.line)]);
  };

  return {
    parked(lotId, held) {
      const lot = textOf(lotId);
      const event = events.get(held);
      if (parks.length === 0 || !event || related(lot, event.line)) return null;
      const last = parks.findLast(({ park, unpark }) => speaksOf(park, lot, event) || speaksOf(unpark, lot, event));
      if (!last || !speaksOf(last.park, lot, event) || !holds(last.park!, lot, event)) return null;
      const note = (deeds.get(lot) ?? []).map((deed) => parkedLine(deed, event)).find((line) => line !== null);
      if (!note) return null;
      const { rev, at, park } = last;
      const { needs, why } = park!;
      return { lot, held_by: held, from: event.line, rev, at, waiting_on: needs ?? "", why: why ?? "", note };
    },
    aside(lotId, held) {
      const lot = textOf(lotId);
      const event = events.get(held);
      if (asides.length === 0 || !lot || !event || related(lot, event.line)) return null;
      const last = asides.findLast(({ set_aside }) => speaksOf(set_aside, lot, event));
      if (!last || !holds(last.set_aside!, lot, event)) return null;
      if (deeds.get(lot)?.some((deed) => isRuledOut(deed, event))) return null;
      const { rev, at, set_aside } = last;
      return { lot, held_by: held, from: event.line, rev, at, waiting_on: set_aside!.needs ?? "" };
    },
  };
}

/** The log without the revisions that an undo took back. */
function standingRevisions(doc: ChainDoc): Revision[] {
  const revisions = list(doc.revisions).filter(isRecord) as Revision[];
  const undone = new Set(revisions.filter(({ op }) => op === "undo").map(undoneBy));
  undone.delete(Number.NaN);
  return revisions.filter(({ rev }) => !undone.has(Number(textOf(rev))));
}

/** Older chains name the revision taken back only in words. */
function undoneBy({ undid, summary }: Revision): number {
  return Number(textOf(undid) || (/^Reverted rev (\d+)/.exec(textOf(summary))?.[1] ?? Number.NaN));
}

/** The meetings that the log names, each once, the latest named first. */
function refsIn(doc: ChainDoc, kind: "park" | "set_aside"): MeetingRef[] {
  const refs = new Map<string, MeetingRef>();
  for (const revision of list(doc.revisions).toReversed()) {
    const ref = isRecord(revision) ? revision[kind] : null;
    if (!isRecord(ref)) continue;
    const key = `${textOf(ref.lot)}\0${textOf(ref.held_by)}`;
    if (!refs.has(key)) refs.set(key, ref as MeetingRef);
  }
  return [...refs.values()];
}

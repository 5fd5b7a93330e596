/** What every search for meetings of lots asks, worked out once for a chain. */
import type { ChainDoc, ChainGraph, EventNode, LandPlace, LineNode, MergeMeeting, SetAside } from "../../types";
import { remembered } from "../groups";
import { partyReader, type ReadParty } from "../parties/parties";
import { type PartyMatcher, partyMatcher } from "../parties/party-matcher";
import { deedWords, landOf } from "../places/streets";
import { textOf } from "../text";
import { ruledOnLot } from "../words/notes";
import { meetingState } from "./state";
import { type Related, titleReader } from "./titles";

export interface MeetingSearch {
  doc: ChainDoc;
  graph: ChainGraph;
  /** In the file's order. */
  lots: LineNode[];
  read: ReadParty;
  parties: PartyMatcher;
  related: Related;
  /** Whether the lot's meeting with a deed is ruled out or parked. */
  isSettled(lot: LineNode, held: EventNode): boolean;
  aside(lot: string, held: string): SetAside | null;
  land(event: EventNode): LandPlace;
}

export function meetingSearch(graph: ChainGraph): MeetingSearch {
  const { doc } = graph;
  const read = partyReader();
  const related = titleReader(doc);
  const state = meetingState(doc, related, read);
  return {
    doc,
    graph,
    lots: graph.order.map((id) => graph.lines.get(id)!),
    read,
    parties: partyMatcher(read),
    related,
    isSettled: (lot, held) => ruledOnLot(lot, held) || state.parked(lot.id, held.id) !== null,
    aside: state.aside,
    land: remembered((event) => landOf(doc, event, deedWords(event.src))),
  };
}

/** "a3 (1912-05-01, Book 31 Page 7)". */
export function reference({ id, date, src }: EventNode): string {
  const { book, page } = src.instrument ?? {};
  return `${id} (${date}${book && page ? `, Book ${textOf(book)} Page ${textOf(page)}` : ""})`;
}

export function quotedParties({ src }: EventNode): string {
  return `"${textOf(src.grantor) || "?"}" to "${textOf(src.grantee) || "?"}"`;
}

/** The agent's commands that settle a meeting. */
export const ruleOutCommand = (lot: string, held: string) => `meetings --rule-out --lot ${lot} --held-by ${held}`;
export const setAsideCommand = (lot: string, held: string) => `meetings --set-aside --lot ${lot} --held-by ${held}`;

/** Where a deed on a lot may have taken in another lot, which `held` was the last to convey. */
export const mergeMeeting = (lot: LineNode, event: EventNode, other: LineNode, held: EventNode) =>
  ({
    kind: "merge",
    grantor: textOf(event.src.grantor),
    date: event.date,
    lot: lot.id,
    at: event.id,
    from: other.id,
    held_by: held.id,
    held_date: held.date,
    join: `merge --into ${lot.id} --from ${other.id} --event ${event.id}`,
    rule_out: ruleOutCommand(lot.id, held.id),
  }) satisfies Partial<MergeMeeting>;

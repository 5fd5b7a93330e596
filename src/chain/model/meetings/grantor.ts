/** Lots whose first grantor held land on another lot: the lot may have been carved out of that land. */

import { isRecord } from "../../../base";
import type { EventNode, GrantorMeeting, LineNode, MergeMeeting } from "../../types";
import { isDeed } from "../owners/deeds";
import { familyNames, hasSurname } from "../parties/families";
import type { PartyMatcher } from "../parties/party-matcher";
import { landConflicts, unreadDeed } from "../places/streets";
import { recitedWhole } from "../placing";
import { countUpTo } from "../rows";
import { textOf } from "../text";
import { besidesLoans } from "./own-loans";
import { type MeetingSearch, mergeMeeting, quotedParties, reference, ruleOutCommand, setAsideCommand } from "./search";

/** A lot's first grantor, and which parties may be the same owner. */
interface Grantor {
  name: string;
  families: string[];
  is(party: unknown): boolean;
}

/** `shared`: the instruments that are meetings already. */
export function grantorMeetings(search: MeetingSearch, shared: ReadonlySet<string>): (GrantorMeeting | MergeMeeting)[] {
  const meetings: (GrantorMeeting | MergeMeeting)[] = [];
  const takenWhole = new Set<string>();
  for (const lot of search.lots) {
    const first = lot.events[0];
    if (lot.from || !first?.src.grantor || first.src.status === "missing" || shared.has(first.id)) continue;
    const grantor = grantorOf(search, first);
    const met = new Set<string>();
    for (const other of search.lots) {
      const held = heldBy(search, lot, first, other, grantor);
      if (!held || met.has(deedKey(held))) continue;
      met.add(deedKey(held));
      const { conflicts, parity } = landConflicts(first, lot, other, search.doc, search.land);
      if (conflicts.length === 0 && !takenWhole.has(other.id) && takesWhole(first, held, other)) {
        takenWhole.add(other.id);
        meetings.push(wholeMerge(lot, first, other, held));
      } else meetings.push(grantorMeeting(search, { lot, first, other, held, grantor, conflicts, parity }));
    }
  }
  return meetings;
}

function grantorOf({ parties }: MeetingSearch, { src }: EventNode): Grantor {
  const name = textOf(src.grantor);
  const families = familyNames(name);
  const is = (party: unknown) => {
    const text = textOf(party);
    return text !== "" && (parties.alike(text, name) || families.some((family) => hasSurname(text, family)));
  };
  return { name, families, is };
}

/** The last deed by which the grantor had taken the other lot's land, where that is still to be settled. */
function heldBy(
  { graph, related, isSettled }: MeetingSearch,
  lot: LineNode,
  first: EventNode,
  other: LineNode,
  grantor: Grantor,
): EventNode | null {
  const held = other.events.findLast(
    (event) => event.key <= first.key && grantor.is(event.src.grantee) && isDeed(graph, event),
  );
  return held && !related(lot.id, other.id) && !isSettled(lot, held) ? held : null;
}

function deedKey({ id, src }: EventNode): string {
  const { book, page } = src.instrument ?? {};
  return book && page ? JSON.stringify([textOf(book), textOf(page)]) : id;
}

/** Whether the lot's first deed recites the other lot's last one as the same premises, and nothing else came of them. */
function takesWhole({ key, src }: EventNode, held: EventNode, other: LineNode): boolean {
  const goesOn = other.events.at(-1)!.key > key; // with a later loan
  if (goesOn || other.children.length > 0 || other.end || held !== besidesLoans(other.events).at(-1)) return false;
  const words = [src.description, src.notes, isRecord(src.placed) ? src.placed.quote : ""];
  return recitedWhole(words.map(textOf).filter(Boolean).join("\n"), held.src);
}

function wholeMerge(lot: LineNode, first: EventNode, other: LineNode, held: EventNode): MergeMeeting {
  return {
    ...mergeMeeting(lot, first, other, held),
    whole: true,
    note: `${first.id} takes ${other.id}'s land whole, by its own words: merge ${other.id} into ${lot.id} at ${first.id}`,
    aside: setAsideCommand(lot.id, held.id),
    evidence: `${lot.id}'s first deed ${reference(first)} recites ${reference(held)}, the last deed on ${other.id}, as the same premises, whole`,
  };
}

interface Found {
  lot: LineNode;
  first: EventNode;
  other: LineNode;
  held: EventNode;
  grantor: Grantor;
  conflicts: string[];
  parity: boolean;
}

function grantorMeeting({ graph, parties }: MeetingSearch, found: Found): GrantorMeeting {
  const { lot, first, other, held, grantor, conflicts, parity } = found;
  const { name } = grantor;
  const through = parties
    .standsFor(name)
    .slice(1)
    .find((person) => parties.standsFor(held.src.grantee).some((holder) => parties.likeNames(person, holder)));
  const family = parties.alike(held.src.grantee, name)
    ? undefined
    : grantor.families.find((surname) => hasSurname(held.src.grantee, surname));
  const unread = [first, held].filter(unreadDeed).map(({ id }) => id);
  const also = conveyedBetween(other, held, first, grantor).filter((event) => isDeed(graph, event));
  const gone = also.filter((deed) => passedOn(parties, other, deed, grantor)).at(-1);
  const familyTail = family ? ` (by the ${family} family name only: read both deeds' descriptions before joining)` : "";
  return {
    kind: "grantor",
    grantor: name,
    date: first.date,
    lot: lot.id,
    first: first.id,
    from: other.id,
    held_by: held.id,
    held_date: held.date,
    // Neither deeds that contradict each other nor one that nobody read is a reason to join.
    ...(conflicts.length === 0 && unread.length === 0 && { join: `join --event ${held.id} --lines ${lot.id}` }),
    rule_out: ruleOutCommand(lot.id, held.id),
    aside: setAsideCommand(lot.id, held.id),
    evidence: `${lot.id}'s first deed ${reference(first)} is from "${name}"; ${reference(held)} on ${other.id} is ${quotedParties(held)}${familyTail}`,
    ...(through && { through }),
    ...(family && { family }),
    ...(parity && {
      parity: `${lot.name} and ${other.name} have house numbers on opposite sides of the street: check the side before joining`,
    }),
    ...(conflicts.length > 0 && { conflict: conflicts, holds: false as const }),
    ...(unread.length > 0 && { unread }),
    ...(also.length > 0 && {
      also_conveyed: also.map(({ id }) => id),
      note: `${name} also conveyed on ${other.id} at ${also.map(({ id }) => id).join(", ")} before ${first.id}: those were parts of ${other.id}'s land, if ${lot.id} came from the rest (split each off ${other.id} too); if one of them conveyed all of it, rule this out`,
    }),
    ...(gone && {
      gone: `${name} conveyed ${other.id}'s land to ${textOf(gone.src.grantee)} at ${gone.id} (${gone.date}), before ${first.id}: if that deed took all of it, the same name held other land and this is ruled out; if ${lot.id} is what was left, join it`,
    }),
  };
}

/** What the grantor conveyed on the other lot between taking it and the lot's first deed. */
function conveyedBetween(other: LineNode, held: EventNode, first: EventNode, grantor: Grantor): EventNode[] {
  return other.events.filter(
    ({ key, merges, src }) =>
      key > held.key && key < first.key && merges.length === 0 && src.kind !== "other" && grantor.is(src.grantor),
  );
}

/** Whether the grantee went on to convey the land, and the grantor had nothing more to do with it. */
function passedOn(parties: PartyMatcher, other: LineNode, { key, src }: EventNode, grantor: Grantor): boolean {
  if (!src.grantee || grantor.is(src.grantee)) return false;
  const after = other.events.slice(countUpTo(other.events, key));
  if (!after[0] || !parties.alike(after[0].src.grantor, src.grantee)) return false;
  return !after.some(({ src: { grantor: from, grantee } }) => grantor.is(from) || amongThem(grantee, grantor));
}

const amongThem = (party: unknown, grantor: Grantor) =>
  [party, ...textOf(party).split(/[,;&]|\band\b/i)].some((name) => grantor.is(textOf(name).trim()));

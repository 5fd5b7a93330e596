/** Lots whose last owner also owned another lot when that was conveyed: the deed may have taken in both lots' land. */
import type { EventNode, LineNode, Meeting, MergeMeeting } from "../../types";
import { sameInstrument } from "../parties/parties";
import { besidesLoans } from "./own-loans";
import { type MeetingSearch, mergeMeeting, quotedParties, reference } from "./search";

/** `listed`: the meetings found before. */
export function mergeCandidates(search: MeetingSearch, listed: readonly Meeting[]): MergeMeeting[] {
  const { lots, parties, related, isSettled, read } = search;
  const taken = new Set(listed.flatMap((meeting) => (meeting.kind === "merge" ? meeting.from : [])));
  const kept = lots.map((lot) => ({ lot, events: besidesLoans(lot.events) }));
  const open = kept.flatMap(({ lot, events }) => lastHolding(lot, events.at(-1)) ?? []);
  const found: MergeMeeting[] = [];
  for (const { lot, events } of kept) {
    for (const [at, event] of events.entries()) {
      const before = events[at - 1];
      if (!before || !event.src.grantor || event.src.status === "missing") continue;
      const isGrantor = ({ src }: EventNode) => parties.alike(src.grantee, event.src.grantor);
      if (!isGrantor(before)) continue;
      for (const { other, last, since } of open) {
        if (since.at(-1)!.key > event.key || taken.has(other.id) || !isGrantor(last)) continue;
        if (related(lot.id, other.id) || sameInstrument(last.src, event.src, read)) continue;
        if (since.some((held) => isSettled(lot, held))) continue;
        taken.add(other.id);
        found.push(candidate(lot, event, other, last));
      }
    }
  }
  return found;
}

interface Holding {
  other: LineNode;
  last: EventNode;
  /** The same, and its owner's loans after it. */
  since: EventNode[];
}

/** Where nothing came of a lot after its last instrument besides its owner's loans. */
function lastHolding(other: LineNode, last: EventNode | undefined): Holding | null {
  if (!last || other.end || other.children.length > 0) return null;
  if (!last.src.grantee || last.src.status === "missing" || last.merges.length > 0) return null;
  return { other, last, since: other.events.slice(other.events.indexOf(last)) };
}

function candidate(lot: LineNode, event: EventNode, other: LineNode, last: EventNode): MergeMeeting {
  const meeting = mergeMeeting(lot, event, other, last);
  const { grantor } = meeting;
  return {
    ...meeting,
    holds: false,
    note: `${grantor} may have kept ${other.id}'s land: merge only if ${event.id}'s description takes it in too, else rule it out`,
    evidence: `${reference(last)}, the last deed on ${other.id}, is ${quotedParties(last)}; ${reference(event)} on ${lot.id} is from "${grantor}"`,
  };
}

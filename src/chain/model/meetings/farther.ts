/**
 * A lot may meet several lots of one title: the land it came from, and what that came from before. It is joined to the
 * nearest; the others are its farther ancestors.
 */
import type { GrantorMeeting, Meeting } from "../../types";
import { addTo } from "../groups";
import type { MeetingSearch } from "./search";

type Tie = readonly [a: string, b: string];

export function markFarther(search: MeetingSearch, meetings: readonly Meeting[]): void {
  const byLot = new Map<string, GrantorMeeting[]>();
  for (const meeting of meetings) {
    if (meeting.kind === "grantor") addTo(byLot, meeting.lot, meeting);
  }
  const ties = tiesOf(search, meetings);
  for (const [lot, ofLot] of byLot) if (ofLot.length > 1) markFor(search, ofLot, titlesWithout(lot, ties));
}

function markFor(
  { graph, related }: MeetingSearch,
  ofLot: readonly GrantorMeeting[],
  titleOf: (line: string) => string,
) {
  const keyOf = ({ held_by }: GrantorMeeting) => graph.events.get(held_by)!.key;
  for (const meeting of ofLot) {
    const later = ofLot.filter(
      (other) =>
        keyOf(other) > keyOf(meeting) &&
        (related(other.from, meeting.from) || titleOf(other.from) === titleOf(meeting.from)),
    );
    if (later.length === 0) continue;
    const nearer = later.reduce((latest, other) => (keyOf(other) > keyOf(latest) ? other : latest));
    const { lot, from, note } = meeting;
    const at = `${nearer.from} at ${nearer.held_by}`;
    const why = `the same title as ${lot}'s meeting with ${at} (${nearer.held_date}), the later deed: join ${lot} there; ${from} is its farther ancestor`;
    meeting.farther = true;
    meeting.nearer = at;
    meeting.note = note ? `${note}; ${why}` : why;
    delete meeting.join;
  }
}

/** The lines that splits tie, and those that the meetings would. */
function tiesOf({ lots }: MeetingSearch, meetings: readonly Meeting[]): Tie[] {
  const ties: Tie[] = lots.flatMap(({ id, from }) => (from ? [[id, from] as const] : []));
  for (const meeting of meetings) {
    if (meeting.kind === "shared") for (const line of meeting.lines.slice(1)) ties.push([meeting.lines[0]!, line]);
    if (meeting.kind === "merge" || (meeting.kind === "grantor" && !meeting.conflict)) {
      ties.push([meeting.lot, meeting.from]);
    }
  }
  return ties;
}

/** Names each line's title, as the ties give it. The lot's own say nothing: it meets every one of these lines. */
function titlesWithout(lot: string, ties: readonly Tie[]): (line: string) => string {
  const next = new Map<string, string>();
  const titleOf = (line: string) => {
    let at = line;
    while (next.has(at)) at = next.get(at)!;
    if (at !== line) next.set(line, at);
    return at;
  };
  for (const [a, b] of ties) {
    if (a === lot || b === lot) continue;
    const [one, other] = [titleOf(a), titleOf(b)];
    if (one !== other) next.set(one, other);
  }
  return titleOf;
}

/**
 * Where lots' histories meet: one deed filed on two lots, a lot whose first grantor held another lot's land. Joined there,
 * the lots become one title. Nothing is kept between calls, so ask once for each decision.
 */
import { isRecord } from "../../../base";
import type { ChainDoc, EventRecord, Meeting } from "../../types";
import { build } from "../graph";
import { hasErrors } from "../issues";
import { list, textOf } from "../text";
import { markFarther } from "./farther";
import { grantorMeetings } from "./grantor";
import { mergeCandidates } from "./merge-candidates";
import { meetingSearch } from "./search";
import { checkMeetings, copiesOf, sharedMeeting } from "./shared-deeds";
import { sideMeetings } from "./street-sides";

export { deedsSeen } from "./deeds-seen";
export { dropParked, dropSettledParks, lotPairs } from "./park-notes";
export { asideMeetings, asideNow, parkedMeetings, parkedNow } from "./state";
export { linesRelated } from "./titles";

/** Every place that the chain leaves open. A chain with errors has none. */
export function meetings(doc: ChainDoc): Meeting[] {
  const graph = build(doc);
  if (hasErrors(graph)) return [];
  const search = meetingSearch(graph);
  const { all, byPage } = copiesOf(search);
  const shared = all.flatMap((copies) => sharedMeeting(search, copies) ?? []);
  const found: Meeting[] = [
    ...shared,
    ...checkMeetings(search, all, byPage),
    ...grantorMeetings(search, new Set(shared.flatMap(({ events }) => events))),
    ...sideMeetings(search),
  ];
  markFarther(search, found);
  found.push(...mergeCandidates(search, found));
  for (const meeting of found) {
    const aside = meeting.kind === "grantor" ? search.aside(meeting.lot, meeting.held_by) : null;
    if (aside) Object.assign(meeting, { holds: false, set_aside: { waiting_on: aside.waiting_on, rev: aside.rev } });
  }
  return found;
}

/** The meetings that can be settled now: their deeds are filed and read, and nothing speaks against them. */
export function readyMeetings(doc: ChainDoc): Meeting[] {
  const filed = new Set<string>();
  for (const event of list(doc?.events)) if (isRecord(event) && event.status !== "missing") filed.add(event.id);
  return meetings(doc).filter((meeting) => {
    if (meeting.kind === "check" || meeting.kind === "side") return false;
    if (meeting.kind === "grantor" && (meeting.farther || meeting.conflict || meeting.unread)) return false;
    return deedsOf(meeting).every((id) => filed.has(id));
  });
}

/** When the last of a meeting's deeds was filed, in milliseconds since 1970; null where an older chain can't tell. */
export function readySince(doc: ChainDoc, meeting: Meeting): number | null {
  const times = deedsOf(meeting).map((id) => filedAt(doc, id));
  return times.length > 0 && times.every(Number.isFinite) ? Math.max(...times) : null;
}

const STALE_MS = 600_000;

/** The first meeting that holds other work up and has been ready for longer than that. */
export function staleMeeting(doc: ChainDoc, limitMs = STALE_MS, now = Date.now()): Meeting | null {
  const isStale = (meeting: Meeting) => {
    const since = meeting.holds === false ? null : readySince(doc, meeting);
    return since !== null && now - since > limitMs;
  };
  return readyMeetings(doc).find(isStale) ?? null;
}

function deedsOf(meeting: Meeting): string[] {
  if (meeting.kind === "grantor") return [meeting.first, meeting.held_by];
  return meeting.kind === "merge" ? [meeting.at, meeting.held_by] : meeting.events;
}

/** By the deed's own time, else by the log's first word of it. */
function filedAt(doc: ChainDoc, id: string): number {
  const event = list(doc.events).find((other): other is EventRecord => isRecord(other) && other.id === id);
  const filed = typeof event?.filed_at === "string" ? Date.parse(event.filed_at) : Number.NaN;
  if (Number.isFinite(filed)) return filed;
  const revision = list(doc.revisions).find((one) => isRecord(one) && names(textOf(one.summary), id));
  return Date.parse(textOf(revision?.at));
}

/** Whether a text holds an id by itself, and not within a longer one. */
function names(text: string, id: string): boolean {
  return text.includes(id) && text.split(/[^A-Za-z0-9_-]+/).includes(id);
}

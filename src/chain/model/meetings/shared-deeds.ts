/** Lots that meet in one recorded deed, filed on each of them. */
import type { CheckMeeting, EventNode, Likeness, SetAside, SharedMeeting } from "../../types";
import { partyLikeness, sameInstrument } from "../parties/parties";
import { textOf } from "../text";
import { isRuledOut, ruledOnLot } from "../words/notes";
import { type MeetingSearch, ruleOutCommand, setAsideCommand } from "./search";

/** The records of one instrument. */
export interface Copies {
  book: string;
  page: string;
  events: EventNode[];
}

/** The chain's instruments by registry page, in the file's order. Several may stand on one page. */
export function copiesOf({ graph, read }: MeetingSearch): { all: Copies[]; byPage: Map<string, Copies[]> } {
  const all: Copies[] = [];
  const byPage = new Map<string, Copies[]>();
  for (const event of graph.events.values()) {
    const [book, page] = [textOf(event.src.instrument?.book), textOf(event.src.instrument?.page)];
    if (!book || !page) continue;
    const key = pageKey({ book, page });
    const onPage = byPage.get(key) ?? [];
    byPage.set(key, onPage);
    const group = onPage.find(({ events }) => events.every((copy) => sameInstrument(copy.src, event.src, read)));
    if (group) {
      group.events.push(event);
      continue;
    }
    const copies = { book, page, events: [event] };
    onPage.push(copies);
    all.push(copies);
  }
  return { all, byPage };
}

const pageKey = ({ book, page }: { book: string; page: string }) => JSON.stringify([book, page]);

/** One instrument on lots that aren't of one title. */
export function sharedMeeting(search: MeetingSearch, { book, page, events }: Copies): SharedMeeting | null {
  const lines = [...new Set(events.map(({ line }) => line))];
  const open = openPairs(search, lines, events);
  if (open.length === 0) return null;
  const earliest = events.reduce((first, event) => (event.seq < first.seq ? event : first));
  const [{ lot, held }] = open as [OpenPair];
  const meeting: SharedMeeting = {
    kind: "shared",
    book,
    page,
    date: earliest.date,
    grantor: textOf(earliest.src.grantor),
    grantee: textOf(earliest.src.grantee),
    events: events.map(({ id }) => id),
    lines,
    join: `join --event ${earliest.id}`,
    rule_out: ruleOutCommand(lot, held),
    aside: setAsideCommand(lot, held),
  };
  const waits = open.flatMap(({ waits }) => waits ?? []);
  if (waits.length < open.length) return meeting;
  const waitingOn = waits.map(({ waiting_on }) => waiting_on).filter(Boolean);
  const rev = Math.max(...waits.map((wait) => wait.rev));
  return { ...meeting, holds: false, set_aside: { waiting_on: waitingOn.join("; "), rev } };
}

interface OpenPair {
  lot: string;
  held: string;
  waits: SetAside | null;
}

function openPairs(
  { graph, related, aside }: MeetingSearch,
  lines: readonly string[],
  events: readonly EventNode[],
): OpenPair[] {
  const first = (line: string) => events.find((event) => event.line === line)!;
  return lines.flatMap((a, at) =>
    lines.slice(at + 1).flatMap((b) => {
      const [ofA, ofB] = [first(a), first(b)];
      if (related(a, b)) return [];
      if (ruledOnLot(graph.lines.get(a)!, ofB) || ruledOnLot(graph.lines.get(b)!, ofA)) return [];
      return { lot: a, held: ofB.id, waits: aside(a, ofB.id) ?? aside(b, ofA.id) };
    }),
  );
}

/** Two records of one registry page whose parties are written only alike. */
export function checkMeetings(search: MeetingSearch, copies: readonly Copies[], byPage: Map<string, Copies[]>) {
  return copies.flatMap((one) => {
    const onPage = byPage.get(pageKey(one))!;
    return onPage.slice(onPage.indexOf(one) + 1).flatMap((other) => checkMeeting(search, one, other) ?? []);
  });
}

function checkMeeting(search: MeetingSearch, one: Copies, other: Copies): CheckMeeting | null {
  const [a, b] = [one.events[0]!, other.events[0]!];
  const anyDate = a.src.status === "missing" || b.src.status === "missing";
  if ((a.key !== b.key && !anyDate) || search.related(a.line, b.line)) return null;
  const likeness = (["grantor", "grantee"] as const).map((role): Likeness => {
    const [x, y] = [a.src[role], b.src[role]];
    return x && y ? partyLikeness(x, y, search.read) : "same";
  });
  if (likeness.includes("none") || !likeness.includes("related")) return null;
  const ruledOut = (by: EventNode, held: EventNode) =>
    [by, search.graph.lines.get(by.line)!.events[0]!].some((deed) => isRuledOut(deed.src, held.src));
  if (ruledOut(a, b) || ruledOut(b, a)) return null;
  return {
    kind: "check",
    book: one.book,
    page: one.page,
    date: a.date,
    events: [a.id, b.id],
    lines: [a.line, b.line],
    parties: [a, b].map(({ src }) => `${textOf(src.grantor) || "?"} to ${textOf(src.grantee) || "?"}`),
    why: "one book and page, one date, the parties written only alike: one deed written two ways, or two deeds?",
  };
}

/** What comes of an instrument as a form holds it: who owns the lot from then on, and whether its grantor could convey. */
import { together } from "../../../base";
import { Chain, list } from "../../../chain";
import type { ChainDoc, ChainGraph, EventRecord, LineRecord, StandingLot } from "../../../chain/types";

export interface Outcome {
  /** "Ann Roe (1/2); Ben Roe (1/2)"; empty where nobody is known. */
  owner: string;
  isShared: boolean;
  /** Asks what the instrument is, where that decides who the owner is. */
  asks: string;
  /** Who should have signed instead of the grantor, where somebody should. */
  vested: string;
  /** Whether one of several owners sells, who may have sold a share. */
  isOneOfSeveral: boolean;
}

/** Null while its date or its lot can't be read. `lot` is one that the instrument makes. */
export function outcomeOf(graph: ChainGraph | null, deed: EventRecord, lot?: LineRecord): Outcome | null {
  if (!graph || !Chain.parseDate(deed.date)) return null;
  const ids = landOf(graph, [lot?.from ?? deed.line, ...list(deed.merges)]);
  const splits = splitsOff(graph, ids);
  const lines = graph.doc.lines.filter(({ id }) => ids.has(id) || splits.has(id));
  const events = graph.doc.events.flatMap((event) => {
    // Within a day the file's order counts, so that an instrument keeps its place in it.
    if (event.id === deed.id) return deed;
    if (ids.has(event.line)) return event;
    return splits.get(event.line) === event.id ? { ...event, merges: undefined } : [];
  });
  if (!graph.events.has(deed.id)) events.push(deed);
  const tried = Chain.build({ ...graph.doc, lines: lot ? [...lines, lot] : lines, events });
  const event = tried.events.get(deed.id);
  if (!event) return null;
  const standing = standingAt(tried, deed.line, event.key);
  const row = Chain.titleFlow(tried).rows.find((row) => row.type === "deed" && row.event === deed.id);
  const mismatch = row?.type === "deed" ? row.mismatch : null;
  return {
    owner: standing?.owner ?? "",
    isShared: !!standing?.shares && standing.owner !== standing.shares[0]!.owner,
    asks: (row?.type === "deed" && row.asks) || "",
    vested: mismatch?.vested || "",
    isOneOfSeveral: !!mismatch?.missing && mismatch.missing !== mismatch.vested && !TRUSTEES.test(mismatch.vested),
  };
}

/** None of them has a share, but a trustee has one beside another owner. */
const TRUSTEES = /\btr(?:ustee)?s\b/i;

/** The lot's owner as of a date, as a deed would name its grantor; empty where that can't be told. */
export const ownerBefore = (...lot: Parameters<typeof ownersBefore>): string => together(ownersBefore(...lot));

/** Each of those who hold shares of a lot as of a date, or its one owner; none where that can't be told. */
export function ownersBefore(graph: ChainGraph | null | undefined, lotId: string, date: string): string[] {
  const key = Chain.dateKey(date);
  let lot = graph?.lines.get(lotId);
  // Before it was split off it was a part of another.
  for (let lots = graph?.lines.size ?? 0; lot?.from && lot.start && lot.start.key > key && lots > 0; lots--) {
    lot = graph!.lines.get(lot.from);
  }
  if (!lot || !(key > 0)) return [];
  const standing = standingAt(graph!, lot.id, lot.end ? Math.min(key, lot.end.key - DAY) : key);
  const owners = standing?.shares?.map(({ owner }) => owner) ?? [standing?.owner ?? ""];
  return [...new Set(owners)].filter(Boolean);
}

/** Less than a day, in years. */
const DAY = 0.002;

const standingAt = (graph: ChainGraph, line: string, key: number): StandingLot | undefined =>
  Chain.checkout({ ...graph, order: [line] }, key)[0];

/** The lots that a lot's title came through: a town's whole chain would hold up whoever types. */
function landOf({ lines }: ChainGraph, start: readonly string[]): Set<string> {
  const found = new Set<string>();
  const waiting = [...start];
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    const line = lines.get(id);
    if (!line || found.has(id)) continue;
    found.add(id);
    waiting.push(...line.mergedIn, ...(line.from ? [line.from] : []));
  }
  return found;
}

/** The lots split off that land, each with the first instrument of its own: a deed that sold one left its seller the rest. */
function splitsOff({ lines }: ChainGraph, ids: ReadonlySet<string>): Map<string, string | undefined> {
  const children = [...ids].flatMap((id) => lines.get(id)!.children).filter((id) => !ids.has(id));
  return new Map(children.map((id) => [id, lines.get(id)!.events[0]?.id]));
}

/** A new instrument as the chain would hold it. */
export function asNew({ events }: ChainDoc, deed: Partial<EventRecord>, line: string): EventRecord {
  const ids = new Set(events.map(({ id }) => id));
  let id = "new";
  while (ids.has(id)) id += "-";
  return { date: "", ...deed, id, line };
}

export function outcomeWords({ owner, isShared, asks }: Outcome): string {
  const words = owner && `The ${isShared ? "owners" : "owner"} from then on: ${owner}`;
  return words && asks ? `${words.replace(/\.?$/, ".")} ${asks}` : words || asks;
}

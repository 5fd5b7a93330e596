/** What a change brings into a chain: a new instrument's id and time, a new lot's place, a current listing. */
import { isRecord } from "../../base";
import { build } from "../model/graph";
import { lotTitle } from "../model/owners/owners";
import {
  deedCites,
  LISTING_KEYS,
  listedOwnerDiffers,
  listingCites,
  listingDeed,
  listingProves,
} from "../model/research/listings";
import { list, listingText, textOf } from "../model/text";
import type { ChainDoc, Change, CurrentListing, EventRecord, Fields, Issue, LineRecord } from "../types";
import { finishBuilt, writerOf } from "./finish";
import { findLine } from "./lookup";
import { namingPlaces } from "./named-ids";

const ID_LENGTH = 64;

/** The lot's id and a count. */
export function nextEventId(doc: ChainDoc, lineId: string): string {
  const taken = idsNamed(doc);
  const base =
    textOf(lineId)
      .toLowerCase()
      .replace(/[^a-z0-9_-]/g, "") || "e";
  for (let n = list(doc.events).filter((event) => event?.line === lineId).length + 1; ; n++) {
    const id = base.slice(0, ID_LENGTH - String(n).length) + n;
    if (!taken.has(id)) return id;
  }
}

/**
 * Every id that is held or still named. Words and findings about a deed that was removed stay in the chain; a new deed
 * with its id would take them over.
 */
function idsNamed(doc: ChainDoc): Set<unknown> {
  const held = [...list(doc.events), ...list(doc.asides)].filter(isRecord).map(({ id }) => id);
  const named = [...namingPlaces(doc)].flatMap(([holder, field]) => holder[field]);
  return new Set([...held, ...named]);
}

/** Marks an instrument as coming into the chain now; its revision bears the same time. */
export function filedNow(event: EventRecord): string {
  event.filed_at = new Date().toISOString();
  return event.filed_at;
}

/** Puts a lot before or after another in the file's order, which is the order lots are drawn in; else last. */
export function placeLine(doc: ChainDoc, line: LineRecord, { before, after }: Fields): void {
  const next = before || after;
  const at = next ? doc.lines.findIndex((other) => other?.id === next) : doc.lines.length;
  if (at < 0) throw new Error(`No line "${next}" to place it next to.`);
  doc.lines.splice(next && !before ? at + 1 : at, 0, line);
}

/** An id of a record list: its prefix and the first free number after the list's length. */
export function nextRecordId(records: readonly unknown[], prefix: string): string {
  const taken = new Set(records.map((record) => (isRecord(record) ? record.id : null)));
  let n = records.length + 1;
  while (taken.has(prefix + n)) n++;
  return prefix + n;
}

/** Adds a current listing to the operation's copy, and finishes the change. */
export function writeListing(doc: ChainDoc, given: Fields, by?: unknown): Change {
  const listings = list(doc.current_listings);
  const listing: CurrentListing = {};
  for (const key of LISTING_KEYS) {
    const text = key === "id" || key === "at" || key === "by" ? "" : listingText(given[key]);
    if (text) listing[key] = text;
  }
  const id = nextRecordId(listings, "c");
  Object.assign(listing, { id, at: new Date().toISOString(), by: writerOf(by) });
  doc.current_listings = [...listings, listing];

  const graph = build(doc);
  const title = lotTitle(findLine(doc, listing.line)?.name || listing.line);
  const event = listingDeed(graph, listing);
  const { none, source, read } = listing;
  if (none) {
    const newest = event ? ` (its newest deed ${deedCites(event)})` : "";
    const summary = `Recorded that no current listing can be had for ${title}${newest}: ${none} (${source}, ${read}) (${id})`;
    return finishBuilt(graph, "record", summary, by);
  }
  const differs = listedOwnerDiffers(listing, graph);
  const doubts: Issue[] = differs ? [{ level: "warning", ref: `line ${listing.line}`, message: differs }] : [];
  const said = `${event ? deedCites(event) : listingCites(listing)}, from ${source}, read ${read}`;
  const recorded = (op: string, summary: string): Change => {
    const change = finishBuilt(graph, op, summary, by);
    return { ...change, warnings: [...change.warnings, ...doubts] };
  };
  if (by === "user") return recorded("mark current", `You marked ${title} current: ${said} (${id})`);
  const lead = listingProves(listing, graph);
  const shows = lead ? `. ${lead.replace(/\.$/, "")}` : "; it shows the lot reaches today";
  return recorded("record", `Recorded a current listing of ${title}: ${said}${shows} (${id})`);
}

/** What a current listing must hold to be recorded, or the reason why none can be had. */
import { isRecord } from "../../../base";
import type { ChainDoc, EventRecord, Fields } from "../../types";
import { DAY_MS, parseDate } from "../dates";
import { instrumentOf } from "../document";
import { isOneOf, list, listingText, reasonWords, textOf } from "../text";
import { bpKey } from "./listed-deeds";
import { dayOf, isBefore, LISTING_KEYS, LISTING_KINDS } from "./listings";

/** The words that name what may have no listing. */
// biome-ignore format: a table reads best in rows
export const NO_LISTING_BY = [
  "town", "towns", "city", "county", "municipal", "assessor", "assessors", "assessing", "card", "cards", "tax", "taxes",
  "roll", "registry", "registries", "gis", "parcel", "parcels", "layer", "viewer", "site", "website", "listing",
  "listings",
] as const;

export function listingProblem(
  listing: unknown,
  doc: ChainDoc,
  needs: { address?: boolean; owner?: boolean } = {},
): string {
  if (!isRecord(listing)) {
    return 'A current listing is { "line", "event" (or "book" and "page"), "kind", "source", "read", ... }.';
  }
  const { line, none, kind, source, address, owner, event: id, book, page, number, read } = textsOf(listing);
  if (!line) return "It names the lot it is about (its line).";
  if (!list(doc.lines).some((record) => isRecord(record) && textOf(record.id) === line)) {
    return `No line "${line}" in the chain.`;
  }
  if (none) return noneProblem(listing, doc);
  if (!isOneOf(LISTING_KINDS, kind)) {
    return "Its kind is assessor (an assessor's or tax card), registry (a registry's current-owner or last-sale listing) or gis (a GIS parcel layer that names the deed).";
  }
  if (!source) return 'It names the source it was read from (such as "Dover Assessor\'s Office").';
  if (needs.address && !address) {
    return "It gives the source's address: the page it was read on, or where the card is kept.";
  }
  if (needs.owner && !owner) return "It gives the owner the listing names, as the listing writes it.";
  const event = id ? eventOf(doc, id) : undefined;
  if (id && !event) {
    return `No event "${id}" in the chain: name the deed the listing gives by its event, or by its book and page.`;
  }
  if (!event && !(book && page) && !number) {
    return "It names the deed the listing gives as the latest: its event, or its book and page (or number).";
  }
  if (event && book && page) {
    const { book: heldBook, page: heldPage } = instrumentOf(event);
    if (bpKey(heldBook) !== bpKey(book) || bpKey(heldPage) !== bpKey(page)) {
      const held = heldBook && heldPage ? `Book ${heldBook} Page ${heldPage}` : "no book and page";
      return `${id} is ${held}, not Book ${book} Page ${page}.`;
    }
  }
  const day = dayOf(read);
  if (day === null) return "The day it was read is a whole date, YYYY-MM-DD.";
  if (isFuture(day)) return `It was read on ${parseDate(read)!.text}, which is in the future.`;
  return event && isBefore(day, event.date)
    ? `It was read on ${parseDate(read)!.text}, before the deed it names (${id}, ${event.date}).`
    : "";
}

/** A reason names what has no listing, so that it can be looked into: an excuse closes nothing. */
export function noneProblem(reason: Fields, doc: ChainDoc): string {
  const { kind, source, none, event, read } = textsOf(reason);
  if (kind && !isOneOf(LISTING_KINDS, kind)) return "Its kind, if given, is assessor, registry or gis.";
  if (!source) return "It names where you looked (the town's assessor, the registry, the GIS), as --source.";
  const words = reasonWords(none);
  if (words.length < 3) {
    return "It says why no current listing can be had, in a few words: what has none (the town, its assessor, the registry, its GIS).";
  }
  const named: readonly string[] = [...NO_LISTING_BY, ...reasonWords(source).filter((word) => word.length >= 3)];
  if (!words.some((word) => named.includes(word))) {
    return `It says what has no listing, by name: the source (${source}) or the town, its assessor, the registry or its GIS.`;
  }
  if (event && !eventOf(doc, event)) return `No event "${event}" in the chain.`;
  const day = dayOf(read);
  if (day === null) return "The day you looked is a whole date, YYYY-MM-DD.";
  return isFuture(day) ? `It was looked for on ${parseDate(read)!.text}, which is in the future.` : "";
}

function textsOf(listing: Fields): Record<(typeof LISTING_KEYS)[number], string> {
  const texts = LISTING_KEYS.map((key) => [key, listingText(listing[key])]);
  return Object.fromEntries(texts);
}

function eventOf(doc: ChainDoc, id: string): EventRecord | undefined {
  return list(doc.events).find((event) => isRecord(event) && event.id === id);
}

/** A day's grace, for the places where tomorrow has begun. */
const isFuture = (day: number) => day * DAY_MS > Date.now() + DAY_MS;

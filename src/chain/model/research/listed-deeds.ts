/** Which deed of the chain a listing names. Cards write books and pages with zeros before them, or without. */
import { isRecord } from "../../../base";
import type { ChainGraph, CurrentListing, EventNode, LineNode } from "../../types";
import { instrumentOf } from "../document";
import { listingText, textOf } from "../text";

/** What books, pages and numbers are compared by: "0012" is "12". */
export function bpKey(value: unknown): string {
  return listingText(value)
    .replace(/^0+(?=\d)/, "")
    .toLowerCase();
}

/** The deeds a listing of the lot can name: its own, or while it has none, the one that carved it out. */
function lotDeeds(lot: LineNode): EventNode[] {
  const deeds = lot.events.filter(({ src }) => src.kind !== "plan" && src.kind !== "origin");
  return deeds.length === 0 && lot.at ? [lot.at] : deeds;
}

/** Deeds of one day are all the newest. */
export function newestDeeds(_graph: ChainGraph, lot: LineNode | null | undefined): EventNode[] {
  const deeds = lot ? lotDeeds(lot) : [];
  const newest = deeds.reduce((key, deed) => Math.max(key, deed.key), Number.NEGATIVE_INFINITY);
  return deeds.filter(({ key }) => key === newest);
}

/** Null while the deed isn't in the chain. */
export function listingDeed(graph: ChainGraph, listing: CurrentListing): EventNode | null {
  if (!graph || !isRecord(listing)) return null;
  const event = listingText(listing.event);
  if (event) return graph.events.get(event) ?? null;
  const [book, page, number] = [listing.book, listing.page, listing.number].map(bpKey);
  if (!(book && page) && !number) return null;
  const isNamed = ({ src }: EventNode) => {
    const held = instrumentOf(src);
    const onPage = book && page && bpKey(held.book) === book && bpKey(held.page) === page;
    return Boolean(onPage || (number && bpKey(held.number) === number));
  };
  const lot = graph.lines.get(listingText(listing.line));
  const own = lot ? lotDeeds(lot).findLast(isNamed) : undefined;
  return own ?? [...graph.events.values()].find(isNamed) ?? null;
}

export function listingCites(listing: CurrentListing): string {
  const [book, page, number] = [listing.book, listing.page, listing.number].map(listingText);
  if (book && page) return `Book ${book} Page ${page}`;
  return number ? `No. ${number}` : listingText(listing.event) || "no deed";
}

export function deedCites({ id, date, src }: EventNode): string {
  const instrument = instrumentOf(src);
  const [book, page, number] = [instrument.book, instrument.page, instrument.number].map(textOf);
  const cited = book && page ? `Book ${book} Page ${page}` : number ? `No. ${number}` : id;
  return `${cited} (${date})`;
}

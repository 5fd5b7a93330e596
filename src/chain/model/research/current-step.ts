/** The agent's open work on a lot that isn't shown to reach today. */
import type { ChainGraph, CurrentStep, EventNode, LineNode, ListingState } from "../../types";
import { listingText } from "../text";
import { deedCites, newestDeeds } from "./listed-deeds";
import { noneProblem } from "./listing-checks";
import { currentAmong, dayOf, listingsOf } from "./listings";

export function currentStep(graph: ChainGraph, lineId: string): CurrentStep {
  const lot = graph?.lines.get(lineId);
  const deeds = lot && !lot.end ? newestDeeds(graph, lot) : [];
  const newest = deeds.map(({ id }) => id);
  const step: CurrentStep = { applies: true, open: false, by: "", why: "", newest, record: null, stale: "" };
  // A deed known only from a recital has to be found first.
  if (!lot || !deeds[0] || deeds.some(({ src }) => src.status === "missing")) return { ...step, applies: false };

  const listings = listingsOf(graph, lineId);
  const current = currentAmong(listings);
  if (current && !current.stale) return { ...step, by: "listing", record: current.listing };
  const reason = listings.find(({ listing }) => {
    if (!listingText(listing.none) || !newest.includes(listingText(listing.event))) return false;
    if (noneProblem(listing, graph.doc)) return false;
    return !current || dayOf(listing.read)! >= dayOf(current.read)!;
  });
  if (reason) return { ...step, by: "none", record: reason.listing };

  const at = deedCites(deeds[0]);
  const readToday = `read today's listing of its newest deed, ${at}, and record it.`;
  if (current) {
    const { listing, read } = current;
    const why = `The listing from ${sourceOf(listing)} (${read}) shows it current as of then, more than a year ago: ${readToday}`;
    return { ...step, open: true, why, record: listing, stale: read };
  }
  const lead = listings.find(({ listing }) => !listingText(listing.none));
  if (!lead) return { ...step, open: true, why: `No current listing names its newest deed, ${at}.` };
  const read = listingText(lead.listing.read) || "no date";
  const why = `The listing from ${sourceOf(lead.listing)} (${read}) ${whatItShows(lead, lot, deeds)}: ${readToday}`;
  return { ...step, open: true, why, record: lead.listing };
}

const sourceOf = ({ source }: { source?: string }) => listingText(source) || "a source";

function whatItShows({ event, why }: ListingState, lot: LineNode, newest: readonly EventNode[]): string {
  const isOlder = event && !newest.includes(event) && event.key < newest[0]!.key;
  if (isOlder && (event.line === lot.id || event === lot.at)) return `names an older deed, ${deedCites(event)}`;
  const first = /^.*?\.(?=\s+[A-Z]|$)/s.exec(why)?.[0].slice(0, -1) ?? why;
  return `shows nothing of today (${first})`;
}

/** What is doubtful in a chain's other records: its current listings, lots' sides, name annotations and joined names. */
import { isRecord, recordOf } from "../../base";
import type { ChainGraph } from "../types";
import { parseDate } from "./dates";
import { ROLES } from "./document";
import { entriesIn, type Report } from "./issues";
import { lotSideProblem } from "./places/lot-sides";
import { isOneOf, list, listingText, textOf } from "./text";

/**
 * The order of these calls is the order of the warnings, which the tests compare as a list. The
 * graph's lines and events must be filled before, since the checks look ids up in them.
 */
export function checkRecords(graph: ChainGraph, report: Report): void {
  checkListings(graph, report);
  checkLotSides(graph, report);
  checkNameAnnotations(graph, report);
}

/**
 * An entry that can't be used gets one warning; a usable one gets a warning for each member not
 * found. For ["A", "Z"] in a chain with only A, that is one, for Z.
 */
export function checkLotNames(graph: ChainGraph, { warning }: Report): void {
  const names = entriesIn(graph.doc.lot_names, warning, null, '"lot_names" should be a list; it is ignored.');
  for (const [index, entry] of names.entries()) {
    const ref = `lot_names ${index + 1}`;
    // An entry that isn't a record leaves both fields undefined and so gets the same warning as
    // one that lacks them.
    const { members, name } = isRecord(entry) ? entry : {};
    if (!Array.isArray(members) || members.length < 2 || typeof name !== "string" || !name.trim()) {
      warning(ref, "A joined lot's name needs two or more members and a name; it is ignored.");
      // Going on would loop over members that may not be a list.
      continue;
    }
    for (const member of members) {
      if (graph.lines.has(member)) continue;
      warning(ref, `Names line "${textOf(member)}", which the chain doesn't have; it is ignored.`);
    }
  }
}

function checkListings(graph: ChainGraph, { warning }: Report): void {
  const problem = '"current_listings" should be a list of current listings; it is ignored.';
  for (const [index, listing] of entriesIn(graph.doc.current_listings, warning, null, problem).entries()) {
    const doubt = listingDoubt(graph, listing);
    // The sum binds tighter than ||, so a listing without an id is named by its place: the third
    // is "current listing 3".
    if (doubt) warning(`current listing ${textOf(isRecord(listing) ? listing.id : null) || index + 1}`, doubt);
  }
}

/**
 * Gives the first doubt found, or an empty text for none, which the caller takes as nothing to
 * report. The lot is checked before the day because a listing of an unknown lot is ignored anyway.
 */
function listingDoubt(graph: ChainGraph, listing: unknown): string {
  if (!isRecord(listing)) {
    return 'A current listing should be { "line", "event", "kind", "source", "read", ... }; it is ignored.';
  }
  const [line, read] = [listingText(listing.line), listingText(listing.read)];
  if (!graph.lines.has(line)) return `It names the lot "${line}", which isn't in the chain; it is ignored.`;
  // The day is missing both for text that can't be read, like "2025-06-31", and for a bare year or
  // month, like "2025". A real day is at least 1, so it never counts as false.
  return parseDate(read)?.d
    ? ""
    : `The day it was read ("${read}") isn't a whole date (YYYY-MM-DD); it shows nothing of today.`;
}

function checkLotSides(graph: ChainGraph, { warning }: Report): void {
  // Read as unknown because a file can hold entries that aren't records; those are passed over
  // here without a warning.
  for (const line of graph.doc.lines as unknown[]) {
    if (!isRecord(line)) continue;
    const ref = `line ${textOf(line.id)}`;
    const noList = `"sides" should be a list of the lot's own sides of its streets; it is ignored.`;
    entriesIn(line.sides, warning, ref, noList).forEach((side, index) => {
      const problem = lotSideProblem(side);
      if (problem) warning(`${ref} side ${index + 1}`, problem);
    });
  }
}

function checkNameAnnotations(graph: ChainGraph, { warning }: Report): void {
  for (const event of graph.events.values()) {
    list(event.src.documents as unknown).forEach((entry, index) => {
      // A document that isn't a record has no annotations to check but still takes its number, so
      // later documents keep their place in the refs.
      for (const annotation of isRecord(entry) ? list(entry.annotations) : []) {
        const { id, target } = recordOf(annotation);
        if (!isRecord(target) || target.kind !== "name") continue;
        const warn = (message: string) =>
          warning(`event ${event.id} document ${index + 1} annotation ${textOf(id)}`, message);
        // A bad role doesn't end the check: the ids are still looked up, and one annotation can
        // give both warnings.
        if (!isOneOf(ROLES, target.role)) warn("A name needs target.role grantor or grantee.");
        for (const named of list(target.ids)) {
          if (graph.events.has(named as string)) continue;
          // With no role to show, the message speaks of the "party"; an unknown role is shown as
          // written.
          const role = textOf(target.role) || "party";
          warn(`Names the ${role} of "${textOf(named)}", which is not an instrument in this chain.`);
        }
      }
    });
  }
}

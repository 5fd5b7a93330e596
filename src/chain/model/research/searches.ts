/**
 * Searches of the registries: what one must hold to be recorded, and what the searches about a deed or a lot close. Open
 * work closes on these fields alone, never on what a note says.
 */
import { isRecord } from "../../../base";
import { SEARCH_COMMAND } from "../../agentwords";
import type { ChainDoc, EventRecord, Fields, SearchContext, SearchRecord, SearchState } from "../../types";
import { yearOf } from "../dates";
import { landReader } from "../land-sources";
import { partiesOf } from "../parties/searched-names";
import { intOf, isOneOf, list, listingText, textOf } from "../text";
import { searchCloses, searchContext } from "./search-closes";

export { familyWord, familyWords, nameSearchedIs } from "../parties/searched-names";
export { quotedParts } from "../words/quoted-parts";
export { RECITAL_KEYS, recitalProblem } from "../words/recitals";
export {
  EXPLAIN_CAUSES,
  EXPLANATION_KEYS,
  explanationCloses,
  explanationFor,
  explanationProblem,
} from "./explanations";
export { searchCloses } from "./search-closes";

/** Back from a lot's oldest deed, forward from its newest, for a lot's own deed, for a break's missing record. */
export const SEARCH_DIRECTIONS = ["back", "forward", "lot", "break"] as const;

export const SEARCH_INDEXES = ["grantor", "grantee", "both", "probate", "other"] as const;

export const SEARCH_KEYS = [
  "id",
  "about",
  "direction",
  "index",
  "names",
  "registry",
  "first",
  "last",
  "records_from",
  "records_from_source",
  "found",
  "refs",
  "not_run",
  "tool_fault",
  "note",
  "at",
  "by",
] as const;

/** What a back search waits on while the registry's setup lacks that year. */
export const NEED_RECORDS_FROM = "the year this registry's records begin";

/** Who may say that year: the owner, or the program's own data for the registry. */
export const RECORDS_FROM_SOURCE = /^(?:user|localization)(?::\s*\S.*)?$/;

/** The years before which no registry here holds anything. */
export const FIRST_RECORDS = 1600;

export const nowYear = () => new Date().getUTCFullYear();

/** What a search must hold to be written at all. */
export function searchFieldsProblem(search: unknown): string {
  if (!isRecord(search)) {
    return 'A search is { "about", "direction", "index", "names", "registry", "first", "last", "found", ... }.';
  }
  const { direction, index, names, registry, not_run, tool_fault, records_from, refs } = search;
  if (!isOneOf(SEARCH_DIRECTIONS, direction)) {
    return `Its direction is ${SEARCH_DIRECTIONS.join(", ")} (back from a line's oldest deed, forward from its newest, for a lot's own deed, for a break's missing record).`;
  }
  if (listingText(not_run)) {
    if (listingText(tool_fault)) return "A search is either not run or one Corvane's own tool failed on, never both.";
    if (direction !== "forward") return "Only a forward search is recorded as not run.";
    return listingText(registry)
      ? ""
      : "A forward search not run names the registry that couldn't be searched (--registry).";
  }
  if (listingText(tool_fault)) {
    return listingText(registry) ? "" : "A search Corvane's tool failed on names the registry it was for (--registry).";
  }
  if (!isOneOf(SEARCH_INDEXES, index)) return `Its index is ${SEARCH_INDEXES.join(", ")}.`;
  if (!list(names).some(listingText)) return "It names who was searched for.";
  if (!listingText(registry)) return "It names the registry or court searched.";
  const [first, last, found] = [search.first, search.last, search.found].map(intOf);
  if (first == null || last == null || first > last || first < FIRST_RECORDS || last > nowYear() + 1) {
    return "Its years are a span, first to last (1790-1871).";
  }
  if (textOf(records_from) !== "" && intOf(records_from) === null) {
    return "Its records_from is a year: the first the registry's records hold.";
  }
  if (found == null || found < 0) return "It says how many it found (0 for none).";
  if (refs !== undefined && refs !== null && !Array.isArray(refs)) return "Its refs are a list of books and pages.";
  return "";
}

export function searchProblem(search: unknown, doc: ChainDoc): string {
  const problem = searchFieldsProblem(search);
  if (problem) return problem;
  const { about: given, direction } = search as Fields;
  const about = textOf(given).trim();
  if (!about) return "It says what it is about: the deed (back, forward, break) or the lot's line (lot).";
  const records: readonly unknown[] = list(direction === "lot" ? doc.lines : doc.events);
  if (records.some((record) => isRecord(record) && record.id === about)) return "";
  return direction === "lot"
    ? `No line "${about}" in the chain.`
    : `No event "${about}" in the chain (a search back, forward or for a break is about a deed: --about <its event id>).`;
}

/** Oldest first. */
function searchesAbout(doc: ChainDoc, about: unknown, direction: string): SearchRecord[] {
  return list(doc?.searches).filter(
    (search) => isRecord(search) && textOf(search.about) === textOf(about) && search.direction === direction,
  );
}

export function searchFor(doc: ChainDoc, about: string, direction: string): SearchRecord | null {
  return searchesAbout(doc, about, direction).at(-1) ?? null;
}

/**
 * What the searches about one thing close together: a later search reopens what an earlier one closed only by finding
 * something, not by looking less far.
 */
export function searchDone(
  doc: ChainDoc,
  about: string,
  direction: string,
  context?: SearchContext | number | null,
): SearchState {
  const searches = searchesAbout(doc, about, direction);
  const newest = searches.at(-1);
  if (!newest) return { done: false, why: `No search is recorded for it (${SEARCH_COMMAND}).`, record: null };
  const together = withNamesBefore(searches, context);
  const closing = together.findLastIndex((search) => !searchCloses(search, context));
  if (closing < 0) {
    const last = together.at(-1)!;
    return { done: false, why: searchCloses(last, context), record: newest, need: searchNeed(last, context) };
  }
  const finding = searches.slice(closing + 1).find((search) => (intOf(search.found) ?? 0) > 0);
  if (finding) return { done: false, why: searchCloses(finding, context), record: finding };
  return { done: true, why: "", record: searches[closing]! };
}

/**
 * Each search with the names of those before it that looked as far: whoever searches for two sellers may do it one by one.
 * What was found meanwhile starts the names anew.
 */
function withNamesBefore(searches: readonly SearchRecord[], context: unknown): SearchRecord[] {
  const anybody = { ...searchContext(context), names: [] };
  let before: string[] = [];
  return searches.map((search) => {
    const names = [...new Set([...before, ...list(search.names)])];
    if (!searchCloses(search, anybody)) before = names;
    else if ((intOf(search.found) ?? 0) > 0) before = [];
    return { ...search, names };
  });
}

/** The year the registry's records begin, where that is all a back search lacks. */
export function searchNeed(search: SearchRecord | null, context?: SearchContext | number | null): string {
  if (!isRecord(search) || search.direction !== "back" || intOf(search.records_from) !== null) return "";
  const first = intOf(search.first);
  if (first === null) return "";
  const withYear = { ...search, records_from: first, records_from_source: "user" };
  return searchCloses(withYear, context) ? "" : NEED_RECORDS_FROM;
}

/** Whether it is known where the land of a lot's oldest deed came from. */
export function searchBackDone(doc: ChainDoc, event: EventRecord): SearchState {
  return searchDone(doc, event?.id, "back", { deedYear: yearOf(event?.date), names: partiesOf(event, "grantor") });
}

/** Whether the registry was searched for deeds after a lot's newest one. */
export function searchForwardDone(doc: ChainDoc, event: EventRecord): SearchState {
  return searchDone(doc, event?.id, "forward", { deedYear: yearOf(event?.date), names: partiesOf(event, "grantee") });
}

/** The year a search for a lot's own deed must reach back to: the oldest deed of the land it is part of. */
export function lotSearchFrom(doc: ChainDoc, lineId: string): number | null {
  const deeds = list(doc?.events).filter(isDatedDeed);
  const land = landReader(doc)(lineId);
  const ofLand = deeds.filter((event) => land.has(textOf(event.line)));
  const years = (ofLand.length > 0 ? ofLand : deeds).map((event) => yearOf(event.date)!);
  return years.length > 0 ? years.reduce((a, b) => Math.min(a, b)) : null;
}

function isDatedDeed(event: EventRecord): boolean {
  if (!isRecord(event) || event.kind === "plan" || event.kind === "origin" || event.status === "missing") return false;
  return yearOf(event.date) !== null;
}

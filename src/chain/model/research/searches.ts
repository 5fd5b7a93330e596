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
import { intOf, list, textOf } from "../text";
import { joinedSearches } from "./joined-searches";
import { searchCloses } from "./search-closes";
import { NEED_RECORDS_FROM, searchFieldsProblem } from "./search-fields";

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
  const together = joinedSearches(searches, context);
  const closing = together.findLastIndex((search) => !searchCloses(search, context));
  if (closing < 0) {
    const last = together.at(-1)!;
    return { done: false, why: searchCloses(last, context), record: newest, need: searchNeed(last, context) };
  }
  const finding = searches.slice(closing + 1).find((search) => (intOf(search.found) ?? 0) > 0);
  if (finding) return { done: false, why: searchCloses(finding, context), record: finding };
  return { done: true, why: "", record: searches[closing]! };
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

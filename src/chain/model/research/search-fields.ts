/** What a search must hold to be recorded. */
import { isRecord } from "../../../base";
import { FIELDS } from "../record-fields";
import { intOf, isOneOf, list, listingText, textOf } from "../text";

/** Back from a lot's oldest deed, forward from its newest, for a lot's own deed, for a break's missing record. */
export const SEARCH_DIRECTIONS = ["back", "forward", "lot", "break"] as const;

export const SEARCH_INDEXES = ["grantor", "grantee", "both", "probate", "other"] as const;

export const SEARCH_KEYS = FIELDS.search;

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

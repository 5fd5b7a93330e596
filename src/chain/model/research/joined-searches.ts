/**
 * Searches that close something only together: for two sellers one by one, or for one through years that meet. What was found
 * meanwhile starts them anew.
 */
import type { SearchContext, SearchRecord } from "../../types";
import { nameSearchedIs } from "../parties/searched-names";
import { intOf, list, listingText } from "../text";
import { isBlind, searchCloses, searchContext } from "./search-closes";
import { searchFieldsProblem } from "./search-fields";

/** Each search as it counts together with those before it. */
export function joinedSearches(
  searches: readonly SearchRecord[],
  context?: SearchContext | number | null,
): SearchRecord[] {
  const anybody = { ...searchContext(context), names: [] };
  let before: SearchRecord[] = [];
  let isDone = false;
  return searches.map((search) => {
    if (!counts(search)) return search;
    if ((intOf(search.found) ?? 0) > 0 && searchCloses(search, anybody)) {
      before = [];
      isDone = false;
      return search;
    }
    if (isDone) return search;
    before.push(search);
    const reaches = (name: unknown) => stretchesFor(name, before).find((one) => !searchCloses(one, anybody));
    const names = list(search.names);
    const short = names.find((name) => !reaches(name));
    const { first, last } = short === undefined ? reaches(names[0])! : stretchesFor(short, [search])[0]!;
    const others = before.flatMap((one) => list(one.names)).filter(reaches);
    const joined = { ...search, first, last, names: [...new Set([...names, ...others])] };
    isDone = !searchCloses(joined, context);
    return joined;
  });
}

/** Whether it was run to its end, in an index that could have shown something. */
const counts = (search: SearchRecord) =>
  !searchFieldsProblem(search) && !listingText(search.not_run) && !listingText(search.tool_fault) && !isBlind(search);

/** The years for which somebody was searched in one registry, as one search for each stretch without a gap. */
function stretchesFor(name: unknown, searches: readonly SearchRecord[]): SearchRecord[] {
  const stretches: SearchRecord[] = [];
  const own = searches.filter(
    ({ direction, names }) => direction === "lot" || list(names).some((one) => nameSearchedIs(one, name)),
  );
  for (const search of [...own].sort((a, b) => intOf(a.first)! - intOf(b.first)!)) {
    const at = stretches.findIndex((one) => isOneRegistry(one, search) && intOf(search.first)! <= intOf(one.last)! + 1);
    const joined = stretches[at];
    if (!joined) stretches.push(search);
    else stretches[at] = { ...search, first: joined.first, last: Math.max(intOf(joined.last)!, intOf(search.last)!) };
  }
  return stretches;
}

const isOneRegistry = (a: SearchRecord, b: SearchRecord) =>
  listingText(a.registry).toLowerCase() === listingText(b.registry).toLowerCase();

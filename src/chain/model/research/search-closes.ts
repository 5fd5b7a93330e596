/** Whether one search closes what it is about, and if not, why: the agent reads these words and searches again. */
import { isRecord } from "../../../base";
import { SEARCH_COMMAND } from "../../agentwords";
import type { SearchContext, SearchRecord } from "../../types";
import { namesMiss, partyList } from "../parties/searched-names";
import { intOf, list, listingText, reasonWords, textOf } from "../text";
import { FIRST_RECORDS, NEED_RECORDS_FROM, nowYear, RECORDS_FROM_SOURCE, searchFieldsProblem } from "./search-fields";

/** A whole search, read. */
interface Search {
  record: SearchRecord;
  /** Who was searched for. */
  names: string;
  /** Who should have been, where no one searched for is one of them. */
  missed: string;
  first: number;
  last: number;
  found: number;
  refs: string;
  /** The deed's own year. */
  year: number | null;
  /** The year the search must reach back to. */
  from: number | null;
}

/** The empty text when it closes. A context that is a number is the deed's year. */
export function searchCloses(record: SearchRecord, context?: SearchContext | number | null): string {
  const problem = searchFieldsProblem(record);
  if (problem) return problem;
  const fault = textOf(record.tool_fault).trim();
  if (fault) {
    return `Corvane's own tool failed on it (${fault}): that isn't the registry's answer, and the search is still to run, another way.`;
  }
  if (listingText(record.not_run)) return notRunProblem(record);
  const search = searchOf(record, searchContext(context));
  switch (record.direction) {
    case "back":
      return backProblem(search);
    case "forward":
      return forwardProblem(search);
    case "break":
      return foundProblem(search) || breakProblem(search);
    default:
      return foundProblem(search) || lotProblem(search);
  }
}

export function searchContext(context: unknown): SearchContext {
  if (typeof context === "number" && Number.isInteger(context)) return { deedYear: context };
  return isRecord(context) ? context : {};
}

function searchOf(record: SearchRecord, context: SearchContext): Search {
  return {
    record,
    names: list(record.names).map(textOf).join("; "),
    missed: namesMiss(record, context.names),
    first: intOf(record.first)!,
    last: intOf(record.last)!,
    found: intOf(record.found)!,
    refs: partyList(record.refs).join(", "),
    year: intOf(context.deedYear),
    from: intOf(context.from),
  };
}

/** The words that name what can stop a search, beside the registry's own name. */
const STOPPED_BY = ["registry", "registries", "index", "indexes", "indices", "grantor", "grantee", "probate"];

function notRunProblem({ not_run, registry }: SearchRecord): string {
  const words = reasonWords(not_run);
  if (words.length < 3) {
    return "A forward search not run says why, in a few words: what stopped it, the registry or its index.";
  }
  const named = [...STOPPED_BY, ...reasonWords(registry).filter((word) => word.length >= 3)];
  if (words.some((word) => named.includes(word))) return "";
  return `A forward search not run says what stopped it, by name: the registry (${textOf(registry).trim()}) or its index.`;
}

/** Whether the index searched lists nobody by what the search is for: how they came by the land, or to whom it went. */
export const isBlind = ({ direction, index }: SearchRecord): boolean =>
  (direction === "back" && index === "grantor") || (direction === "forward" && index === "grantee");

function backProblem({ record, names, missed, first, last, found, refs, year }: Search): string {
  if (found > 0) {
    const each = found > 1 ? "each" : "it";
    return `It found ${found} earlier${inBrackets(refs)}: file ${each}, then search back from the oldest deed.`;
  }
  if (missed) return `It searched for ${names}, not the deed's grantor, ${missed}.`;
  if (isBlind(record))
    return "It searched the grantor index alone, and who bought the land stands in the grantee index.";
  if (year !== null && last < year) return `It covered ${first}-${last}, short of the deed's own year, ${year}.`;
  const begins = intOf(record.records_from);
  if (begins === null) {
    return `The registry's setup doesn't give the year its records begin, so an earlier deed isn't ruled out: it waits on ${NEED_RECORDS_FROM}, set once on the registry's setup.`;
  }
  if (!RECORDS_FROM_SOURCE.test(textOf(record.records_from_source).trim())) {
    return `Its records_from (${begins}) wasn't taken from the registry's setup, so it closes nothing: record the search again with ${SEARCH_COMMAND}, which takes it from there.`;
  }
  if (begins < FIRST_RECORDS || (year !== null && begins > year)) {
    const after = year === null ? "" : `, after the deed's own year, ${year}`;
    return `The registry's records can't begin in ${begins}${after}: its setup is wrong.`;
  }
  return first > begins
    ? `It reached back to ${first} only, and the registry's records begin in ${begins}: an earlier deed isn't ruled out.`
    : "";
}

function forwardProblem({ record, names, missed, first, last, found, refs, year }: Search): string {
  if (missed) return `It searched for ${names}, not the deed's grantee, ${missed}.`;
  if (isBlind(record)) return "It searched the grantee index alone, and who sold the land stands in the grantor index.";
  if (year !== null && first > year) return `It began in ${first}, after the deed's own year, ${year}.`;
  if (last < nowYear() - 1) return `It reached ${last} only, not today.`;
  return found > 0 && !refs ? `It found ${found} later: name each one's book and page (refs), so it is filed.` : "";
}

function foundProblem({ found, refs }: Search): string {
  return found > 0 ? `It found ${found}${inBrackets(refs)}: file what it found.` : "";
}

function breakProblem({ names, missed, first, last, year, from }: Search): string {
  if (missed) return `It searched for ${names}, not the deed's grantor or the owner before it, ${missed}.`;
  const start = from ?? year;
  if (start !== null && first > start) {
    return `It began in ${first}, after the gap begins, ${start}${from === null ? "" : " (the deed before it)"}.`;
  }
  return year !== null && last < year ? `It reached ${last} only, short of the deed's own year, ${year}.` : "";
}

function lotProblem({ first, last, from }: Search): string {
  if (from !== null && first > from) {
    return `It began in ${first}; the lot's deed may be as old as ${from} (the oldest deed of the land it is part of).`;
  }
  return last < nowYear() - 1 ? `It reached ${last} only, not today.` : "";
}

const inBrackets = (refs: string) => (refs ? ` (${refs})` : "");

import { isRecord } from "../../base";
import { yearOf } from "../model/dates";
import { lotTitle } from "../model/owners/standing";
import { list } from "../model/text";
import type { ChainDoc, Issue } from "../types";
import { findLine } from "./lookup";

/**
 * A lot is split off by its first instrument, where no deed of its source is told to have done it. Whatever makes that another one, or gives it another date, moves the split,
 * and everybody's ownership until then: mostly by a slip.
 */
export function splitsMoved(before: ChainDoc, after: ChainDoc): Issue[] {
  const now = splitYears(after);
  return [...splitYears(before)].flatMap(([id, was]) => {
    const is = now.get(id);
    if (!is || is === was) return [];
    const title = lotTitle(findLine(after, id)!.name || id);
    const message = `${title} was split off in ${was}, and now in ${is}. Is that right?`;
    return [{ level: "warning", ref: `line ${id}`, message }];
  });
}

/** The year of the first instrument of each lot that was split off. */
function splitYears({ lines, events }: ChainDoc): Map<string, number> {
  const lots = new Set(list(lines).flatMap((line) => (isRecord(line) && line.from && !line.at ? line.id : [])));
  const years = new Map<string, number>();
  for (const event of list(events)) {
    const year = isRecord(event) && lots.has(event.line) && yearOf(event.date);
    if (year) years.set(event.line, Math.min(year, years.get(event.line) ?? year));
  }
  return years;
}

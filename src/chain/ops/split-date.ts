import { isRecord } from "../../base";
import { yearOf } from "../model/dates";
import { addTo } from "../model/groups";
import { lotTitle } from "../model/owners/standing";
import { list } from "../model/text";
import type { ChainDoc, Issue } from "../types";
import { findLine } from "./lookup";

/**
 * A lot is split off by its first instrument, or by an older one that carved it out. Whatever makes that another one, or
 * gives it another date, moves the split, and everybody's ownership until then: mostly by a slip.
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

/** The year in which each lot was split off. */
function splitYears({ lines, events }: ChainDoc): Map<string, number> {
  const lots = list(lines).filter((line) => isRecord(line) && line.from);
  const carvedAt = new Map<string, string[]>();
  for (const { id, at } of lots) if (at) addTo(carvedAt, at, id);
  const known = new Set(lots.map(({ id }) => id));
  const years = new Map<string, number>();
  for (const event of list(events)) {
    const year = isRecord(event) && yearOf(event.date);
    if (!year) continue;
    for (const id of [event.line, ...(carvedAt.get(event.id) ?? [])]) {
      if (known.has(id)) years.set(id, Math.min(year, years.get(id) ?? year));
    }
  }
  return years;
}

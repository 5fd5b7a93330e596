import { dateKey, yearOf } from "../model/dates";
import { lotTitle } from "../model/owners/standing";
import type { ChainDoc, EventRecord, Issue } from "../types";
import { findLine } from "./lookup";

/**
 * A lot is split off by its first instrument. One dated before it moves the split, and everybody's ownership until then:
 * mostly its date is a slip.
 */
export function splitMoved(before: ChainDoc, after: ChainDoc, { id, line }: EventRecord): Issue[] {
  const lot = findLine(after, line);
  const [was, is] = [before, after].map((doc) => firstOn(doc, line));
  if (!lot?.from || !was || !is || is.id !== id || (yearOf(is.date) ?? 0) >= (yearOf(was.date) ?? 0)) return [];
  const title = lotTitle(lot.name || lot.id);
  const message = `${title} was split off in ${yearOf(was.date)}, and by this date already in ${yearOf(is.date)}. Is the date right?`;
  return [{ level: "warning", ref: `event ${id}`, message }];
}

function firstOn({ events }: ChainDoc, line: string): EventRecord | undefined {
  let first: EventRecord | undefined;
  for (const event of events)
    if (event.line === line && (!first || dateKey(event.date) < dateKey(first.date))) first = event;
  return first;
}

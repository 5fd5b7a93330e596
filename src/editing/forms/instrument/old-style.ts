/** Dates as old deeds write them: the Julian calendar, with the year from 25 March. */
import { Chain } from "../../../chain";
import { type Box, DATES, type DateName } from "./values";

export interface DateBoxes<B extends Box = Box> extends Record<DateName, B> {
  oldStyle: { checked: boolean };
  /** The New Style dates that an instrument holds beside its Old Style ones. Until they are changed they stay so. */
  inNewStyle: Map<DateName, string>;
}

const NAMES = { date: "Date", signed: "Signed", recorded: "Recorded" };
const RULE =
  "From 1 January to 24 March, write both years as the deed does (1699/1700-02-10); one year alone is the year as written, which began the 25 March before.";

export const isOldStyle = (boxes: DateBoxes, name: DateName): boolean =>
  boxes.oldStyle.checked && boxes.inNewStyle.get(name) !== boxes[name].value.trim();

/** A box's date in the New Style; as it was typed where it can't be read. */
export function newStyle(boxes: DateBoxes, name: DateName): string {
  const text = boxes[name].value.trim();
  return (isOldStyle(boxes, name) && Chain.parseOldStyle(text)?.ns) || text;
}

/** How each date reads, for the line under the tick. */
export function oldStyleNote(boxes: DateBoxes): string {
  const read = DATES.filter((name) => boxes[name].value.trim()).map((name) => {
    const text = boxes[name].value.trim();
    if (!isOldStyle(boxes, name)) return `${NAMES[name]} ${text} is in the New Style`;
    const date = Chain.parseOldStyle(text);
    return date
      ? `${NAMES[name]} ${date.text} O.S. is ${date.ns} in the New Style`
      : `${NAMES[name]} "${text}" can't be read`;
  });
  return `${read.length ? `${read.join("; ")}. ` : ""}${RULE}`;
}

/** The tick was taken off: what the boxes hold is in the New Style from now on. */
export function leaveOldStyle(boxes: DateBoxes): void {
  for (const name of DATES) {
    const text = boxes[name].value.trim();
    const date = boxes.inNewStyle.get(name) === text ? null : Chain.parseOldStyle(text);
    if (date) boxes[name].value = date.ns;
  }
  boxes.inNewStyle.clear();
}

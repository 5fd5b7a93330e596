import { recordOf } from "../../base";
import type { EventRecord, Status } from "../types";
import { dateText } from "./dates";
import { textOf } from "./text";

// An instrument in words. Its fields come from files, so any of them may be missing, null or of another kind.

export const STATUS_WORDS: Record<Status, string> = {
  unreviewed: "Unreviewed",
  verified: "Verified",
  questioned: "Questioned",
  missing: "Missing (not found yet)",
};

/** "Book 100, page 10", "Docket 7", "No. 2019-4410", or nothing. */
export function referenceOf({ instrument }: Pick<EventRecord, "instrument">): string {
  const { book, page, docket, number } = recordOf(instrument);
  if (book && page) return `Book ${textOf(book)}, page ${textOf(page)}`;
  if (docket) return `Docket ${textOf(docket)}`;
  return number ? `No. ${textOf(number)}` : "";
}

export const typeOf = ({ instrument, kind }: Pick<EventRecord, "instrument" | "kind">): string =>
  textOf(recordOf(instrument).type) || textOf(kind) || "deed";

/** What a scan of it is called, unless it came with a name of its own. */
export const scanLabel = ({ instrument, kind }: Pick<EventRecord, "instrument" | "kind">): string =>
  textOf(recordOf(instrument).type) || (kind === "deed" ? "Deed" : textOf(kind));

/** "Warranty deed of 1950-05-02", by the date that it bears: whoever reads what was done knows no ids. */
export function deedCalled(deed: Pick<EventRecord, "date" | "old_style" | "instrument" | "kind">): string {
  const type = typeOf(deed);
  return `${type.charAt(0).toUpperCase()}${type.slice(1)} of ${dateText(deed, "date")}`;
}

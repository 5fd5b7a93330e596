/** Where a deed's own words say which deeds its title came by. */
import { isRecord } from "../../../base";
import type { ChainDoc } from "../../types";
import { FIELDS } from "../record-fields";
import { intOf, list, textOf, wordCount } from "../text";

export const RECITAL_KEYS = FIELDS.recital;

/**
 * The answer is the first problem found, as a sentence to show, or an empty text when the recital
 * can be kept. The event comes first, so a recital with several faults hears of an unknown event
 * before its key, page or quote.
 */
export function recitalProblem(recital: unknown, doc: ChainDoc): string {
  if (!isRecord(recital)) return 'A recital is { "event", "key", "citation", "page", "quote" }.';
  const { event, key, page, quote } = recital;
  if (!isEventId(doc, event)) return `No event "${textOf(event)}" in the chain.`;
  if (!textOf(key).trim()) return "It names the book and page it recites.";
  // A page that can't be read as a whole number counts as 0, and so fails just as page 0 does.
  if ((intOf(page) ?? 0) < 1) return "It says the page of the deed its words are on.";
  return wordCount(quote) < 3 ? "It quotes the deed's own words for the recital." : "";
}

export function isEventId(doc: ChainDoc, id: unknown): boolean {
  return typeof id === "string" && list(doc?.events).some((event) => isRecord(event) && event.id === id);
}

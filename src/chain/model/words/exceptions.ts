/** Land that deeds except from what they convey, and rights they reserve over it. */
import { isRecord } from "../../../base";
import type { ExceptionEntry, Fields, Settling } from "../../types";
import { FIELDS } from "../record-fields";
import { isOneOf, isPresent, list, wordCount } from "../text";
import { keepUnknown, keyWithoutText, tidyTexts } from "./field-lists";
import { findingsField } from "./settled";

export const EXCEPTION_KINDS = ["exception", "reservation"] as const;

/** Whether the job's target lies inside the excepted part. */
export const EXCEPTION_STATUSES = ["open", "outside", "inside"] as const;
const SETTLED_STATUSES = ["outside", "inside"] as const;

export const EXCEPTION_KEYS = FIELDS.exception;
/**
 * "settled" holds a list, so it has to stay out of the keys that are checked and tidied as text.
 */
const TEXTS = EXCEPTION_KEYS.filter((key) => key !== "settled");

const SETTLED_KEYS = FIELDS.settled;

const SHAPE = '[{"kind": "exception", "words": "<the deed\'s words>", "to": "...", "status": "open"}]';

/**
 * Returns the first problem found, or an empty string when the entry can be kept. Kind and status
 * may be missing here, because `written` fills them in.
 */
export function exceptionProblem(entry: unknown): string {
  if (!isRecord(entry)) return 'An exception is { "kind", "words", "status", ... }.';
  const { words, kind, status, why, none, settled } = entry;
  if (typeof words !== "string" || wordCount(words) < 2) {
    return 'It needs its "words": the deed\'s own words for what it excepts or reserves, as written.';
  }
  if (isPresent(kind) && !isOneOf(EXCEPTION_KINDS, kind)) {
    return "Its kind is exception or reservation (land excepted from the grant, or a right reserved over the land granted).";
  }
  if (isPresent(status) && !isOneOf(EXCEPTION_STATUSES, status)) {
    return "Its status is open, outside, inside (whether the target lies inside the excepted part).";
  }
  // An open exception needs no reason, but "outside" or "inside" is a finding and takes a "why" of
  // at least three words.
  if (isOneOf(SETTLED_STATUSES, status) && wordCount(why) < 3) {
    return `Say why the target lies ${status} it ("why": the words, bounds or deed that show it).`;
  }
  if (isPresent(none) && (typeof none !== "string" || wordCount(none) < 3)) {
    return 'Its "none" says why it is no exception, in the deed\'s words (three words at least).';
  }
  const wrong = isPresent(settled) ? settledProblem(settled) : "";
  if (wrong) return wrong;
  // This comes last so that the checks above can give their more exact messages first; it catches
  // fields such as a numeric "why" on an open entry.
  const key = keyWithoutText(entry, TEXTS);
  return key ? `Its "${key}" is text.` : "";
}

/** A chain holds the abutters' deeds too, so what is outside for one lot may be inside for another: each is settled once. */
function settledProblem(settled: unknown): string {
  if (!Array.isArray(settled)) {
    return 'Its "settled" is a list: [{"lot": "<the lot>", "status": "outside" or "inside", "why": "<what shows it>"}].';
  }
  for (const settling of settled) {
    // An item that isn't a record is read as an empty one, so it fails the lot check below with a
    // message instead of throwing here.
    const { lot, status, why } = isRecord(settling) ? settling : ({} as Fields);
    if (typeof lot !== "string" || !lot.trim()) {
      return 'Each "settled" names its lot ("lot": the lot it was settled for, as the job names it).';
    }
    // Unlike the entry's own status, this one is required, and "open" is refused: a lot still open
    // has nothing settled.
    if (!isOneOf(SETTLED_STATUSES, status)) {
      return 'Each "settled" says "outside" or "inside" (whether that lot lies inside the excepted part).';
    }
    if (wordCount(why) < 3) return `Say why ${lot} lies ${status} it ("why": the words, bounds or deed that show it).`;
    const key = keyWithoutText(settling, SETTLED_KEYS);
    if (key) return `Its "settled" ${key} is text.`;
  }
  // Each item is compared with the later ones alone, so none is matched with itself. It has to
  // follow the loop, which proves that every lot is a string that can be trimmed.
  const isTwice = settled.some((one, at) => settled.slice(at + 1).some((other) => isSettledTwice(one, other)));
  return isTwice ? 'Each lot is settled once ("settled" names a lot twice).' : "";
}

/** A town may give one lot's number to another: their lines tell them apart. */
function isSettledTwice(one: Settling, other: Settling): boolean {
  // Case and outer spaces don't matter. "Lot 12" on line A and "lot 12 " on line B are two lots,
  // but if either has no line they count as one settled twice.
  const isOneName = one.lot.trim().toLowerCase() === other.lot.trim().toLowerCase();
  return isOneName && !(one.line && other.line && one.line !== other.line);
}

export function exceptionsField(
  value: unknown,
  held?: readonly ExceptionEntry[] | null,
  options?: { settling?: boolean },
): ExceptionEntry[] {
  return findingsField("exceptions", { shape: SHAPE, problemOf: exceptionProblem, written }, value, held, options);
}

/**
 * Known texts are tidied and empty ones dropped, then unknown fields are copied back from the
 * entry. An empty "settled" list is left out altogether.
 */
function written(entry: ExceptionEntry): ExceptionEntry {
  const settled = list(entry.settled).map((settling) =>
    keepUnknown(settling, tidyTexts(settling, SETTLED_KEYS) as Settling, SETTLED_KEYS),
  );
  const known = tidyTexts(entry, TEXTS);
  const out: ExceptionEntry = keepUnknown(entry, { ...known, ...(settled.length > 0 && { settled }) }, EXCEPTION_KEYS);
  // The defaults fill a missing or null value and never replace one that was given.
  out.kind ??= "exception";
  out.status ??= "open";
  return out;
}

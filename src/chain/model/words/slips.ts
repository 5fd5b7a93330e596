/** Probable writing errors in deeds. The deed's words stay as they are; the slip is recorded next to them. */
import { isRecord } from "../../../base";
import type { Fields, Slip } from "../../types";
import { FIELDS } from "../record-fields";
import { isOneOf, isPresent, list, wordCount } from "../text";
import { keepUnknown, keyWithoutText, tidyTexts } from "./field-lists";
import { findingsField } from "./settled";

/**
 * The "as const" makes this one list serve for the check, the message and the types. "other" has
 * to stay in it, since written() falls back on it.
 */
export const SLIP_KINDS = [
  "side",
  "lot",
  "acreage",
  "monument",
  "name",
  "date",
  "words_figures",
  "exception",
  "call",
  "other",
] as const;

/** "decide": it may change the land, so the owner says. */
export const SLIP_STATUSES = ["unreviewed", "noted", "cured", "decide"] as const;

/**
 * Its order counts: written() cuts this list at "evidence" and builds the slip's fields in the
 * same sequence.
 */
export const SLIP_KEYS = FIELDS.slip;

const SHAPE = '[{"kind": "side", "words": "<as written>", "likely": "<the reading it likely meant>"}]';

/**
 * Gives the first problem, or an empty text when there is none. findingsField puts "Slip 2: " or
 * the like before it, and doesn't ask at all about entries the event already held unchanged.
 */
export function slipProblem(entry: unknown): string {
  if (!isRecord(entry)) return 'A slip is { "kind", "words", "likely", "status", ... }.';
  const { words, kind, status, cured_by, evidence } = entry;
  // One word is refused and two pass: "North" alone fails where "North side" does not.
  if (typeof words !== "string" || wordCount(words) < 2) {
    return 'It needs its "words": the deed\'s words as written, never corrected.';
  }
  // Kind and status may both be left out here, because written() fills them in after the checks.
  if (isPresent(kind) && !isOneOf(SLIP_KINDS, kind)) return `Its kind is one of ${SLIP_KINDS.join(", ")}.`;
  if (isPresent(status) && !isOneOf(SLIP_STATUSES, status)) {
    return `Its status is ${SLIP_STATUSES.join(", ")} (noted, cured by a later deed, or for the user to decide).`;
  }
  if (status === "cured" && !(typeof cured_by === "string" && cured_by.trim())) {
    return 'A cured slip names what cured it ("cured_by": the corrective deed\'s book and page, or its event).';
  }
  // An empty list passes, and written() then leaves the field out.
  if (isPresent(evidence) && !(Array.isArray(evidence) && evidence.every(isWording))) {
    return 'Its "evidence" is a list of the other deeds\' words ("<words>", or {"event", "words"}).';
  }
  // Evidence alone may be a list and was checked above; the remaining keys must be text if they
  // are there.
  const texts = SLIP_KEYS.filter((name) => name !== "evidence");
  const key = keyWithoutText(entry, texts);
  return key ? `Its "${key}" is text.` : "";
}

const isWording = (item: unknown) => typeof item === "string" || (isRecord(item) && typeof item.words === "string");

/**
 * Without options.settling, the given entries are first compared with the held ones: an entry that
 * would change a settled slip is refused, and held slips left out of the value are put back.
 */
export function slipsField(value: unknown, held?: readonly Slip[] | null, options?: { settling?: boolean }): Slip[] {
  return findingsField("slips", { shape: SHAPE, problemOf: slipProblem, written }, value, held, options);
}

/**
 * Runs only on entries that slipProblem accepted, so an evidence item that is no text is a record
 * and can be spread into a copy.
 */
function written(entry: Slip): Slip {
  const evidence = list(entry.evidence).map((item) => (typeof item === "string" ? item.trim() : { ...item }));
  // Evidence can't go through tidyTexts with the texts, so the keys before and after it are tidied
  // apart and the list is set between them.
  const at = SLIP_KEYS.indexOf("evidence");
  const known: Fields = {
    ...tidyTexts(entry, SLIP_KEYS.slice(0, at)),
    ...(evidence.length > 0 && { evidence }),
    ...tidyTexts(entry, SLIP_KEYS.slice(at + 1)),
  };
  const out: Slip = keepUnknown(entry, known, SLIP_KEYS);
  // An entry with nothing but its words becomes kind "other", status "unreviewed". The settled
  // check reads a missing status as "unreviewed" too, so filling it in settles nothing.
  out.kind ??= "other";
  out.status ??= "unreviewed";
  return out;
}

/**
 * What is settled of an exception or a slip was shown by deeds' words, and people rely on it. Whoever writes an event's
 * lists again, on a card or by amend, can neither change it nor lose it: only the agent's settle write does.
 */
import { isRecord } from "../../../base";
import { reopenCommand, SETTLE_COMMAND } from "../../agentwords";
import type { Fields } from "../../types";
import { isPresent, list, listingText, normWords, textOf } from "../text";
import { keptAsIs, listField } from "./field-lists";

type FindingList = "exceptions" | "slips";

export const SETTLE_DOOR = `Whether a lot lies inside an exception, and what is settled of a slip, is written only by ${SETTLE_COMMAND} (with the deeds' words that show it), never on a card or with amend: record it as written, then settle it.`;

interface Reading<T> {
  shape: string;
  /** What is wrong with an entry, in words. */
  problemOf(entry: unknown): string;
  written(entry: T): T;
}

/** The findings to write on an event that holds `held`. Only the settle write may change what is settled. */
export function findingsField<T>(
  name: FindingList,
  { shape, problemOf, written }: Reading<T>,
  value: unknown,
  held: readonly T[] | null | undefined,
  options: { settling?: boolean } = {},
): T[] {
  const given = listField(value, name, shape);
  const entries = options.settling ? given : guardFindings(given, held, name);
  return entries.map((entry, index) => {
    // What the event held already may be older than today's checks.
    if (keptAsIs(entry, held)) return entry as T;
    const problem = problemOf(entry);
    if (problem) throw new Error(`${labelOf(name, index)}: ${problem}`);
    return written(entry as T);
  });
}

const labelOf = (name: FindingList, index: number) => `${name === "slips" ? "Slip" : "Exception"} ${index + 1}`;

/** The given entries with what is settled of them as held, then the held entries that were left out. */
export function guardFindings(given: readonly unknown[], held: unknown, name: FindingList): unknown[] {
  const before = list(held).filter(isRecord);
  const isGivenAgain = (entry: Fields) => given.some((other) => sameFinding(other, entry));
  const guarded = given.map((entry, index) => {
    if (!isRecord(entry) || keptAsIs(entry, held)) return entry;
    const label = labelOf(name, index);
    const counterpart = before.find((other) => sameFinding(entry, other));
    if (counterpart) return withSettled(entry, counterpart, name, label);
    if (!isSettled(entry, name)) return entry;
    // A settled entry without a key, given again in other words, is known by its settling.
    const reworded = before.find(
      (other) => isSettled(other, name) && !isGivenAgain(other) && !firstChange(entry, other, name),
    );
    if (reworded && typeof entry.words === "string") throw new Error(rewordedRefusal(label, reworded));
    throw new Error(`${label} comes settled. ${SETTLE_DOOR}`);
  });
  return [...guarded, ...before.filter((entry) => !isGivenAgain(entry) && !keptAsIs(entry, given))];
}

/** Whether two entries are the same finding: by their keys, or by their words. */
function sameFinding(a: unknown, b: unknown): boolean {
  if (!isRecord(a) || !isRecord(b)) return false;
  const key = listingText(a.key);
  if (key && key === listingText(b.key)) return true;
  if (typeof a.words !== "string" || typeof b.words !== "string") return false;
  const words = normWords(a.words);
  return words !== "" && words === normWords(b.words);
}

function withSettled(entry: Fields, held: Fields, name: FindingList, label: string): Fields {
  const words = typeof entry.words === "string" ? normWords(entry.words) : "";
  if (isSettled(held, name) && words && words !== normWords(held.words)) throw new Error(rewordedRefusal(label, held));
  const out = { ...entry };
  for (const key of Object.keys(stateOf(held, name))) {
    if (isFilled(entry[key])) continue;
    if (held[key] === undefined) delete out[key];
    else out[key] = held[key];
  }
  const changed = firstChange(out, held, name);
  if (!changed) return out;
  const [was, now] = [held, out].map((state) => stateOf(state, name)[changed] || "none");
  throw new Error(`${label} would change its ${CHANGED[changed] ?? changed} (${was} to ${now}). ${SETTLE_DOOR}`);
}

const CHANGED: Partial<Record<string, string>> = {
  settled: "settling",
  traced: "traced deed",
  none: "reading as no exception",
  none_by: "reading as no exception",
  none_ruled: "reading as no exception",
  set_aside: "setting aside",
  ruled: "ruling",
};

function isFilled(value: unknown): boolean {
  if (typeof value === "string") return value.trim() !== "";
  return Array.isArray(value) ? value.length > 0 : isPresent(value);
}

function rewordedRefusal(label: string, held: Fields): string {
  const reopen = reopenCommand(textOf(held.key) || "<its key>");
  return `${label} is settled as its words read ("${textOf(held.words).slice(0, 80)}"), so they can't be changed by amend: take the settling back first (${reopen}), then record it anew.`;
}

/** What is settled of an entry, as texts that compare. */
function stateOf(entry: Fields, name: FindingList): Record<string, string> {
  return name === "slips" ? slipState(entry) : exceptionState(entry);
}

function exceptionState(entry: Fields): Record<string, string> {
  const isPlaced = entry.status === "outside" || entry.status === "inside";
  const trimmed = (key: string) => textOf(entry[key]).trim();
  return {
    status: isPlaced ? (entry.status as string) : "open",
    why: isPlaced ? textOf(entry.why) : "",
    settled: JSON.stringify(list(entry.settled)),
    kind: textOf(entry.kind) || "exception",
    traced: trimmed("traced"),
    none: trimmed("none"),
    none_by: trimmed("none_by"),
    none_ruled: trimmed("none_ruled"),
    set_aside: trimmed("set_aside"),
  };
}

function slipState(entry: Fields): Record<string, string> {
  const status = textOf(entry.status) || "unreviewed";
  return {
    status,
    why: status === "unreviewed" ? "" : textOf(entry.why),
    cured_by: textOf(entry.cured_by),
    ruled: textOf(entry.ruled).trim(),
  };
}

function isSettled(entry: Fields, name: FindingList): boolean {
  const state = stateOf(entry, name);
  if (name === "slips") return state.status !== "unreviewed";
  return state.status !== "open" || state.settled !== "[]" || Boolean(state.traced || state.none || state.set_aside);
}

/** The first part of the settled state in which two entries differ. */
function firstChange(a: Fields, b: Fields, name: FindingList): string | undefined {
  const [one, other] = [stateOf(a, name), stateOf(b, name)];
  return Object.keys(one).find((key) => one[key] !== other[key]);
}

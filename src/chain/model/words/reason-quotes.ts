/**
 * Whether a reason given for a ruling quotes the deeds' own words. The agent rules on what deeds say, so words that it
 * wrote itself, or that nobody can vouch for, are no reason.
 */
import { isRecord } from "../../../base";
import { host } from "../../host";
import type { ChainDoc, Fields } from "../../types";
import { quotedParts } from "../research/searches";
import { list, textOf } from "../text";
import { skillGaps } from "./gap-tool";

const READ_AGAIN =
  "Have the deed's words read again (\"Read from the scanned images: <the words>\"), or quote the deed's own pages.";

/** Why a helper's line doesn't count, by what the tool found; the first that applies to the quote is said. */
const NOT_THE_HELPERS: readonly [codes: string[], because: string][] = [
  [
    ["hive-not-running"],
    "the hive that records the helpers' work isn't running, so nothing a helper filed counts until it runs",
  ],
  [["changed"], "that helper's filing was changed after it was filed"],
  [["no-card"], "the hive's own copy of that helper's card isn't here to show it"],
  [["not-as-run"], "when that helper's filing ended, the deed wasn't what its card files"],
  [["disowned"], "the chain no longer says that helper filed the deed, though the hive's record does"],
  [
    ["no-record", "under-way", "dropped", "refused", "bad-permit"],
    "the hive has no record of that helper's filing writing it",
  ],
];
const NEVER_ON_CARD = "the card that helper filed never had it";

/** Null when every quote stands in the deeds' words; else what is wrong. */
export function whyNamesDeedWords(
  why: unknown,
  doc: ChainDoc,
  lot: string,
  held: string,
  file?: string | null,
  options?: { notBy?: string },
): string | null {
  if (typeof why !== "string") return `the reason must be words (a string), not ${kindOf(why)}.`;
  const tool = skillGaps();
  if (!tool?.ownWords) return null;
  const quotes = quotedParts(why).filter((quote) => quote.split(/\s+/).filter(Boolean).length >= 3);
  if (quotes.length === 0) return null;

  const unnamed: Fields[] = [];
  const unsealed: Fields[] = [];
  const texts = tool.ownWords(file ?? null, doc, deedsRead(doc, lot, held), {
    text: envTextDirs(),
    notes: true,
    notBy: options?.notBy,
    unnamed,
    sealedOnly: true,
    unsealed,
  });
  const stands = (quote: string, among: readonly unknown[]) =>
    among.length > 0 && tool.quoteInTexts?.(among, quote) === true;
  const missing = quotes.find((quote) => !stands(quote, texts));
  if (missing === undefined) return null;
  return (
    notVouchedFor(missing, unnamed, unsealed, (among) => stands(missing, among)) ??
    `"${missing.slice(0, 80)}" isn't in the words of lot ${lot}'s deeds, of ${held} or of its line's deeds: quote them as the deed has them. A reader's note of a scan counts for what it says it read ("Read from the scanned images: <the words>"), written by a helper or the user, never by the one giving this reason.`
  );
}

/** The folders of the documents' filed text, where the agent's command line names them. */
export function envTextDirs(): string[] {
  const machine = host();
  return machine?.env.CORVANE_TEXT_DIRS?.split(machine.path.delimiter).filter(Boolean) ?? [];
}

/** The lot's deeds, the held deed and those of its line. */
function deedsRead(doc: ChainDoc, lot: string, held: string): string[] {
  const events = list(doc.events).filter(isRecord);
  const heldLine = events.find(({ id }) => id === held)?.line;
  const lines = [lot, heldLine].map(textOf);
  return events.filter(({ id, line }) => id === held || lines.includes(textOf(line))).map(({ id }) => id);
}

/** What is wrong with a quote that stands only in lines whose writer counts for nothing here. */
function notVouchedFor(
  quote: string,
  unnamed: readonly Fields[],
  unsealed: readonly Fields[],
  standsIn: (among: readonly Fields[]) => boolean,
): string | null {
  const words = `"${quote.slice(0, 80)}"`;
  const users = unnamed.filter(({ why }) => why === "user-unrecorded" || why === "user-saves-missing");
  if (standsIn(users)) {
    const whose = users.some(({ why }) => why === "user-saves-missing")
      ? "Corvane's record of what the user saved is missing on this server"
      : "Corvane never saved that line for the user";
    return `${words} is only in a note line the chain says the user wrote, but ${whose}, so it doesn't count. ${READ_AGAIN}`;
  }
  if (standsIn(unsealed)) {
    const marked = unsealed.some((entry) => textOf(entry.where).includes(" annotation ") && standsIn([entry]));
    const place = marked ? "a quote marked on" : "the page text beside";
    return `${words} is only in ${place} a deed a helper filed, which isn't the hive's own record of that deed, so it doesn't count as the deed's words: Merro itself can write it. Quote the deed's description as the helper filed it, or have a helper read the deed again.`;
  }
  const helpers = unnamed.filter((entry) => entry.why && !users.includes(entry) && standsIn([entry]));
  if (helpers.length > 0) {
    const found = NOT_THE_HELPERS.find(([codes]) => helpers.some(({ why }) => codes.includes(textOf(why))));
    const because = found?.[1] ?? NEVER_ON_CARD;
    return `${words} is only in a note line the chain says a helper wrote, but ${because}, so it isn't the helper's and doesn't count: a note counts as the deeds' words only when a helper's own filing wrote it, or the user. ${READ_AGAIN}`;
  }
  if (standsIn(unnamed)) {
    return `${words} is only in a note line whose writer the chain can't name (its history is missing or doesn't reach back to it), so it doesn't count: a note counts as the deeds' words only when it was written by a helper or the user, not by the one giving this reason. ${READ_AGAIN}`;
  }
  return null;
}

function kindOf(value: unknown): string {
  if (Array.isArray(value)) return "a list";
  return value === undefined ? "nothing" : typeof value;
}

/** Why a change isn't made: what it names was changed by somebody else. The words are the user's to read. */
import { diffPair } from "./word-diff";

const startAgain = (what: string) =>
  `so nothing was saved. The chain has been reloaded: look ${what} over, then make the change again.`;
const START_AGAIN = startAgain("it");
const TRY_AGAIN = "so nothing was saved. Look it over, then try again.";
const MARK_AGAIN = "the deed changed while you were working, so nothing was marked. Look it over, then mark it again.";
const THE_LOT = "Merro changed the lot you were changing while you were working:";

const start = (text: string, letters: number) => Array.from(text).slice(0, letters).join("");
const quoted = (text: string) => `"${start(text, 120)}"`;
const briefly = (quote: string) => (quote ? ` (${start(quote, 60)})` : "");

export const deedGone = (id: string, was: string) =>
  `Instrument ${id} isn't in the chain of title any more. Merro changed the chain of title while you were working, and your change no longer fits it (it was ${was}), ${START_AGAIN}`;

export function deedChanged(id: string, was: string, now: string, parts: readonly string[]): string {
  const what =
    was === now ? `${id}, ${[...new Set(parts)].join(", ") || "its details"}` : `${id} was ${was} and is now ${now}`;
  return `Merro changed the deed you were changing while you were working: ${what}, ${startAgain("the deed")}`;
}

export const lotGone = (title: string) =>
  `${title} isn't in the chain of title any more: it changed while you were working (Merro, or another window), ${START_AGAIN}`;

export const lotRenamed = (id: string, was: string, now: string) =>
  `${THE_LOT} lot ${id} was "${was}" and is now "${now}", ${START_AGAIN}`;

export const lotChanged = (title: string) => `${THE_LOT} ${title} no longer reads as it did, ${START_AGAIN}`;

export const lotDeedsChanged = (title: string) =>
  `Merro changed the deeds on ${title} while you were working, ${START_AGAIN}`;

export const nameMoved = (name: string) =>
  `Merro renamed the lots while you were working, so "${name}" no longer names the lot it named when you started, and nothing was saved. The chain has been reloaded: look it over, then make the change again.`;

export const exceptionGone = (event: string, words: string) =>
  `The exception you chose (${quoted(words)}) is no longer in ${event}: ${MARK_AGAIN}`;

export const exceptionBlank = (event: string) => `The exception you chose in ${event} has no words now: ${MARK_AGAIN}`;

export function exceptionReworded(words: string, wordsNow: string): string {
  const [was, now] = diffPair(words, wordsNow);
  return `The exception you chose now reads "${now}", not "${was}": ${MARK_AGAIN}`;
}

export const exceptionElsewhere = (chosen: string, words: string) =>
  `The exception you chose (${quoted(chosen)}) reads ${quoted(words)} in the chain of title as this page last had it: ${MARK_AGAIN}`;

export const noteGone = (verb: string, quote: string, event: string) =>
  `The annotation you meant to ${verb}${briefly(quote)} isn't on ${event} any more: the deed changed while you were working (Merro, or another window), ${TRY_AGAIN}`;

export const noteChanged = (verb: string, quote: string, event: string, quoteNow: string) =>
  `Merro changed the annotation you meant to ${verb}${briefly(quote)} on ${event} while you were working: it now reads "${start(quoteNow, 60) || "a marked area"}", ${TRY_AGAIN}`;

export const documentGone = (event: string) =>
  `The document you meant to remove isn't on ${event} any more: the deed changed while you were working, ${TRY_AGAIN}`;

export const documentChanged = (event: string) =>
  `Merro changed the document you meant to remove from ${event} while you were working, ${TRY_AGAIN}`;

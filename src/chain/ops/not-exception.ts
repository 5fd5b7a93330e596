/**
 * The owner's word that what a deed seems to except is no exception. The list the owner read may be older than the chain,
 * so a clause is marked only while it still reads as the owner saw it.
 */
import { isRecord } from "../../base";
import { SETTLE_COMMAND } from "../agentwords";
import { isPresent, list, listingText, sameClauseWords, textOf, wordCount } from "../model/text";
import type { ChainDoc, Change, EventRecord, ExceptionEntry, Fields, FieldsOf } from "../types";
import { draft, finish } from "./finish";
import { findEvent, ownEvent } from "./lookup";

const NO_WORDS = "Give the exception's words, as Corvane lists them.";
const LOOK_OVER = "nothing was marked. Look it over, then mark it again.";
const LONGEST_REASON = 400;
const LONGEST_CLAUSE = 600;

/**
 * Marks the clause in one deed and, through also, the same words in others. The marks go on one
 * draft, and a refusal at any deed throws before finish, so none is marked unless all are.
 */
export function notException(given: ChainDoc, fields: FieldsOf<"notException">): Change {
  if (fields.by !== "user") {
    throw new Error(
      `Only the owner marks an exception as no exception, in Corvane's own window (Edit › Exceptions…). Merro settles a clause with ${SETTLE_COMMAND}.`,
    );
  }
  const id = textOf(fields.event);
  // The deed named in event is dropped from also here, before the words are compared, so its
  // repeat is ignored, not refused.
  const also = list(fields.also).filter((mark) => isRecord(mark) && textOf(mark.event) !== id) as Fields[];
  if (also.length > 0 && fields.again === true) throw new Error("Mark each as an exception again by itself.");
  const other = also.find(({ words }) => sameClauseWords(words) !== sameClauseWords(fields.words));
  if (other) {
    throw new Error(`Only the same words are marked together: "${cut(other.words)}" isn't "${cut(fields.words)}".`);
  }
  const doc = draft(given);
  const event = instrumentOf(doc, id);
  if (fields.again === true) return markedAgain(given, doc, event, fields);

  const reason = listingText(fields.why).slice(0, LONGEST_REASON);
  // Counted after the spacing is evened out and the text is cut to its limit: "a rule" has two
  // words and is refused.
  if (wordCount(reason) < 3) {
    throw new Error("Say why it is no exception, in a few words (three at least): the report gives your reason.");
  }
  const { words } = mark(event, fields, reason);
  const marked = new Set([id]);
  for (const more of also) {
    const alsoId = textOf(more.event);
    // Looked up even for a repeat. A second mark for the same deed is then skipped, so each deed
    // counts once in the summary.
    const deed = instrumentOf(doc, alsoId);
    if (!marked.has(alsoId)) mark(deed, more, reason);
    marked.add(alsoId);
  }
  const summary =
    marked.size > 1
      ? `You marked "${cut(words)}" as no exception in ${marked.size} deeds (${[...marked].join(", ")}): ${reason}`
      : `You marked ${id}'s "${cut(words)}" as no exception: ${reason}`;
  return finish(doc, "not-exception", summary, "user");
}

/** The draft's own copy of the instrument. */
function instrumentOf(doc: ChainDoc, id: string): EventRecord {
  // Checked first so that the refusal says "No instrument"; eventOf, which ownEvent calls, would
  // say "No event".
  if (!findEvent(doc, id)) throw new Error(`No instrument "${id}".`);
  return ownEvent(doc, id);
}

function markedAgain(given: ChainDoc, doc: ChainDoc, event: EventRecord, fields: Fields): Change {
  const entry = entryMeant(event, fields);
  // Covers both a deed without the entry and an entry that bears no mark. The chain is returned as
  // given, not the draft, so no revision is added.
  if (!entry?.none && !entry?.none_by) {
    const summary = "It is read as an exception already: nothing changed.";
    return { doc: given, summary, warnings: [], unchanged: true };
  }
  delete entry.none;
  delete entry.none_by;
  delete entry.none_ruled;
  const summary = `You marked ${event.id}'s "${cut(entry.words)}" as an exception again`;
  return finish(doc, "not-exception", summary, "user");
}

/**
 * Reuses the entry the clause names, or adds one. An earlier none_ruled is removed, so the mark
 * rests on the owner's word alone.
 */
function mark(event: EventRecord, clause: Fields, reason: string): ExceptionEntry {
  const entry = entryMeant(event, clause) ?? newEntry(event, clause);
  entry.none = reason;
  entry.none_by = "user";
  delete entry.none_ruled;
  return entry;
}

function newEntry(event: EventRecord, clause: Fields): ExceptionEntry {
  // Reached only for a clause without seen words, as entryMeant throws when a seen entry isn't
  // found. A new entry needs text of two words or more.
  if (typeof clause.words !== "string" || wordCount(clause.words) < 2) throw new Error(NO_WORDS);
  const key = keyOf(clause);
  const entry: ExceptionEntry = {
    kind: clause.kind === "reservation" ? "reservation" : "exception",
    words: listingText(clause.words).slice(0, LONGEST_CLAUSE),
    status: "open",
    ...(key && { key }),
  };
  event.exceptions = [...list(event.exceptions), entry];
  return entry;
}

/** The entry the owner means, if the deed has one. `seen` is what the owner's list was read from. */
function entryMeant(event: EventRecord, clause: Fields): ExceptionEntry | undefined {
  const seen = isRecord(clause.seen) && clause.seen.had === true ? clause.seen : null;
  if (seen) checkSeen(clause.words, seen.words);
  // The shown words may be fuller than the entry's, so the search goes by the seen ones.
  const words = seen ? seen.words : clause.words;
  if (isPresent(words) && !isWords(words)) throw new Error(NO_WORDS);

  const entries = list(event.exceptions).filter(isRecord) as ExceptionEntry[];
  const key = keyOf(clause);
  const atKey = key ? entries.find((entry) => entry.key === key) : undefined;
  // The key finds the entry, but its words must still be equal to the letter, spacing included.
  // Without words, the key alone is enough.
  if (atKey && isPresent(words) && atKey.words !== words) {
    throw new Error(
      `The exception you chose now reads "${tidied(atKey.words)}", not "${tidied(words)}": the deed changed while you were working, so ${LOOK_OVER}`,
    );
  }
  // If no entry has the key, the exact words may still find one. Without seen, finding nothing is
  // no error here: mark then adds an entry, and markedAgain reports no change.
  const entry = atKey ?? (isPresent(words) ? entries.find((other) => other.words === words) : undefined);
  if (!entry && seen) {
    throw new Error(
      `The exception you chose ("${tidied(words)}") is no longer in ${event.id}: the deed changed while you were working, so ${LOOK_OVER}`,
    );
  }
  return entry;
}

/** The list may show more of the deed's words than the entry holds, never others. */
function checkSeen(shown: unknown, seen: unknown): void {
  if (!isWords(seen)) {
    throw new Error(
      `The exception you chose has no words in the chain of title as this page last had it, so ${LOOK_OVER}`,
    );
  }
  // The blanks around both make only whole words match: "the lot" is found in "excepting the lot"
  // but not in "the lots".
  if (` ${listingText(shown)} `.includes(` ${listingText(seen)} `)) return;
  throw new Error(
    `The exception you chose ("${tidied(shown)}") reads "${tidied(seen)}" in the chain of title as this page last had it: the deed changed while you were working, so ${LOOK_OVER}`,
  );
}

const isWords = (value: unknown) => typeof value === "string" && value.trim() !== "";
const keyOf = ({ key }: Fields) => (typeof key === "string" ? key.trim() : "");
const cut = (words: unknown) => textOf(words).slice(0, 80);
const tidied = (words: unknown) => cut(listingText(words));

/**
 * Changes that settle where lots meet, or hold it: a lot's land came from elsewhere, the records don't show it yet, or it
 * waits without holding other work up. Joining the lots is the long one, in its own file.
 */
import { isRecord } from "../../../base";
import { CHAIN_COMMAND } from "../../agentwords";
import { dateKey } from "../../model/dates";
import {
  asideNow,
  deedsSeen,
  dropParked,
  dropSettledParks,
  linesRelated,
  lotPairs,
  parkedNow,
} from "../../model/meetings/meetings";
import { lotTitle } from "../../model/owners/owners";
import { isGiven, list, listingText, textOf, wordCount } from "../../model/text";
import {
  isRuledOut,
  ownRecitalsOf,
  parkedPrefix,
  RULED_OUT,
  ruledOutKey,
  ruledOutKeyIn,
  whyNamesDeedWords,
} from "../../model/words/notes";
import type { ChainDoc, Change, EventRecord, FieldsOf, MeetingFields } from "../../types";
import { noteAdded } from "../amend";
import { draft, finish, writerOf } from "../finish";
import { eventOf, eventsOn, ownEvent, ownLine } from "../lookup";

export { join } from "./join";

/** Sets which line a lot splits from, and at which deed. */
export function rebase(given: ChainDoc, { id, onto, at, by }: FieldsOf<"rebase">): Change {
  // The edits go into a draft while `given` keeps the old state, which the step that drops parks
  // still needs.
  const doc = draft(given);
  const line = ownLine(doc, id);
  // Read before `from` is overwritten below, because the summary tells what the line split from
  // until now.
  const was = textOf(line.from) || "a root";
  // A deed makes sense only with the line it is on. With onto A, a1 passes, while b1 is refused
  // because it is on line B.
  if (isGiven(at)) {
    if (!isGiven(onto)) throw new Error("--at names the deed on the line it splits from: give --onto <line> too.");
    const event = eventOf(doc, at);
    if (event.line !== onto) {
      throw new Error(
        `${at} is on line ${event.line}, not ${onto}: --at is the deed on the line the lot splits from that conveyed it.`,
      );
    }
    // Without a new deed the old one is deleted, or the line would go on pointing at a deed of the
    // line it split from before.
    line.at = String(at);
  } else delete line.at;
  line.from = isGiven(onto) ? onto : null;
  // The pairs come from `given`, as the lots stood before the change, and the parks are dropped
  // from the draft. Rebasing B onto A at a1 so takes the "Meeting parked" note off b1.
  dropSettledParks(doc, lotPairs(given, [line.id]));
  const place = isGiven(onto) ? `${onto}${isGiven(at) ? ` at ${at}` : ""}` : "nothing (a root)";
  return finish(doc, "rebase", `Line ${id} now splits from ${place} (was ${was})`, by);
}

/** Notes that a lot didn't come from the land of a deed on another lot. */
export function ruleOut(given: ChainDoc, fields: FieldsOf<"ruleOut">): Change {
  const { why, despite_recital: despite, by } = fields;
  const { lot, held_by } = meetingOf(fields, "--rule-out needs --lot <line> and --held-by <event>.");
  // A value such as `why: true` gets a message of its own here, before it is read as text.
  if ([why, despite].some((words) => isGiven(words) && typeof words !== "string")) {
    throw new Error('--why and --despite-recital are words: give each as a string ("...").');
  }
  // Runs of white space become one space, so "other\n  land" is noted as "other land", and a
  // reason of blanks counts as none.
  const reason = listingText(why);
  if (!reason) {
    throw new Error('Say why it is ruled out (--why "..."): the words that show the lot came from other land.');
  }
  // From here to the draft all checks read `given`, so a refused ruling has changed nothing.
  const held = eventOf(given, held_by);
  const first = firstDeed(given, lot);
  const override = listingText(despite);
  // With skip_recital_check the lot's recitals aren't looked at, but words given for
  // despite_recital still go into the note.
  if (!fields.skip_recital_check) refuseOwnRecital(given, lot, held, override, fields);

  const doc = draft(given);
  // The park note must go before the ruling is written, or the deed would say both that the
  // meeting is open and that it is settled. A meeting that was never parked is fine: the result
  // isn't looked at.
  dropParked(doc, lot, held);
  // Stays an empty string when there is no override, so the note then ends after the reason.
  const despiteWords = override && `; despite its own recital: ${override}`;
  // For a1 with the reason "other land" and the override "a slip" this gives "Meeting ruled out:
  // Book 100 Page 1 (other land; despite its own recital: a slip)".
  addNote(doc, first, `${RULED_OUT}${ruledOutKeyIn(given, held)} (${reason}${despiteWords})`);
  const summary = `${lotTitle(lot)} wasn't carved out of the land held by ${held_by}: noted on ${first.id}`;
  return finish(doc, "rule out", summary, by);
}

/** A lot's own deeds may say that its land came by the held deed: only their own words speak against that. */
function refuseOwnRecital(
  doc: ChainDoc,
  lot: string,
  held: EventRecord,
  override: string,
  fields: FieldsOf<"ruleOut">,
): void {
  const file = textOf(fields.file) || null;
  // One recital is enough to refuse, so just the first is used.
  const [recital] = ownRecitalsOf(doc, lot, held.id, file);
  if (!recital) return;
  if (override) {
    // An override isn't accepted merely for being there. What comes back says what it lacks and
    // ends the message; an empty answer lets the ruling go on.
    const missing = whyNamesDeedWords(override, doc, lot, held.id, file, { notBy: writerOf(fields.by) });
    if (!missing) return;
    throw new Error(`Say which words of the deeds show the recited deed is other land (--despite-recital): ${missing}`);
  }
  // At most 160 characters of the deed's words go into the message.
  const quote = listingText(recital.quote).slice(0, 160);
  const join = `${CHAIN_COMMAND} join ${file ?? "<file>"} --event ${held.id} --lines ${lot}`;
  throw new Error(
    `${lotTitle(lot)}'s own deed ${recital.event} recites ${ruledOutKey(held)} as where its land came from ("${quote}", its ${recital.where}). By its own words the land is ${held.id}'s: join it (${join}). If the recited deed is of other land all the same, say why: --despite-recital "<why>".`,
  );
}

/** Holds a meeting until a deed on either lot changes. */
export function park(given: ChainDoc, fields: FieldsOf<"park">): Change {
  const { lot, held_by } = meetingOf(fields, "--park needs --lot <line> and --held-by <event>.");
  // Both are put on one line, as they go into a single note line as well as the log.
  const [why, needs] = [fields.why, fields.needs].map(listingText) as [string, string];
  if (!why) throw new Error('Say why neither a join nor a rule-out is shown yet (--why "...").');
  if (!needs) throw new Error('Say what would settle it (--needs "<the read or search>").');
  const held = eventOf(given, held_by);
  const first = firstDeed(given, lot);
  refuseRuledOut(given, lot, held);
  // One value for the state of all deeds on both lots. It is compared with earlier parks first,
  // then logged with this one, so that a later park can tell whether anything changed.
  const seen = deedsSeen(given, [lot, held.line]);
  refuseSameQuestion(given, lot, held, seen, listingText(fields.seen));

  const doc = draft(given);
  // Parking a meeting that is parked already replaces its note instead of adding a second one.
  dropParked(doc, lot, held);
  addNote(doc, first, `${parkedPrefix(held, given)} (open: ${why}; waiting on: ${needs})`);
  const summary = `Where lot ${lot} meets ${held_by} is set aside until something new: ${needs}`;
  return finish(doc, "park", summary, fields.by, { park: { lot, held_by, why, needs, seen } });
}

/** A question about deeds that have changed is an old one; one reopened with nothing new must be settled. */
function refuseSameQuestion(doc: ChainDoc, lot: string, held: EventRecord, seen: string, asked: string): void {
  const lots = `lots ${lot} and ${held.line}`;
  // Without a `seen` from the caller this check is passed over. With one, it must match the deeds
  // as they are now.
  if (asked && asked !== seen) {
    throw new Error(
      `The deeds on ${lots} have changed since this was asked (--seen ${asked}, now ${seen}): read what changed, then settle it, or ask the decider again with the meeting as \`meetings\` lists it now.`,
    );
  }
  // The newest park of this very pair counts. Log entries whose `park` isn't a record are passed
  // over.
  const last = list(doc.revisions).findLast(
    (revision) => isRecord(revision?.park) && textOf(revision.park.lot) === lot && revision.park.held_by === held.id,
  );
  // A park goes ahead if there was none before, if the deeds have changed since, or if the meeting
  // is still parked. What remains is a park that was reopened with the same deeds: parked in
  // revision 2, reopened in 3, and asked for again.
  if (!last || last.park!.seen !== seen || parkedNow(doc, lot, held.id)) return;
  throw new Error(
    `Nothing new on ${lots} since revision ${last.rev}, when this meeting was set aside and then reopened: settle it (join, or rule it out with the words that show it), or carry on with other work until a deed changes.`,
  );
}

/** Keeps a meeting open, but lets other work go on. Only the log tells of it. */
export function setAside(given: ChainDoc, fields: FieldsOf<"setAside">): Change {
  const { lot, held_by } = meetingOf(
    fields,
    "--set-aside needs --lot <the line> and --held-by <the deed on the other line> (a recital link: --lot <the citing line> --held-by <the cited deed>).",
  );
  if (isGiven(fields.needs) && typeof fields.needs !== "string") {
    throw new Error('--needs is words: give it as a string ("...").');
  }
  const needs = listingText(fields.needs);
  // Three words are the least: "read the plan" passes, "read it -" doesn't.
  if (wordCount(needs) < 3) {
    throw new Error(
      'Say what would settle it, in a few words (--needs "<the deed to read, the search, or the ruling>").',
    );
  }
  const held = eventOf(given, held_by);
  // Called just for its refusal of a lot without deeds; the deed itself isn't needed, since no
  // note is written.
  firstDeed(given, lot);
  // If B already splits from A, there is no open meeting between B and a1 to hold.
  if (linesRelated(given, lot, held.line)) {
    throw new Error(`${lotTitle(lot)} and ${held_by}'s line ${held.line} are one title already: nothing to set aside.`);
  }
  refuseRuledOut(given, lot, held);
  const meeting = `Where lot ${lot} meets ${held_by}`;
  // A parked meeting is refused, while one that was set aside before gets the mild answer below.
  if (parkedNow(given, lot, held.id)) {
    throw new Error(`${meeting} is set aside already until something new (parked).`);
  }
  const already = asideNow(given, lot, held.id);
  if (already) {
    const summary = `${meeting} is set aside already (revision ${already.rev}), waiting on: ${already.waiting_on}. Nothing changed.`;
    // Hands back the given document itself, without a draft or finish, so repeating the call
    // doesn't lengthen the log. The new words in `needs` are not kept.
    return { doc: given, summary, warnings: [], unchanged: true };
  }
  const summary = `${meeting} is set aside, still open, until ${needs}: it no longer holds a new line`;
  const seen = deedsSeen(given, [lot, held.line]);
  // The words and the state of the deeds go into the log entry; the notes on the deeds stay as
  // they were.
  return finish(draft(given), "set aside", summary, fields.by, { set_aside: { lot, held_by, needs, seen } });
}

/** Opens a parked meeting again. */
export function reopenMeeting(given: ChainDoc, fields: FieldsOf<"reopenMeeting">): Change {
  const { lot, held_by } = meetingOf(fields, "--reopen needs --lot <line> and --held-by <event>.");
  const held = eventOf(given, held_by);
  const doc = draft(given);
  // Drops the note from the draft and tells by its result whether there was one. On a refusal the
  // draft is simply left behind.
  if (!dropParked(doc, lot, held)) throw new Error(`Where lot ${lot} meets ${held_by} isn't set aside.`);
  // A reason is optional here, and one that isn't a string is ignored, not refused as in ruleOut.
  const why = typeof fields.why === "string" ? listingText(fields.why) : "";
  const summary = `Where lot ${lot} meets ${held_by} is open again${why && `: ${why}`}`;
  return finish(doc, "reopen", summary, fields.by, { unpark: { lot, held_by }, notes_only: true });
}

/**
 * Checks and tidies the two names that make up a meeting, so its callers compare clean ids. Blank
 * words and values such as `held_by: true` count as not given, and the error is the caller's own
 * text, which names its flag.
 */
function meetingOf(fields: MeetingFields, needed: string): MeetingFields {
  const [lot, held_by] = [listingText(fields.lot), listingText(fields.held_by)];
  if (!lot || !held_by) throw new Error(needed);
  return { lot, held_by };
}

/** The lot's oldest deed; one without a date may be older than all others. */
function firstDeed(doc: ChainDoc, lot: string): EventRecord {
  const deeds = eventsOn(doc, lot);
  // Must come before the reduce below, which has no starting value and would fail on an empty
  // list.
  if (deeds.length === 0) throw new Error(`Lot "${lot}" has no deed.`);
  // No readable date gives 0, which sorts before any real date.
  const keyOf = ({ date }: EventRecord) => dateKey(date) || 0;
  // The strict comparison keeps the earlier one in the list when two keys are equal, as with two
  // undated deeds. For deeds of 1920 and 1925 it picks the one of 1920.
  return deeds.reduce((first, deed) => (keyOf(deed) < keyOf(first) ? deed : first));
}

function refuseRuledOut(doc: ChainDoc, lot: string, held: EventRecord): void {
  // Looks through all the lot's deeds, because a ruling may stand on another deed than the oldest.
  if (!eventsOn(doc, lot).some((deed) => isRuledOut(deed, held))) return;
  throw new Error(`${lotTitle(lot)} ruled this meeting out already: it is settled, nothing to set aside.`);
}

function addNote(doc: ChainDoc, { id }: EventRecord, line: string): void {
  // The deed passed in may come from `given`, so it is looked up again by id in the draft, and
  // that one is changed.
  const deed = ownEvent(doc, id);
  deed.notes = noteAdded(deed.notes, line);
}

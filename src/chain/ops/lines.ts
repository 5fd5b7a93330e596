/** Changes to the chain's lots. */
import { isRecord } from "../../base";
import { lineUses } from "../model/map/line-uses";
import { membersKey } from "../model/owners/owners";
import { LOT_SIDE_SOURCES, lotSideProblem, lotSideStreet } from "../model/places/lot-sides";
import { lineTieOf } from "../model/places/streets";
import { isGiven, isOneOf, isPresent, list, normWords, textOf } from "../model/text";
import type { ChainDoc, Change, ChangeOptions, FieldsOf, LineRecord, LotSide } from "../types";
import { noteAdded } from "./amend";
import { draft, finish } from "./finish";
import { findLine, lineOf, ownLine } from "./lookup";
import { placeLine } from "./new-records";
import { addedText, settlingNote } from "./note-lines";
import { sideWarnings } from "./placing/side-warnings";
import { targetLines, targetText } from "./target";

/**
 * Refuses an id already in use before a draft is made, then builds the record and lets placeLine
 * put it into the list, at the place `before` or `after` names. An empty name becomes the id, and
 * a lot given no `from` is a root.
 */
export function lineAdd(given: ChainDoc, fields: FieldsOf<"lineAdd">): Change {
  const { id, name, from, by } = fields;
  if (findLine(given, id)) throw new Error(`Line "${id}" already exists.`);
  const doc = draft(given);
  const line: LineRecord = { id, name: textOf(name) || id, from: isGiven(from) ? from : null };
  const tie = lineTieOf(fields);
  if (tie) line.tie = tie;
  placeLine(doc, line, fields);
  return finish(doc, "line add", `Added line ${id}`, by);
}

/**
 * Adds to a lot's notes or replaces them all; exactly one of the two must be given. An empty
 * `notes` counts as given and clears them.
 */
export function lineNote(given: ChainDoc, { id, add_note: added, notes: whole, by }: FieldsOf<"lineNote">): Change {
  const doc = draft(given);
  const line = ownLine(doc, id);
  const [adds, replaces] = [isPresent(added), isPresent(whole)];
  if (adds && replaces) throw new Error("Give --add-note or --notes, not both.");
  if (!adds && !replaces) {
    throw new Error('line note needs --add-note "..." (or --notes "..." to replace them all).');
  }
  const notes = adds ? noteAdded(line.notes, added) : textOf(whole).trim();
  // Just the words that are new count for the log entry below, so a replacement is compared with
  // the old notes. This must come before line.notes is overwritten.
  const news = adds ? textOf(added) : addedText(line.notes, notes);
  if (notes) line.notes = notes;
  else delete line.notes;
  const said = adds ? textOf(added).trim() : notes || "(notes cleared)";
  // A note that settles something, such as "Meeting ruled out: Book 1 Page 2 (why)", leaves the
  // mark off; for other notes the log says that only notes changed.
  const extra = settlingNote(news) ? {} : { notes_only: true };
  return finish(doc, "line note", `Noted on line ${id}: ${said}`, by, extra);
}

/** Records on which side of a street a lot lies. The last word on a street stands. */
export function lineSide(given: ChainDoc, fields: FieldsOf<"lineSide">): Change {
  const doc = draft(given);
  const line = ownLine(doc, fields.id);
  // Put in lower case before the check, so "GIS" is accepted and stored as "gis".
  const source = textOf(fields.source).trim().toLowerCase();
  if (!isOneOf(LOT_SIDE_SOURCES, source)) {
    throw new Error('Say where the lot\'s side was read: --source gis, --source "tax map" or --source card.');
  }
  const street = textOf(fields.street).trim();
  const side = { street, side: textOf(fields.side).trim().toLowerCase(), source } as LotSide;
  const problem = lotSideProblem(side);
  // The ending about being ignored is cut off, because here the side is refused.
  if (problem) throw new Error(problem.replace(/; it is ignored\.$/, "."));
  // At most 300 characters are kept, and an empty quote leaves no field behind.
  const quote = textOf(fields.quote).trim().slice(0, 300);
  if (quote) side.quote = quote;
  side.at = new Date().toISOString();

  const key = lotSideStreet(street);
  // Streets are compared by key, so "Elm Rd." takes the place of "Elm Road". The entry for the
  // same street is left out and the new one added last; sides of other streets stay.
  line.sides = [...list(line.sides).filter((other) => lotSideStreet(other?.street) !== key), side];
  const summary = `Recorded lot ${line.id} on the ${side.side} side of ${street} (${source})`;
  const change = finish(doc, "line side", summary, fields.by);
  // Read from the draft with the new side in it, and added to the warnings finish gave. They don't
  // stop the change.
  change.warnings.push(...sideWarnings(doc, line.id));
  return change;
}

/** Gives a lot another name. The job's target goes with its lot. */
export function lineRename(given: ChainDoc, { id, name, by }: FieldsOf<"lineRename">, options?: ChangeOptions): Change {
  const doc = draft(given);
  const line = ownLine(doc, id);
  if (typeof name !== "string" || !name.trim()) throw new Error("line rename needs the new --name.");
  // Kept before the name is overwritten: the summary needs it, and so does the test of whether the
  // target meant this lot.
  const old = textOf(line.name) || line.id;
  line.name = name.trim();
  let summary = `Renamed line ${line.id} from "${old}" to "${line.name}"`;
  // Looked up in `given`, where the lot still has its old name.
  const target = targetLines(given, options);
  // Its words may name the lots next door too, until each has a number of its own.
  const isTarget = target.length === 1 || [old, line.id].some((called) => isWithin(called, given.target));
  // The target moves only if it named this lot, if that was its one lot or the old name or id
  // stands within its words, and if the new name no longer fits it. Going from "Map 1 Lot 2" to
  // "Map 1, Lot 2" still fits, so nothing moves.
  if (target.includes(line.id) && isTarget && !targetLines(doc, options).includes(line.id)) {
    doc.target = targetText(line.name);
    // The new target is tried out on the draft, so it has to be set first. If it names no lot,
    // another lot or several, the id is used instead.
    const named = targetLines(doc, options);
    if (named.length !== 1 || named[0] !== line.id) doc.target = line.id;
    summary += `; the job's target goes with it: ${doc.target} (was ${targetText(given.target)})`;
  }
  return finish(doc, "line rename", summary, by);
}

/** "Map 3 Lot 17" is within "Map 3 Lot 17, Dover"; "Map 3 Lot 17 back land" isn't. */
const isWithin = (called: unknown, target: unknown) => ` ${normWords(target)} `.includes(` ${normWords(called)} `);

/** Names lots as they stand joined. Each keeps its own name. */
export function lotName(given: ChainDoc, { members: lots, name: called, by }: FieldsOf<"lotName">): Change {
  const doc = draft(given);
  // Repeats are dropped before counting, so A given twice is one lot and is refused.
  const members = [...new Set(list(lots).map(textOf))];
  if (members.length < 2) {
    throw new Error("lot-name needs two or more --members (the lots as they stand joined).");
  }
  const names = members.map((member) => textOf(lineOf(doc, member).name) || member).join("/");
  const name = typeof called === "string" ? called.trim() : "";
  const key = membersKey(members);
  // Takes out the entry for the same lots, whatever their order, so they never get two names.
  // Entries that aren't records are left as they are.
  const kept = list(doc.lot_names).filter((entry) => !isRecord(entry) || membersKey(list(entry.members)) !== key);
  // Sorted in the file, while the summary keeps the caller's order. With a blank name nothing is
  // added, which takes the name off.
  if (name) kept.push({ members: members.toSorted(), name });
  if (kept.length > 0) doc.lot_names = kept;
  else delete doc.lot_names;
  const summary = name
    ? `Named lots ${members.join(", ")} together "${name}"`
    : `Took the name off lots ${members.join(", ")} together (${names})`;
  return finish(doc, "lot name", summary, by);
}

/** Moves a lot in the file's order, in which lots are drawn. */
export function lineMove(given: ChainDoc, fields: FieldsOf<"lineMove">): Change {
  const doc = draft(given);
  const line = ownLine(doc, fields.id);
  // Has to come out before it is placed again, or it would be in the list twice.
  doc.lines = doc.lines.filter((other) => other !== line);
  placeLine(doc, line, fields);
  const { before, after, by } = fields;
  const where = before ? `above ${before}` : after ? `below ${after}` : "to the end";
  return finish(doc, "line move", `Moved line ${line.id} ${where}`, by);
}

/** Ends a lot that stopped existing without merging, or takes its end back. */
export function lineEnd(given: ChainDoc, { id, date, reason, reopen, by }: FieldsOf<"lineEnd">): Change {
  const doc = draft(given);
  const line = ownLine(doc, id);
  const because = isPresent(reason);
  // A null or empty date takes the end back, while an undefined one means that no date was given.
  // `reopen` wins over a date given with it.
  if (date === null || date === "" || reopen) {
    delete line.ended;
    return finish(doc, "line end", `Line ${id} no longer ended`, by);
  }
  if (date !== undefined) {
    const old = isRecord(line.ended) ? line.ended : null;
    // Starts from the old end, so its other fields stay, and so does its reason unless a new one
    // is given.
    line.ended = { ...old, date: String(date), reason: because ? String(reason) : textOf(old?.reason) };
    return finish(doc, "line end", `Ended line ${id} on ${date}`, by);
  }
  // A reason alone is taken only for a lot that has already ended; otherwise the call fails below
  // for want of a date.
  if (isRecord(line.ended) && because) {
    line.ended.reason = String(reason);
    return finish(doc, "line end", `Line ${id} ended: ${reason}`, by);
  }
  throw new Error("line end needs --date (or --reopen to take an end back).");
}

/** Removes a lot that holds nothing, and that nothing names. */
export function lineRemove(given: ChainDoc, fields: FieldsOf<"lineRemove">, options?: ChangeOptions): Change {
  const doc = draft(given);
  const line = ownLine(doc, fields.id);
  const { id } = line;
  const name = textOf(line.name);
  const called = `${id}${name && name !== id ? ` ("${name}")` : ""}`;
  const uses = lineUses(doc, id, fields.map, fields.map_name);
  // Comes before the check for emptiness, so a writer other than the owner is told about the
  // target first. The owner passes here but must still meet the check below.
  if (fields.by !== "user" && targetLines(given, options).includes(id)) {
    throw new Error(
      `Line ${called} is the lot the job's target names (${given.target}), so it was not removed: the target is the owner's, and only the owner removes its line or moves it (Edit › Target lot… in Corvane).`,
    );
  }
  if (uses.length > 0) {
    // Names at most six uses: with eight, the message lists six and ends in "; and 2 more".
    const more = uses.length > 6 ? `; and ${uses.length - 6} more` : "";
    throw new Error(`Line ${called} isn't empty, so it was not removed: ${uses.slice(0, 6).join("; ")}${more}.`);
  }
  doc.lines = doc.lines.filter((other) => other !== line);
  if (doc.lot_names) {
    // A name for joined lots goes as a whole when one of its lots is removed, even if two or more
    // would be left.
    doc.lot_names = list(doc.lot_names).filter((entry) => !list(entry?.members).includes(id));
    if (doc.lot_names.length === 0) delete doc.lot_names;
  }
  return finish(doc, "line remove", `Removed empty line ${called}`, fields.by);
}

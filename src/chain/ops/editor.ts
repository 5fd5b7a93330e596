/**
 * Everything that changes a chain. The view-only edition is built without it: a module that exports nothing stands in
 * its place, so no other file of this folder may import from here.
 */
import { noteKey } from "../hash";
import type { NewChain, Operation, Operations } from "../types";
import { amend } from "./amend";
import { attach, detach } from "./documents";
import { eventFrom } from "./fields";
import { exceptionTaken, oldestDeedOn, originProblem } from "./filing/filing";
import { afterChange } from "./finish";
import { fromJson, isOn, names, type Readers, read, words } from "./given";
import { add, init, merge, order, remove, split, target } from "./instruments";
import { join, park, rebase, reopenMeeting, ruleOut, setAside } from "./joining/meetings";
import { lineAdd, lineEnd, lineMove, lineNote, lineRemove, lineRename, lineSide, lotName } from "./lines";
import { FILING_WAIT_MS, withLock } from "./lock";
import { annotate, unannotate } from "./marking";
import { notException } from "./not-exception";
import { notesProgress, noteWords } from "./note-lines";
import { stampNoteAuthors } from "./note-writers";
import { markCurrent, record } from "./records";
import { revert } from "./revert";
import { annotationSig } from "./seen";
import { aside, asideAttach, asideFile, unaside } from "./side-notes";
import { splitsMoved } from "./split-date";
import { targetLinesHere, targetLotCount } from "./target";

const MEETING = { lot: words, held_by: words };
const INSTRUMENT = { shares: fromJson, interest: fromJson, instrument: fromJson, old_style: fromJson };
const DOCUMENT = { document: fromJson };

/**
 * Every change to a chain, in the order they are offered. Here an agent's JSON and its command lines come in: behind an
 * operation stands what of its fields they may give otherwise than it takes them.
 */
export const ops: Operations & NewChain = {
  init: (fields) => init(read(fields, { target: words })),
  target: finished(target, { target: words }),
  notException: finished(notException),
  add: finished(add, { ...INSTRUMENT, merges: names }),
  split: finished(split, INSTRUMENT),
  merge: finished(merge, { ...INSTRUMENT, event: words }),
  amend: finished(amend, { ...INSTRUMENT, add_note: words, clear: names }),
  order: finished(order),
  remove: finished(remove),
  aside: finished(aside, { why: words, about: words }),
  unaside: finished(unaside),
  asideFile: finished(asideFile, { ...INSTRUMENT, why: words }),
  asideAttach: finished(asideAttach, DOCUMENT),
  lineAdd: finished(lineAdd),
  lineNote: finished(lineNote, { add_note: words }),
  lineSide: finished(lineSide),
  lineRename: finished(lineRename),
  lotName: finished(lotName, { members: names }),
  record: finished(record),
  markCurrent: finished(markCurrent),
  lineMove: finished(lineMove),
  lineEnd: finished(lineEnd, { reopen: isOn }),
  lineRemove: finished(lineRemove),
  attach: finished(attach, DOCUMENT),
  detach: finished(detach),
  annotate: finished(annotate, { annotation: fromJson }),
  unannotate: finished(unannotate),
  revert,
  rebase: followed(rebase),
  ruleOut: finished(ruleOut, MEETING),
  park: finished(park, { ...MEETING, why: words, needs: words, seen: words }),
  setAside: finished(setAside, MEETING),
  reopenMeeting: finished(reopenMeeting, MEETING),
  join: followed(join, { lines: (value) => names(words(value)), parent: words, name: words }),
};

export const editorMembers = {
  withLock,
  annotationSig,
  FILING_WAIT_MS,
  noteWords,
  notesProgress,
  noteKey,
  stampNoteAuthors,
  eventFrom,
  exceptionTaken,
  targetLotCount,
  targetLinesHere,
  originProblem,
  oldestDeedOn,
};

/** An operation as it is offered: with what follows every change. A new chain and a reverted one stay as they are. */
function followed<Fields extends object>(
  operation: Operation<Fields>,
  readers: Readers<Fields> = {},
): Operation<Fields> {
  return (doc, given, options) => afterChange(doc, operation(doc, read(given, readers), options));
}

/** Asks, too, whether a lot's split was meant to move by it. */
function finished<Fields extends object>(operation: Operation<Fields>, readers?: Readers<Fields>): Operation<Fields> {
  const change = followed(operation, readers);
  return (doc, fields, options) => {
    const made = change(doc, fields, options);
    return { ...made, warnings: [...made.warnings, ...splitsMoved(doc, made.doc)] };
  };
}

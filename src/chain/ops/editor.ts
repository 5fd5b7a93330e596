/**
 * Everything that changes a chain. The view-only edition is built without it: a module that exports nothing stands in
 * its place, so no other file of this folder may import from here.
 */
import { annotate, attach, detach, revert, unannotate } from "./documents";
import { annotationSig, eventFrom, targetLinesHere, targetLotCount } from "./fields";
import { exceptionTaken, oldestDeedOn, originProblem } from "./filing";
import { FILING_WAIT_MS, noteKey, notesProgress, noteWords, stampNoteAuthors, withLock } from "./finish";
import { add, amend, init, merge, order, remove, split, target } from "./instruments";
import {
  lineAdd,
  lineEnd,
  lineMove,
  lineNote,
  lineRemove,
  lineRename,
  lineSide,
  lotName,
  markCurrent,
  record,
} from "./lines";
import { join, park, rebase, reopenMeeting, ruleOut, setAside } from "./meetings";
import { notException } from "./notexception";
import { aside, asideAttach, asideFile, unaside } from "./sidenotes";

export const ops = {
  init,
  target,
  notException,
  add,
  split,
  merge,
  amend,
  order,
  remove,
  aside,
  unaside,
  asideFile,
  asideAttach,
  lineAdd,
  lineNote,
  lineSide,
  lineRename,
  lotName,
  record,
  markCurrent,
  lineMove,
  lineEnd,
  lineRemove,
  attach,
  detach,
  annotate,
  unannotate,
  revert,
  rebase,
  ruleOut,
  park,
  setAside,
  reopenMeeting,
  join,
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

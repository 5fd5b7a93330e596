/** How every change ends: checked as a whole, numbered and logged. */
import { formatOf, isNewerFormat, MAJOR, minorNeeded } from "../model/document";
import { build } from "../model/graph";
import type { ChainDoc, ChainGraph, Change, Fields, Issue } from "../types";
import { stampNoteAuthors } from "./note-writers";
import { tagNewPageMates } from "./page-tags";

/**
 * What the agent's gap tool passes as `__settling` when it settles a finding or files a record. It counts by identity
 * alone, so no form, JSON text or command line can bring it.
 */
export const SETTLE_WRITE: Readonly<{ settle: true }> = Object.freeze({ settle: true });

export const isSettling = (fields: Fields): boolean => fields.__settling === SETTLE_WRITE;

/**
 * The document for an operation to change: its own down to the lists of lots and instruments, whose records it shares
 * with the one given. A record to be changed is copied first (`ownEvent`, `ownLine`). Copying a large chain whole takes
 * several times as long as checking it.
 */
export function draft(doc: ChainDoc): ChainDoc {
  if (!Array.isArray(doc.lines) || !Array.isArray(doc.events)) {
    refuseNewerFormat(doc); // A newer chain may well keep its lots otherwise.
    refuseErrors(build(doc).issues);
  }
  return { ...doc, lines: [...doc.lines], events: [...doc.events] };
}

/** Raises the file's minor version, so that an older Corvane never drops what it doesn't know. Never lowers it. */
export function raiseMinor(doc: ChainDoc, minor: number): void {
  const format = formatOf(doc.chain);
  if (format?.major === MAJOR && format.minor < minor) doc.chain = `${MAJOR}.${minor}`;
}

/** Who a change is credited to. */
export const writerOf = (by: unknown): string => (by ? String(by) : "merro");

/** Refuses what may not be written; else numbers and logs the change. `doc` is the operation's own copy. */
export function finish(doc: ChainDoc, op: string, summary: string, by?: unknown, extra?: Fields): Change {
  refuseNewerFormat(doc);
  return finishBuilt(build(doc), op, summary, by, extra);
}

/** `finish` for an operation that needed the changed chain's graph anyway: on a large chain, building is most of the work. */
export function finishBuilt(graph: ChainGraph, op: string, summary: string, by?: unknown, extra?: Fields): Change {
  const { doc, issues } = graph;
  refuseNewerFormat(doc);
  refuseErrors(issues);

  raiseMinor(doc, minorNeeded(doc));
  doc.rev = (doc.rev ?? 0) + 1;
  const revision = { rev: doc.rev, at: new Date().toISOString(), by: writerOf(by), op, summary, ...extra };
  doc.revisions = [...(doc.revisions ?? []), revision];
  return { doc, summary, warnings: issues.filter((issue) => issue.level === "warning") };
}

export function refuseNewerFormat(doc: ChainDoc): void {
  if (!isNewerFormat(doc)) return;
  throw new Error(
    `This chain of title was made by a newer version of Corvane (format ${doc.chain}). Update Corvane to change it; this version can only read it.`,
  );
}

function refuseErrors(issues: readonly Issue[]): void {
  const errors = issues.filter((issue) => issue.level === "error");
  if (errors.length > 0) throw new Error(`Refused, the result would be invalid: ${errors.map(issueText).join(" | ")}`);
}

const issueText = ({ ref, message }: Issue) => (ref ? `${ref}: ${message}` : message);

/**
 * What follows every operation on a chain that stood before: notes keep naming the deed they were written about, and
 * each line its writer. An operation that runs another gets this twice, to the same result.
 */
export function afterChange(before: ChainDoc, change: Change): Change {
  const after = change.doc;
  if (after && after !== before && Array.isArray(before?.events)) {
    tagNewPageMates(before, after);
    stampNoteAuthors(before, after, after.revisions?.at(-1)?.by);
  }
  return change;
}

/**
 * Prunes a chain of title to the title that its project is about: the target lot, the lots it split from or into, and
 * those merged or named together with it. What goes is counted, and nothing that stays names it.
 */
import { listOf } from "../../base";
import { isRecord, type Json } from "../project/json";
import type { LeftOut } from "../types";
import { partiesOf, partyTest } from "./parties";
import { recordOf, records } from "./records";
import { targetLinesOf } from "./target";

export interface FinishedChain {
  doc: Json;
  keptEvents: Set<string>;
  left: LeftOut;
  /** Ids of the map's lines that only deeds left out drew. */
  theirLines: Set<string>;
}

const identified = (value: unknown): Json[] => records(value).filter(({ id }) => typeof id === "string");

export function finishedChain(chain: Json): FinishedChain {
  const doc: Json = JSON.parse(JSON.stringify(chain));
  const [lines, events] = [identified(doc.lines), identified(doc.events)];
  const asides = listOf(doc.asides);

  const keptLines = titleFlowOf(doc, lines, events);
  const goneLines = new Set<string>(lines.map(({ id }) => id).filter((id) => !keptLines.has(id)));
  const kept = events.filter(({ line }) => keptLines.has(line));
  const gone = events.filter(({ line }) => !keptLines.has(line));
  const keptEvents = new Set<string>(kept.map(({ id }) => id));
  const goneEvents = new Set([...gone, ...records(asides)].map(({ id }) => id).filter((id) => !keptEvents.has(id)));
  const left: LeftOut = {
    lines: [...goneLines],
    events: gone.length,
    asides: asides.length,
    searches: 0,
    recitals: 0,
    explanations: 0,
    revisions: listOf(doc.revisions).length,
    notes: 0,
    references: 0,
  };

  if (Array.isArray(doc.lines)) doc.lines = lines.filter(({ id }) => keptLines.has(id));
  if (Array.isArray(doc.events)) doc.events = kept;
  if (Array.isArray(doc.lot_names)) doc.lot_names = namesOf(doc.lot_names, keptLines);
  if (Array.isArray(doc.asides)) delete doc.asides;
  if (Array.isArray(doc.revisions)) doc.revisions = [];
  for (const record of [...kept, ...records(doc.lines)]) left.notes += removeRulings(record);

  /** Keeps a list's entries of which this holds, and gives how many went. */
  const keep = (list: string, holds: (entry: Json) => boolean): number => {
    if (!Array.isArray(doc[list])) return 0;
    const before = doc[list].length;
    doc[list] = records(doc[list]).filter(holds);
    return before - doc[list].length;
  };
  const isAboutKept = ({ about }: Json) =>
    (about ?? "") === "" || keptEvents.has(String(about)) || keptLines.has(String(about));
  const isParty = partyTest(partiesOf(kept));
  left.searches = keep("searches", (search) => isAboutKept(search) && listOf(search.names).every(isParty));
  left.recitals = keep("recitals", ({ event }) => keptEvents.has(String(event)));
  left.explanations = keep("explanations", isAboutKept);
  left.references = keep("current_listings", ({ line }) => keptLines.has(String(line)));

  const theirLines = new Set([...gone, ...records(asides)].flatMap(linesDrawnBy));
  for (const id of kept.flatMap(linesDrawnBy)) theirLines.delete(id);
  left.references += removeReferences(doc, goneLines, goneEvents);
  return { doc, keptEvents, left, theirLines };
}

/** The lots that splits, merges and common names join to the target's. */
function titleFlowOf(doc: Json, lines: readonly Json[], events: readonly Json[]): Set<string> {
  const linked = new Map<unknown, string[]>(lines.map(({ id }) => [id, []]));
  const link = (a: unknown, b: unknown) => {
    if (!linked.has(a) || !linked.has(b)) return;
    linked.get(a)!.push(b as string);
    linked.get(b)!.push(a as string);
  };
  for (const { id, from } of lines) link(id, from);
  for (const { line, merges } of events) for (const merged of listOf(merges)) link(line, merged);
  for (const { members } of records(doc.lot_names)) {
    const [first, ...others] = listOf(members);
    for (const other of others) link(first, other);
  }

  const open = startOf(doc, lines);
  const reached = new Set(open);
  for (let id = open.pop(); id !== undefined; id = open.pop()) {
    for (const next of linked.get(id)!) {
      if (reached.has(next)) continue;
      reached.add(next);
      open.push(next);
    }
  }
  return reached;
}

/** A target that names no one lot keeps every lot, never the first in its place. */
function startOf(doc: Json, lines: readonly Json[]): string[] {
  const named = targetLinesOf(doc, lines);
  if (named.length > 0) return named;
  const hasTarget = typeof doc.target === "string" && doc.target.trim() !== "";
  return (hasTarget ? lines : lines.slice(0, 1)).map(({ id }) => id);
}

function namesOf(lotNames: readonly unknown[], keptLines: ReadonlySet<unknown>): Json[] {
  return records(lotNames)
    .map((entry) => ({ ...entry, members: listOf(entry.members).filter((id) => keptLines.has(id)) }))
    .filter(({ members }) => members.length > 0);
}

const RULING = /^\s*Meeting (?:ruled out|parked|reopened):/i;

/** A ruling tells of another lot's deed. Gives how many lines went. */
function removeRulings(record: Json): number {
  if (typeof record.notes !== "string") return 0;
  const lines = record.notes.split("\n");
  const kept = lines.filter((line) => !RULING.test(line));
  if (kept.length < lines.length) record.notes = kept.join("\n");
  return lines.length - kept.length;
}

const annotatedDocuments = (event: Json): Json[] =>
  records(event.documents).filter(({ annotations }) => Array.isArray(annotations));

const linesDrawnBy = (event: Json): string[] =>
  annotatedDocuments(event)
    .flatMap(({ annotations }) => records(annotations))
    .flatMap(({ target }) => (recordOf(target).kind === "line" ? listOf(target.ids).map(String) : []));

/** Removes what the records that stay say of lots and deeds left out, and gives how many references went. */
function removeReferences(doc: Json, lots: ReadonlySet<unknown>, deeds: ReadonlySet<unknown>): number {
  let removed = 0;
  const without = (list: readonly unknown[], isGone: (entry: unknown) => boolean): unknown[] => {
    const kept = list.filter((entry) => !isGone(entry));
    removed += list.length - kept.length;
    return kept;
  };
  const drop = (record: unknown, key: string, gone = deeds) => {
    if (!isRecord(record) || !gone.has(record[key])) return;
    delete record[key];
    removed++;
  };

  for (const event of records(doc.events)) {
    for (const exception of records(event.exceptions)) {
      for (const gone of [deeds, lots]) drop(exception, "traced", gone);
      if (!Array.isArray(exception.settled)) continue;
      exception.settled = without(exception.settled, (entry) => lots.has(recordOf(entry).line));
    }
    drop(event.draw, "same_as");
    if (deeds.has(recordOf(event.placed).same_as)) {
      delete event.placed; // Of the rest, it would say that the lot's land passed whole.
      removed++;
    }
    for (const slip of records(event.slips)) {
      drop(slip, "cured_by");
      for (const words of listOf(slip.evidence)) drop(words, "event");
    }
    for (const document of annotatedDocuments(event)) {
      document.annotations = document.annotations.filter((annotation: unknown) => {
        const target = recordOf(recordOf(annotation).target);
        const gone = target.kind === "name" ? deeds : target.kind === "line" || target.kind === "parcel" ? lots : null;
        if (!gone || !Array.isArray(target.ids) || !target.ids.some((id) => gone.has(id))) return true;
        const ids = target.ids.filter((id) => !gone.has(id));
        removed += ids.length > 0 ? target.ids.length - ids.length : 1;
        target.ids = ids;
        // Words that name nothing any more would make the chain one that can't be saved.
        return ids.length > 0;
      });
    }
  }
  for (const line of records(doc.lines)) {
    drop(line, "at");
    drop(line.tie, "event");
  }
  for (const search of records(doc.searches)) {
    if (Array.isArray(search.refs)) search.refs = without(search.refs, (id) => deeds.has(id));
  }
  for (const explanation of records(doc.explanations)) drop(explanation, "record");
  for (const listing of records(doc.current_listings)) drop(listing, "event");
  return removed;
}

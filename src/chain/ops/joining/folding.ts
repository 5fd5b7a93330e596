/** Two records of one instrument become one: the kept record takes everything that only its copy holds. */
import { isRecord } from "../../../base";
import { OS_FIELDS, parseOldStyle } from "../../model/dates";
import { list, textOf } from "../../model/text";
import { EVENT_FIELDS } from "../../records/event-fields";
import type { Annotation, DocumentEntry, EventRecord, OldStyle, SettledOtherwise } from "../../types";
import { carryFindings } from "./findings";

/** Where the kept record holds, or both go together in a way of their own. Any other field may be known from either. */
const NOT_TAKEN = ["date", "kind", "status", "notes", "old_style", "order", "placed", "exceptions", "slips"];

/**
 * Changes the kept record in place. `keptId` gives the id by which an instrument is known after the folding, and `joined`
 * the lots that come onto one line, which none of them can merge.
 */
export function foldCopy(
  kept: EventRecord,
  copy: EventRecord,
  keptId: (id: string) => string,
  joined: ReadonlySet<string>,
): SettledOtherwise[] {
  takeDocuments(kept, copy, keptId);
  const [notes, held] = [textOf(copy.notes), textOf(kept.notes)];
  if (notes && !held.includes(notes)) kept.notes = held ? `${held}\n${notes}` : notes;
  for (const field of EVENT_FIELDS.filter((name) => !NOT_TAKEN.includes(name))) {
    if (isMissing(kept[field]) && !isMissing(copy[field])) Object.assign(kept, { [field]: copy[field] });
  }
  if (isRecord(copy.instrument)) {
    const own = kept.instrument ?? {};
    const lacking = Object.entries(copy.instrument).filter(([field]) => isMissing(own[field]));
    kept.instrument = { ...own, ...Object.fromEntries(lacking) };
  }
  takeOldStyle(kept, copy);
  // A lot that merged at the copy would otherwise stand again.
  const merges = list(copy.merges).filter((line) => !joined.has(line));
  if (merges.length > 0) kept.merges = [...new Set([...list(kept.merges), ...merges])];
  if (kept.status === "missing" && copy.status && copy.status !== "missing") kept.status = copy.status;
  return carryFindings(kept, copy);
}

const isMissing = (value: unknown) =>
  value === undefined || value === null || value === "" || (Array.isArray(value) && value.length === 0);

/** Only for the dates that the kept record has: it may date the instrument less closely, or otherwise. */
function takeOldStyle(kept: EventRecord, copy: EventRecord): void {
  if (!isRecord(copy.old_style)) return;
  const own: OldStyle = isRecord(kept.old_style) ? kept.old_style : {};
  const taken: OldStyle = {};
  for (const field of OS_FIELDS) {
    const date = field === "date" ? kept.date : kept.instrument?.[field];
    if (!own[field] && date && parseOldStyle(copy.old_style[field])?.ns === date) taken[field] = copy.old_style[field];
  }
  if (Object.keys(taken).length > 0) kept.old_style = { ...own, ...taken };
}

function takeDocuments(kept: EventRecord, copy: EventRecord, keptId: (id: string) => string): void {
  const documents = [...list(kept.documents)];
  for (const entry of list(copy.documents)) {
    const same = documents.find((own) => (entry.sha256 ? own.sha256 === entry.sha256 : own.path === entry.path));
    if (same) takeAnnotations(same, entry, keptId);
    else documents.push(entry);
  }
  if (documents.length > 0) kept.documents = documents;
  else delete kept.documents;
}

function takeAnnotations(document: DocumentEntry, copy: DocumentEntry, keptId: (id: string) => string): void {
  const annotations = [...list(document.annotations)];
  const signed = new Set(annotations.map((annotation) => signature(annotation, keptId)));
  for (const annotation of list(copy.annotations)) {
    if (signed.has(signature(annotation, keptId))) continue;
    signed.add(signature(annotation, keptId));
    annotations.push({ ...annotation, id: freeId(annotation.id, annotations) });
  }
  if (annotations.length > 0) document.annotations = annotations;
}

/** What makes two marks one: the same words of a page, or on a scan without text the same boxes. */
function signature({ page, quote, occurrence, rects, target }: Annotation, keptId: (id: string) => string): string {
  const ids = list(target?.ids).map((id) => keptId(textOf(id)));
  const place = quote ? [quote, Number(textOf(occurrence ?? 1))] : list(rects);
  return JSON.stringify([page, place, target?.kind, target?.role, ids.sort()]);
}

function freeId(id: string, annotations: readonly Annotation[]): string {
  const used = new Set(annotations.map((annotation) => annotation.id));
  let free = id;
  for (let n = 2; used.has(free); n++) free = `${id}-${n}`;
  return free;
}

/** Marks the words of a document that name a party of the chain or a feature of the map. */

import { counted, isRecord } from "../../base";
import { ROLES, TARGET_KINDS } from "../model/document";
import { goodRects } from "../model/map/annotations";
import { isGiven, isOneOf, list, listingText, textOf } from "../model/text";
import type { Annotation, AnnotationTarget, ChainDoc, Change, DocumentEntry, Fields, FieldsOf } from "../types";
import { clone } from "./clone";
import { pickDocument } from "./filing/filing";
import { draft, finish, raiseMinor } from "./finish";
import { eventsById, ownEvent } from "./lookup";
import { nextRecordId } from "./new-records";
import { annotationAsSeen } from "./seen";

/** The page sends an annotation whole: of these, what it leaves out is taken off. */
const SENT_WHOLE = ["page", "quote", "occurrence", "rects", "target", "note"];

/**
 * Adds an annotation, or rewrites the held one whose id is given. The checks run before
 * entry.annotations is set, so a refused annotation is never put in the list.
 */
export function annotate(given: ChainDoc, fields: FieldsOf<"annotate">): Change {
  const doc = draft(given);
  const event = ownEvent(doc, fields.event);
  const entry = pickDocument(event, fields.document);
  // The copy takes the id and certainty set below, so the caller's fields stay as sent. Anything
  // but a record becomes an empty annotation, which checkTarget refuses.
  const annotation = (isRecord(fields.annotation) ? clone(fields.annotation) : {}) as Annotation;
  const isNew = !isGiven(annotation.id);
  if (!isNew) annotationAsSeen(event, entry, annotation.id, fields.seen, "change");
  checkTarget(annotation.target);
  checkPlace(annotation, entry);
  if (annotation.target.kind === "name") {
    checkName(doc, annotation.target);
    raiseMinor(doc, 2);
  }
  const held = list(entry.annotations);
  if (isNew) {
    refuseSameBox(annotation, held, event.id);
    // With n1 and n3 held, counting starts at 3, finds n3 taken and gives n4.
    annotation.id = nextRecordId(held, "n");
  }

  const at = held.findIndex((other) => other?.id === annotation.id);
  const written = at < 0 ? annotation : changed(held[at]!, annotation);
  // Certainty isn't among the fields sent whole, so a change that leaves it out keeps the held
  // one; "direct" fills in only where neither has one.
  written.certainty ||= "direct";
  entry.annotations = at < 0 ? [...held, written] : held.with(at, written);
  const { page, target, certainty } = written;
  const ids = list(target.ids).join("+");
  const what = target.kind === "name" ? `${target.role} of ${ids}` : `${target.kind} ${ids}`;
  const summary = `Annotated ${event.id} page ${page}: "${shortQuote(written.quote)}" -> ${what} (${certainty})`;
  return finish(doc, "annotate", summary, fields.by);
}

/**
 * Takes off one annotation by id, or all of the document's when no id is given. Without an id an
 * empty list isn't refused here, and the summary counts 0.
 */
export function unannotate(
  given: ChainDoc,
  { event: eventId, document, id, seen, by }: FieldsOf<"unannotate">,
): Change {
  const doc = draft(given);
  const event = ownEvent(doc, eventId);
  const entry = pickDocument(event, document);
  if (isGiven(id)) annotationAsSeen(event, entry, id!, seen, "delete");
  const held = list(entry.annotations);
  const kept = isGiven(id) ? held.filter((annotation) => annotation?.id !== id) : [];
  const count = held.length - kept.length;
  if (isGiven(id) && count === 0) throw new Error(`No annotation "${id}" on ${event.id}.`);
  if (kept.length > 0) entry.annotations = kept;
  else delete entry.annotations;
  return finish(doc, "unannotate", `Removed ${count} annotation(s) from ${event.id}`, by);
}

/**
 * Must pass before anything reads target.kind, since the target comes from the caller and may be
 * missing.
 */
function checkTarget(target: unknown): void {
  if (isRecord(target) && isOneOf(TARGET_KINDS, target.kind)) return;
  throw new Error(`target.kind must be ${TARGET_KINDS.join(", ")}.`);
}

function checkPlace({ rects, page }: Annotation, { pages, label }: DocumentEntry): void {
  if (isGiven(rects) && !goodRects(rects)) {
    throw new Error(
      '"rects" must be a list of [x0, y0, x1, y1] boxes in fractions of the page, e.g. [[0.1, 0.2, 0.3, 0.25]].',
    );
  }
  if (!isGiven(page)) return;
  const at = Number(textOf(page));
  if (!Number.isInteger(at) || at < 1) {
    throw new Error('"page" is the page of the document, a whole number from 1.');
  }
  // Where pages gives no number, length is 0 or NaN and the upper limit is skipped. With 12 pages,
  // page 12 passes and 13 is refused.
  const length = Number(textOf(pages));
  if (length && at > length) {
    const has = counted(length, "page");
    throw new Error(
      `Page ${page} isn't in ${textOf(label) || "the document"}: it has ${has}. Give the page of the file itself, counting from 1 (not the book's page number printed on it).`,
    );
  }
}

function checkName(doc: ChainDoc, { role, ids }: AnnotationTarget): void {
  if (!isOneOf(ROLES, role)) {
    throw new Error("A name annotation needs target.role grantor or grantee.");
  }
  const events = eventsById(doc);
  const missing = list(ids).filter((id) => !events.has(id));
  // An empty list of ids is refused too, though nothing is missing then. For a1 and an unknown a9
  // the message names only a9.
  if (list(ids).length > 0 && missing.length === 0) return;
  const notFound = missing.length > 0 ? `; not found: ${missing.join(", ")}` : "";
  throw new Error(`A name annotation's ids are instruments in this chain${notFound}.`);
}

/**
 * Annotations without boxes may repeat. Two with boxes may not mark the same words on a page as
 * the same thing, even if the boxes differ.
 */
function refuseSameBox(annotation: Annotation, held: readonly Annotation[], eventId: string): void {
  if (list(annotation.rects).length === 0) return;
  const marks = marksOf(annotation);
  const same = held.find((other) => list(other?.rects).length > 0 && marksOf(other) === marks);
  if (!same) return;
  throw new Error(
    `"${textOf(annotation.quote).slice(0, 40)}" on page ${annotation.page} is already linked and boxed as ${same.id} on ${eventId}: nothing to do. To change its box, give "id": "${same.id}".`,
  );
}

/** Which words an annotation marks, or which boxes where the scan has no words, and as what. */
function marksOf({ page, quote, occurrence, rects, target }: Annotation): string {
  const { kind, role, ids } = target ?? {};
  const words = listingText(quote).toLowerCase();
  // Boxes count only where there are no words, and a missing occurrence equals 1. The ids are
  // sorted in a copy, so a1, a2 and a2, a1 compare as equal.
  const place = words ? [words, Number(textOf(occurrence ?? 1))] : list(rects);
  return JSON.stringify([textOf(page), place, kind, role, list(ids).toSorted()]);
}

/**
 * Lays the sent fields over the held ones. If the held annotation has a note and the sent one has
 * none, the note goes, while a held field outside SENT_WHOLE stays.
 */
function changed(annotation: Annotation, sent: Annotation): Annotation {
  const kept: Fields = { ...annotation };
  for (const name of SENT_WHOLE) if (sent[name] === undefined) delete kept[name];
  return { ...kept, ...sent };
}

function shortQuote(quote: unknown): string {
  // Splitting by code point keeps the cut from halving a character stored as two units. 41 letters
  // become 40 and an ellipsis.
  const letters = Array.from(textOf(quote));
  return letters.length > 40 ? `${letters.slice(0, 40).join("")}…` : letters.join("");
}

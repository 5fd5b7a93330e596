/** Links an instrument's documents, its PDF or scans. The files themselves stay in the project's library. */
import { isRecord } from "../../base";
import { isGiven, list, textOf } from "../model/text";
import type { ChainDoc, Change, DocumentEntry, Fields, FieldsOf } from "../types";
import { clone } from "./clone";
import { draft, finish } from "./finish";
import { ownEvent } from "./lookup";

export function attach(given: ChainDoc, { event: id, document, replace, by }: FieldsOf<"attach">): Change {
  const doc = draft(given);
  const event = ownEvent(doc, id);
  const linked = linkDocument(list(event.documents), document);
  // The document's own link is kept even then, with the words marked in it.
  event.documents = replace === true ? linked.filter((entry) => isSame(entry, document)).slice(0, 1) : linked;
  for (const entry of event.documents) if (entry.watermarked === false) delete entry.watermarked;

  const { pages } = document;
  const length = isGiven(pages) ? ` (${pages} ${Number(pages) === 1 ? "page" : "pages"})` : "";
  return finish(doc, "attach", `${attachedText(document)} to ${event.id}${length}`, by);
}

export function detach(given: ChainDoc, { event: id, sha256, path, by }: FieldsOf<"detach">): Change {
  const doc = draft(given);
  const event = ownEvent(doc, id);
  const all = !isGiven(sha256) && !isGiven(path);
  const held = list(event.documents);
  const kept = held.filter(
    (entry) => !all && !(isGiven(sha256) && entry.sha256 === sha256) && !(isGiven(path) && entry.path === path),
  );
  const count = held.length - kept.length;
  if (count === 0) throw new Error(`No matching document on ${event.id}.`);
  if (kept.length > 0) event.documents = kept;
  else delete event.documents;
  return finish(doc, "detach", `Detached ${count} document(s) from ${event.id}`, by);
}

/** The list with a document added, or brought up to date where the list has it already. */
export function linkDocument(entries: readonly DocumentEntry[], document: unknown): DocumentEntry[] {
  if (!isRecord(document) || !document.path) throw new Error("attach needs a document with a path.");
  const at = entries.findIndex((entry) => isSame(entry, document));
  const given = clone(document) as DocumentEntry;
  return at < 0 ? [...entries, given] : entries.with(at, { ...entries[at], ...given });
}

const A_SCAN = /\.(?:pdf|tiff?|png|jpe?g)$/i;

/**
 * "Attached Deed 512-88.pdf": by the name it came with, as the library names files by what is in them. What came from a
 * registry may have that one's name or web address as its source.
 */
export function attachedText({ label, path, source }: Fields): string {
  const cameAs = A_SCAN.test(textOf(source)) ? source : path;
  return `Attached ${label ? `${label} ` : ""}${textOf(cameAs).split("/").at(-1)}`;
}

function isSame(entry: DocumentEntry, { sha256, path }: Fields): boolean {
  return (isGiven(sha256) && entry.sha256 === sha256) || entry.path === path;
}

/** Whether what a page showed is still what the chain holds: others change the chain while a form stands open. */
import { isRecord } from "../../base";
import { list, textOf } from "../model/text";
import type { Annotation, DocumentEntry, EventRecord } from "../types";

/** A record or list as one text, the same whatever the order of its keys. Empty for anything else. */
export function annotationSig(value: unknown): string {
  return typeof value === "object" && value !== null ? canonicalText(value) : "";
}

function canonicalText(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalText).join(",")}]`;
  if (!isRecord(value)) return JSON.stringify(value) ?? "null";
  const keys = Object.keys(value).filter((key) => value[key] !== undefined);
  return `{${keys
    .sort()
    .map((key) => `${JSON.stringify(key)}:${canonicalText(value[key])}`)
    .join(",")}}`;
}

/** Refuses to change or delete an annotation that isn't any more what its owner saw. */
export function annotationAsSeen(
  event: EventRecord,
  document: DocumentEntry,
  annotationId: string,
  seen: unknown,
  what: "change" | "delete",
): void {
  if (!isRecord(seen)) return;
  const now = list(document.annotations).find((annotation) => annotation?.id === annotationId);
  const was = seen.sig ? ` (${shortQuote(seen)})` : "";
  if (!now) {
    throw new Error(
      `The annotation you meant to ${what}${was} isn't on ${event.id} any more: the deed changed while you were working (Merro, or another window), so nothing was saved. Look it over, then try again.`,
    );
  }
  if (seen.had !== true || annotationSig(now) !== seen.sig) {
    throw new Error(
      `Merro changed the annotation you meant to ${what}${was} on ${event.id} while you were working: it now reads "${shortQuote(now)}", so nothing was saved. Look it over, then try again.`,
    );
  }
}

const shortQuote = ({ quote }: Partial<Annotation>) => textOf(quote).slice(0, 60) || "a marked area";

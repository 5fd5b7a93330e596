/** What a record's part says, in a few words. Records come from files, so any field may hold anything. */
import { counted, isRecord, listOf, recordOf } from "../../base";
import { list, textOf } from "../../chain";
import type { ChainDoc, Fields } from "../../chain/types";
import type { Side } from "./parts";

const NONE = "none";

const isEmpty = (value: unknown) => value === null || value === undefined || value === "";

const spaced = (name: string) => name.replaceAll("_", " ");

/** For whatever has no words of its own. */
export function partText(value: unknown): string {
  if (isEmpty(value)) return NONE;
  if (Array.isArray(value)) return counted(value.length, "entry", "entries");
  return isRecord(value) ? "set" : textOf(value);
}

/** An entry whole: every field by its name. */
export function plainWords(value: unknown): string {
  if (isEmpty(value)) return NONE;
  if (Array.isArray(value)) return value.map(plainWords).join("; ") || NONE;
  if (!isRecord(value)) return textOf(value);
  const fields = Object.keys(value).sort();
  return fields.map((name) => `${spaced(name)} ${plainWords(value[name])}`).join(", ") || NONE;
}

/** `chain` is the one that this side of the deed stands in. */
export function deedText(key: string, value: unknown, chain: ChainDoc): string {
  if (isEmpty(value)) return NONE;
  if (key === "line") {
    const lot = list(chain.lines).find((line) => line?.id === value);
    return textOf(lot?.name) || textOf(value);
  }
  const textOfEntry = ENTRY_TEXTS.get(key);
  if (textOfEntry && Array.isArray(value)) {
    return value.map((entry) => textOfEntry(recordOf(entry))).join("; ") || NONE;
  }
  if (key === "instrument" && isRecord(value)) return referenceText(value);
  if (key === "placed" && isRecord(value)) return textOf(value.quote) || textOf(value.basis) || "set";
  return partText(value);
}

/** The deed's lists whose entries are named by what they say. */
export const ENTRY_TEXTS: ReadonlyMap<string, (entry: Fields) => string> = new Map([
  ["documents", documentText],
  ["exceptions", ({ words, kind }) => textOf(words) + (kind && kind !== "exception" ? ` (${textOf(kind)})` : "")],
  ["slips", ({ words, likely }) => textOf(words) + (likely ? ` (likely ${textOf(likely)})` : "")],
]);

function documentText({ label, path, annotations }: Fields): string {
  const file = path ? ` (${fileName(path)})` : "";
  const notes = listOf(annotations).length;
  return (textOf(label) || "a document") + file + (notes ? `, ${counted(notes, "note")}` : "");
}

function referenceText({ book, page, ...others }: Fields): string {
  const place = [isEmpty(book) ? "" : `Book ${textOf(book)}`, isEmpty(page) ? "" : `Page ${textOf(page)}`];
  const named = Object.keys(others).filter((name) => !isEmpty(others[name]));
  const rest = named.sort().map((name) => {
    const value = others[name];
    return `${spaced(name)} ${typeof value === "object" ? JSON.stringify(value) : textOf(value)}`;
  });
  return [place.filter(Boolean).join(" "), ...rest].filter(Boolean).join(", ") || NONE;
}

const fileName = (path: unknown) => textOf(path).split(/[/\\]/).at(-1)!;

export function fileText(key: string, value: unknown, side: Side): string {
  if (isEmpty(value)) return NONE;
  if (key === "path") return fileName(value);
  if (key === "sha256") return side === "was" ? "the scan you saw" : "another scan";
  if (key !== "annotations" || !Array.isArray(value)) return partText(value);
  const notes = value.map(recordOf).map(({ quote, note }) => textOf(quote) || textOf(note) || "a marked area");
  return notes.join("; ") || NONE;
}

/** An annotation's part. */
export function noteText(key: string, value: unknown): string {
  if (key === "rects" && Array.isArray(value)) return counted(value.length, "marked area");
  if (key !== "target" || !isRecord(value)) return partText(value);
  const ids = listOf(value.ids).map(textOf);
  const role = value.role ? `${textOf(value.role)} of ` : "";
  return `the ${role}${ids.join(", ") || textOf(value.kind) || "nothing"}`;
}

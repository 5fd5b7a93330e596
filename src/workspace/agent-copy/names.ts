import { extensionOf, folderOf, joinPath } from "../../base";
import type { KeptDocument } from "../../base/types";
import { Chain, list } from "../../chain";
import type { ChainDoc, DocumentEntry, EventRecord } from "../../chain/types";
import { SHOWN_TYPES } from "../../store";

const { gif: _, webp: __, ...scans } = SHOWN_TYPES;
/** Documents that the desktop app keeps on the device, by their endings. */
export const KEPT_MIME: typeof SHOWN_TYPES = scans;

const SHA256 = /^[0-9a-f]{64}$/;

/** The document's fingerprint, or an empty text where the chain has none that can be looked for. */
export function shaOf({ sha256 }: { sha256?: unknown }): string {
  const sha = String(sha256 ?? "").toLowerCase();
  return SHA256.test(sha) ? sha : "";
}

/** Every document of a chain once, each with the name that a person finds its file by. */
export function chainDocuments(doc: ChainDoc, chainPath: string): KeptDocument[] {
  const found = new Map<string, KeptDocument>();
  const folder = folderOf(chainPath);

  function add(document: DocumentEntry, name: string): void {
    const sha = shaOf(document);
    const ext = extensionOf(text(document.path));
    if (!sha || !Object.hasOwn(KEPT_MIME, ext) || found.has(sha)) return;
    found.set(sha, { sha, ext, path: joinPath(folder, document.path), name });
  }

  for (const event of list(doc.events))
    for (const [at, document] of list(event.documents).entries())
      add(document, documentName(event, document, at, event.documents!));
  for (const note of list(doc.asides))
    for (const document of list(note.documents))
      add(document, `Note, ${text(document.label) || text(note.instrument?.type) || "Document"}`);
  return [...found.values()];
}

/** "1952-03-14 Warranty Deed, Mary Howe to Peter Rice, Book 100 Page 10" */
function documentName(
  event: EventRecord,
  document: Pick<DocumentEntry, "label">,
  at: number,
  all: readonly Pick<DocumentEntry, "label">[],
): string {
  const { instrument = {}, grantor, grantee } = event;
  const date = text(event.date);
  const day = /^\d{4}-\d\d-\d\d$/.test(date) ? date : (/^\d{4}/.exec(date)?.[0] ?? "");
  const parties = [text(grantor), text(grantee)].filter(Boolean).join(" to ");
  const book = instrument.book && instrument.page ? `Book ${instrument.book} Page ${instrument.page}` : "";
  const label = text(document.label);
  const isAlone = label !== "" && all.filter((other) => text(other.label) === label).length === 1;
  const part = all.length < 2 ? "" : isAlone ? label : `part ${at + 1}`;
  return [`${day} ${kindWords(event)}`.trim(), parties, book, part].filter(Boolean).join(", ");
}

/** What kind of instrument it is, as a title. */
export function kindWords(event: Pick<EventRecord, "kind" | "instrument">): string {
  const kind = event.kind || "deed";
  const type = text(event.instrument?.type);
  const words = type || (kind === "deed" ? "Deed" : Chain.instrumentCode(event).label || kind);
  return titleCase((type ? words : words.replace(/\s*\(.*\)$/, "")).trim().replace(/\s+/g, " "));
}

const SMALL_WORDS = new Set("a an and as at by for in of on or the to via with".split(" "));

const titleCase = (words: string): string =>
  words
    .split(" ")
    .map((word, at) =>
      at > 0 && SMALL_WORDS.has(word.toLowerCase())
        ? word.toLowerCase()
        : word.slice(0, 1).toUpperCase() + word.slice(1),
    )
    .join(" ");

const text = (value: unknown): string => (typeof value === "string" ? value.trim() : "");

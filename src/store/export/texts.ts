/** Scrubs the text files that an export carries, and the words in its deed drawings. */
import { sha256 } from "../project/checksums";
import { type Json, toJson } from "../project/json";
import type { FinishState } from "../types";
import { records } from "./records";
import type { Scrub } from "./scrub";

/** Library documents that changed, by their old fingerprint: the library names a document by its content. */
export type Renamed = Map<string, { sha256: string; bytes: number }>;

const TEXT_FILE = /\.(?:txt|text|md|markdown|csv|tsv|log)$/i;
const DRAWING = /\.descdraw$/i;
const IN_LIBRARY = /^library\/([0-9a-f]{64})(?=\.[a-z0-9]+$)/;

export async function scrubTexts(state: FinishState, scrub: Scrub): Promise<{ scrubbed: number; renamed: Renamed }> {
  const { files } = state;
  const renamed: Renamed = new Map();
  let scrubbed = 0;
  for (const [path, file] of [...files]) {
    const isDrawing = DRAWING.test(path);
    if (path === state.map || path === state.chain || !(isDrawing || TEXT_FILE.test(path))) continue;
    const written = await state.read(path);
    const text = written && strictText(written);
    if (!text) continue;
    const bytes = isDrawing ? scrubbedDrawing(text, scrub) : scrubbedText(text, scrub);
    if (!bytes) continue;
    scrubbed++;
    file.bytes = bytes;
    const old = IN_LIBRARY.exec(path)?.[1];
    if (!old) continue;
    const fingerprint = await sha256(bytes);
    renamed.set(old, { sha256: fingerprint, bytes: bytes.length });
    files.delete(path);
    files.set(path.replace(old, fingerprint), file);
  }
  return { scrubbed, renamed };
}

/** A document that cites the library's changed files by their new names. */
export function citingAnew(document: Json, renamed: Renamed): Json {
  if (renamed.size === 0) return document;
  const text = JSON.stringify(document).replace(
    /(?<![\w-])[0-9a-f]{64}(?![\w-])/g,
    (old) => renamed.get(old)?.sha256 ?? old,
  );
  const cited: Json = JSON.parse(text);
  const sizes = new Map([...renamed.values()].map(({ sha256, bytes }) => [sha256, bytes]));
  for (const document of records(cited.events).flatMap((event) => records(event.documents))) {
    if (document.bytes !== undefined) document.bytes = sizes.get(document.sha256) ?? document.bytes;
  }
  return cited;
}

/** The bytes' text with every character of it, or null when they aren't UTF-8. */
function strictText(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return null;
  }
}

/** The text's new bytes, or null when nothing in it changes. */
function scrubbedText(text: string, scrub: Scrub): Uint8Array | null {
  const scrubbed = scrub(text);
  return scrubbed === text ? null : new TextEncoder().encode(scrubbed);
}

/** A drawing holds the deed's words beside its reader's notes, so each text in it goes as a quote. */
function scrubbedDrawing(text: string, scrub: Scrub): Uint8Array | null {
  let changed = false;
  try {
    const drawing = JSON.parse(text, (_, value) => {
      const scrubbed = typeof value === "string" ? scrub(value, "quote") : value;
      changed ||= scrubbed !== value;
      return scrubbed;
    });
    return changed ? toJson(drawing) : null;
  } catch {
    return scrubbedText(text, scrub); // no drawing that could be shown, but its words go all the same
  }
}

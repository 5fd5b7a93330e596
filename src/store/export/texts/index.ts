/** Scrubs the text files that an export carries, and the words in its drawings. */
import { textFile } from "../../../base";
import { sha256 } from "../../project/checksums";
import type { Json } from "../../project/json";
import type { FinishState } from "../../types";
import { records } from "../records";
import type { Scrub } from "../scrub";
import { bytesIn } from "./encoding";
import { formOf } from "./forms";

/** Library documents that changed, by their old fingerprint: the library names a document by its content. */
export type Renamed = Map<string, { sha256: string; bytes: number }>;

const IN_LIBRARY = /^library\/([0-9a-f]{64})(?=\.[a-z0-9]+$)/;

export async function scrubTexts(state: FinishState, scrub: Scrub): Promise<{ scrubbed: number; renamed: Renamed }> {
  const { files } = state;
  const renamed: Renamed = new Map();
  let scrubbed = 0;
  for (const [path, file] of [...files]) {
    const form = formOf(path);
    const written = path === state.map || path === state.chain || !form ? null : await state.read(path);
    if (!written) continue;
    const { text, encoding } = textFile(written);
    const plain = form!(text, scrub);
    if (plain === text) continue;
    const bytes = bytesIn(encoding, plain);
    scrubbed++;
    file.file = new Blob([bytes as BlobPart]);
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

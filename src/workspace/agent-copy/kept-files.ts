import { desktopBridge } from "../../base";
import type { DocumentFile } from "../../views/types";
import { KEPT_MIME, shaOf } from "./names";

/** The documents that the desktop app keeps on this device, each to be shown as it is; null where it keeps none. */
export async function keptFiles(documents: readonly { sha256?: unknown }[]): Promise<(DocumentFile | null)[]> {
  const bridge = desktopBridge();
  const wanted = new Set(documents.map(shaOf).filter(Boolean));
  const found = new Map<string, DocumentFile>();
  if (bridge?.keptDocuments && wanted.size) {
    // Where the app can't say, the documents are asked of the store as ever.
    const { names } = await bridge.keptDocuments([...wanted]).catch(() => ({ names: [] }));
    for (const name of names) {
      const [, sha, ext] = /^([0-9a-f]{64})\.([a-z]+)$/.exec(name) ?? [];
      if (!sha || !ext || !Object.hasOwn(KEPT_MIME, ext)) continue;
      const url = new URL(`kept-documents/${name}`, location.href).href;
      found.set(sha, { name, url, mime: KEPT_MIME[ext], kept: true });
    }
  }
  return documents.map((document) => found.get(shaOf(document)) ?? null);
}

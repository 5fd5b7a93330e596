import { Chain } from "../../chain";
import type { DocumentEntry } from "../../chain/types";
import type { FileInfo } from "../../store/types";
import { DocViewer } from "../../views";
import type { DocumentFile } from "../../views/types";
import type { Ground } from "../ground";

/** What deeds say of their land, read from their documents. */
export interface Descriptions {
  /** The first description among these documents, whose paths are whole; null where none has one to read. */
  among(documents: readonly DocumentEntry[]): Promise<string | null>;
  /** Looks again where there was none: the agent may have transcribed a scan since. */
  lookAgain(): void;
  /** Another project opens. */
  forget(): void;
}

interface Needs {
  storage: Pick<Ground["storage"], "apiJSON">;
  find(paths: readonly string[]): Promise<Record<string, FileInfo | null>>;
  fileOf(document: DocumentEntry): Promise<DocumentFile | null>;
}

const MOST_PAGES = 40;
const USUAL_PAGES = 6;

export function createDescriptions({ storage, find, fileOf }: Needs): Descriptions {
  const found = new Map<string, string>();
  const none = new Set<string>();

  async function among(documents: readonly DocumentEntry[]): Promise<string | null> {
    for (const document of documents) {
      if (!document.path) continue;
      const key = document.sha256 || document.path;
      const words = found.get(key) ?? (none.has(key) ? null : await read(document, key));
      if (words) return words;
    }
    return null;
  }

  async function read(document: DocumentEntry, key: string): Promise<string | null> {
    let words: string | null;
    try {
      // The transcription that the agent keeps beside a scan, else the PDF's own text.
      words =
        Chain.descriptionWords(await transcriptionOf(document)) ??
        Chain.descriptionWords((await DocViewer.pageTexts(await fileOf(document))).join(" "));
    } catch {
      return null; // the card goes without them this time
    }
    if (words) found.set(key, words);
    else none.add(key);
    return words;
  }

  async function transcriptionOf({ path, pages = USUAL_PAGES }: DocumentEntry): Promise<string> {
    const wanted = Array.from({ length: Math.min(MOST_PAGES, pages) }, (_, at) => `${path}.reader-p${at + 1}.json`);
    const files = await find(wanted);
    const texts = wanted.map(async (page) => {
      if (!files[page]) return "";
      const { lines } = await storage.apiJSON<{ lines?: { text?: string }[] }>(`file?path=${encodeURIComponent(page)}`);
      return Array.isArray(lines) ? lines.map(({ text }) => text ?? "").join(" ") : "";
    });
    return (await Promise.all(texts)).join(" ");
  }

  function forget(): void {
    found.clear();
    none.clear();
  }

  return { among, lookAgain: () => none.clear(), forget };
}

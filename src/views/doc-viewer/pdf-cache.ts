import type { PDFDataRangeTransport } from "pdfjs-dist";
import { LineBroke, pause, readFile, shortTurns } from "../../base";
import { CorvanePdf, openPdf } from "../../frame";
import type { PdfDocument, PdfOptions } from "../../frame/types";
import type { DocumentFile } from "./types";

/** An open PDF, shared by everyone who asks for its address. */
interface SharedPdf {
  opened: Promise<PdfDocument>;
  users: number;
  /** Stays open for the next time, though nobody may be using it. */
  kept: boolean;
}

const KEEP = 4;
const RANGE_BYTES = 65_536;
const AGAIN_MS = 3000;
const TEXT_PAGES = 40;

/** By address, the one used last at the end. */
const shared = new Map<string, SharedPdf>();

/** The file's PDF, which stays open at least until the signal ends its use. */
export async function usePdf(file: DocumentFile, until: AbortSignal): Promise<PdfDocument> {
  until.throwIfAborted();
  const pdf = shared.get(file.url) ?? { opened: load(file), users: 0, kept: true };
  pdf.users++;
  until.addEventListener("abort", () => {
    pdf.users--;
    closeUnused(pdf);
  });
  remember(file.url, pdf);
  return pdf.opened;
}

function remember(url: string, pdf: SharedPdf): void {
  shared.delete(url);
  shared.set(url, pdf);
  // The next request for a failed one tries again.
  pdf.opened.catch(() => {
    if (shared.get(url) === pdf) shared.delete(url);
  });
  for (const oldest of shared.keys()) {
    if (shared.size <= KEEP) break;
    forget(oldest);
  }
}

function forget(url: string): void {
  const pdf = shared.get(url);
  if (!pdf) return;
  shared.delete(url);
  pdf.kept = false;
  closeUnused(pdf);
}

function closeUnused({ opened, users, kept }: SharedPdf): void {
  if (users || kept) return;
  opened.then(({ loadingTask }) => loadingTask.destroy()).catch(() => {}); // one that never opened needs no closing
}

async function load(file: DocumentFile): Promise<PdfDocument> {
  if (file.kept || file.url.startsWith("blob:")) return openDeed(await readWhole(file.url));
  const url = new URL(file.url, document.baseURI).href;
  const { bytes, length } = await download(url, partOf(0, RANGE_BYTES));
  if (length <= bytes.length) return openDeed(bytes); // it is short, or comes from where files are sent whole
  const { PDFDataRangeTransport } = await CorvanePdf();
  const range = new PDFDataRangeTransport(length, bytes);
  const refused = new Promise<never>((_, refuse) => sendParts(range, url, refuse));
  refused.catch(() => forget(file.url)); // opened again, it is read as it is then
  // Only what is asked for, so that a long scan's first page shows before the rest has come.
  const parts = { rangeChunkSize: RANGE_BYTES, disableAutoFetch: true, disableStream: true };
  return Promise.race([openDeed(null, { range, ...parts }), refused]);
}

const openDeed = (bytes: Uint8Array | null, options?: PdfOptions) => openPdf(bytes, options, "deeds");

/** The renderer asks for each part once: left to itself, it would never draw a page whose line broke. */
function sendParts(range: PDFDataRangeTransport, url: string, refuse: (error: unknown) => void): void {
  const closed = new AbortController();
  const { signal } = closed;
  range.abort = () => closed.abort();
  range.requestDataRange = async (begin, end) => {
    while (!signal.aborted) {
      try {
        const { bytes, length } = await download(url, partOf(begin, end), signal);
        if (length !== range.length || bytes.length !== end - begin)
          throw new Error("This document was replaced while it was read. Open it again.");
        return range.onDataRange(begin, bytes);
      } catch (error) {
        if (!(error instanceof LineBroke)) return refuse(error);
      }
      await pause(AGAIN_MS);
    }
  };
}

/** A browser that may keep the answers asks for one part of a file after the other: minutes for a scan of many pages. */
const partOf = (begin: number, end: number) => ({
  Range: `bytes=${begin}-${end - 1}`,
  "Cache-Control": "no-cache",
});

export const readWhole = async (url: string): Promise<Uint8Array> => (await download(url)).bytes;

/** Of a part, `length` is the whole file's. */
function download(url: string, headers?: HeadersInit, signal?: AbortSignal) {
  const read = async (answer: Response) => {
    const length = Number(answer.headers.get("Content-Range")?.split("/")[1] ?? 0);
    return { bytes: await bytesOf(answer), length };
  };
  return readFile(url, "read the document", read, { headers, signal });
}

/** Piece by piece, as it comes: a long scan that arrives in one piece holds the page up for seconds. */
async function bytesOf({ headers, body }: Response): Promise<Uint8Array> {
  let bytes = new Uint8Array(Number(headers.get("Content-Length")) || 0);
  let length = 0;
  const reader = body!.getReader();
  const othersTurn = shortTurns();
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    const end = length + next.value.length;
    if (end > bytes.length) {
      const more = new Uint8Array(2 * end); // its length wasn't told, or was that of the packed bytes
      more.set(bytes.subarray(0, length));
      bytes = more;
    }
    bytes.set(next.value, length);
    length = end;
    await othersTurn(); // what has come already is read without a pause
  }
  return bytes.subarray(0, length);
}

/** The words of a PDF's first pages, a text for each, from its own text layer. */
export async function pageTexts(file: DocumentFile | null | undefined): Promise<string[]> {
  if (!file?.url || !/pdf/i.test(file.mime || file.type || "pdf")) return [];
  const reading = new AbortController();
  try {
    const pdf = await usePdf(file, reading.signal);
    const texts: string[] = [];
    for (let n = 1; n <= Math.min(pdf.numPages, TEXT_PAGES); n++) {
      texts.push(await textOf(await pdf.getPage(n)));
    }
    return texts;
  } finally {
    reading.abort();
  }
}

export async function textOf(page: Awaited<ReturnType<PdfDocument["getPage"]>>): Promise<string> {
  const { items } = await page.getTextContent();
  return items.map((item) => ("str" in item ? item.str + (item.hasEOL ? "\n" : " ") : "")).join("");
}

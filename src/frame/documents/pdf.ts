import type { PDFDocumentProxy } from "pdfjs-dist";
import { fetchFile } from "../../base";

/**
 * One way to open PDF files. The single-file copy of the page carries the renderer inside itself, as text; the page
 * that a server serves has it as files beside it. Callers see no difference.
 */
export type PdfRenderer = typeof import("pdfjs-dist");
export type PdfDocument = PDFDocumentProxy;
export type PdfOptions = Omit<Parameters<PdfRenderer["getDocument"]>[0], "data" | "isEvalSupported">;

let renderer: Promise<PdfRenderer> | null = null;

/**
 * One worker reads all deeds: each would start its own, which takes far longer than opening it. The map's sheets have
 * another, since a scanned plan takes seconds, and a deed that is opened meanwhile would wait.
 */
const workers: { deeds?: PdfWorker; sheets?: PdfWorker } = {};

type PdfWorker = InstanceType<PdfRenderer["PDFWorker"]>;

const QUIET = { verbosity: 0 }; // its warnings are about files, and nobody reads them in the console

/** The renderer, loaded once. A failed load stays failed until the page is loaded again. */
export function CorvanePdf(): Promise<PdfRenderer> {
  renderer ??= load();
  return renderer;
}

async function load(): Promise<PdfRenderer> {
  // The renderer walks through streams to read a page's words, which Safari's can't do by themselves.
  if (!(Symbol.asyncIterator in ReadableStream.prototype))
    Object.assign(ReadableStream.prototype, { [Symbol.asyncIterator]: walk });
  const { parse, stringify } = JSON;
  const module = asset("asset-pdf") ? await carried() : ((await import("./pdf-served")).renderer as PdfRenderer);
  // In browsers of 2024 it brings its own, which take twenty times as long: each save would wait for them.
  Object.assign(JSON, { parse, stringify });
  // Starting takes a while: the first file is still on its way.
  workers.deeds = startWorker(module);
  return module;
}

const startWorker = (module: PdfRenderer): PdfWorker =>
  module.PDFWorker.create({ ...QUIET, port: carriedWorker(module) });

async function* walk(this: ReadableStream): AsyncGenerator {
  const reader = this.getReader();
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value;
  } finally {
    await reader.cancel(); // nobody reads on, where the walk ended early
  }
}

/** Opens a PDF from its bytes (they stay the caller's) or, piece by piece, from the `range` in the options. */
export async function openPdf(
  data: Uint8Array | ArrayBuffer | null,
  options: PdfOptions = {},
  among: keyof typeof workers = "sheets",
): Promise<PdfDocument> {
  const module = await CorvanePdf();
  workers[among] ??= startWorker(module);
  const worker = workers[among];
  const source = data ? { data: new Uint8Array(data instanceof ArrayBuffer ? data.slice(0) : data) } : {};
  const asked = { ...QUIET, worker, ...options, ...source, ...CorvanePdfOptions, isEvalSupported: false };
  try {
    return await module.getDocument(asked).promise;
  } catch (error) {
    throw inOurWords(error);
  }
}

/** The renderer's own errors are made for programmers. */
function inOurWords(error: unknown): unknown {
  const { name } = error as { name?: string };
  const words = new Map([
    [
      "PasswordException",
      "This PDF is protected by a password. Save a copy of it without the password, and open that.",
    ],
    ["InvalidPDFException", "This file is damaged, or isn't a PDF."],
  ]).get(name ?? "");
  return words ? new Error(words, { cause: error }) : error;
}

async function carried(): Promise<PdfRenderer> {
  const code = new Blob([bytesOf(part("asset-pdf"))], { type: "text/javascript" });
  const module: PdfRenderer = await import(/* @vite-ignore */ URL.createObjectURL(code));
  module.GlobalWorkerOptions.workerSrc = `data:text/javascript;base64,${part("asset-pdf-worker")}`;
  return module;
}

/**
 * Its address holds its whole text. A page that was opened from a file can start no worker from a made address, as the
 * renderer would, and Safari doesn't say so: the renderer would wait for ever.
 */
const carriedWorker = ({ GlobalWorkerOptions }: PdfRenderer): Worker | undefined =>
  asset("asset-pdf") ? new Worker(GlobalWorkerOptions.workerSrc, { type: "module" }) : undefined;

function part(id: string): string {
  const text = asset(id);
  if (!text) throw new Error("This copy of Corvane is damaged: its PDF renderer is missing.");
  return text;
}

const asset = (id: string): string | undefined => document.getElementById(id)?.textContent?.trim();

const bytesOf = (base64: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));

/** The renderer's decoders for scans (JBIG2, JPEG 2000) and colours, asked for by their file names. */
class DecoderFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const text = asset(`asset-wasm-${filename.replace(/[^A-Za-z0-9]/g, "_")}`);
    if (text) return bytesOf(text);
    const address = asset("asset-pdf") ? undefined : (await import("./pdf-served")).decoders.get(filename);
    if (!address) throw new Error(`Corvane has no built-in copy of ${filename}.`);
    const answer = await fetchFile(address);
    if (!answer.ok) throw new Error(`Could not load ${filename} (HTTP ${answer.status}).`);
    return new Uint8Array(await answer.arrayBuffer());
  }
}

/** Goes over the options of every document that is opened. Only the factory answers for this place. */
export const CorvanePdfOptions = { wasmUrl: "embedded/", BinaryDataFactory: DecoderFiles };

import { counted, h, inTheBrowser } from "../../base";
import { readTiff, TIFF_PIXELS } from "../../frame";
import type { PdfDocument } from "../../frame/types";
import { pictureOf, type ViewerPage } from "./draw";
import { readWhole, usePdf } from "./pdf-cache";
import type { DocumentFile } from "./types";

/** An open document's pages. Its PDF, when it is one, has words to read and pages still to be drawn. */
export interface OpenedDocument {
  pages: ViewerPage[];
  pdf: PdfDocument | null;
  /** One of its pages is being read: the next waits. */
  isReading?: boolean;
}

const IMAGES = ["image/png", "image/jpeg", "image/gif", "image/webp"];

/** Opens a file and puts its pages into the column. Throws what the signal says when something newer overtakes it. */
export async function openFile(
  file: DocumentFile,
  label: string,
  column: HTMLElement,
  signal: AbortSignal,
): Promise<OpenedDocument> {
  const { mime = "", name = "" } = file;
  if (mime === "application/pdf" || /\.pdf$/i.test(name)) return openPdfPages(file, column, signal);
  if (IMAGES.includes(mime)) return { pages: [await openImage(file, label, column, signal)], pdf: null };
  if (mime === "image/tiff") return { pages: await openTiff(file, column, signal), pdf: null };
  throw new Error(`This viewer shows PDF, TIFF, PNG and JPEG documents, not ${mime || "this file"}.`);
}

async function openPdfPages(file: DocumentFile, column: HTMLElement, signal: AbortSignal): Promise<OpenedDocument> {
  const pdf = await usePdf(file, signal);
  signal.throwIfAborted();
  const first = (await pdf.getPage(1)).getViewport({ scale: 1 });
  signal.throwIfAborted();
  // Every page has the first one's shape until its own is read.
  const shape = first.width / first.height;
  const pages = Array.from({ length: pdf.numPages }, (_, place) => pageBox(place + 1, shape));
  pages[0]!.sized = true;
  column.append(...pages.map(({ box }) => box));
  return { pages, pdf };
}

async function openImage(file: DocumentFile, label: string, column: HTMLElement, signal: AbortSignal) {
  const image = h("img", { alt: label || "Document image" });
  const load = () =>
    new Promise<boolean>((end) => {
      image.onload = () => end(true);
      image.onerror = () => end(false);
      image.src = file.url;
    });
  if (!(await load())) {
    await readWhole(file.url); // a picture doesn't say that its line broke
    await load();
  }
  signal.throwIfAborted();
  const page = pageBox(1, image.naturalWidth / image.naturalHeight || LETTER);
  page.box.append(image);
  column.append(page.box);
  return { ...page, sized: true, image: true };
}

async function openTiff(file: DocumentFile, column: HTMLElement, signal: AbortSignal): Promise<ViewerPage[]> {
  const bytes = await readWhole(file.url);
  signal.throwIfAborted();
  const images = await readTiff(bytes);
  signal.throwIfAborted();
  if (!images.length) throw new Error("There is no picture in this TIFF that can be shown.");
  const { shown, cut } = fitting(images);
  const pages = shown.map((n): ViewerPage => {
    const scan = images[n - 1]!;
    return { ...pageBox(n, scan.aspect), sized: true, scan };
  });
  // A file that can't be read says so at once. The other pages are read as they come near the view.
  pages[0]!.picture = await pictureOf(pages[0]!.scan!);
  signal.throwIfAborted();
  column.append(...pages.map(({ box }) => box));
  if (cut) column.append(h("p", { class: "doc-cut", text: cutNote(cut) }));
  return pages;
}

const BUDGET = 2 * TIFF_PIXELS;

/** The pages, by number, that can be shown together, and how many others there are. One page too large fails them all. */
export function fitting(images: readonly { width: number; height: number; tooLarge: boolean }[]): {
  shown: number[];
  cut: number;
} {
  const shown: number[] = [];
  let pixels = 0;
  for (const [place, { width, height, tooLarge }] of images.entries()) {
    const page = `Page ${place + 1} of this scan is too large to show${inTheBrowser()}`;
    if (tooLarge) throw new Error(`${page} (${width} × ${height}). Save a smaller copy as PNG.`);
    if (pixels + width * height > BUDGET) continue;
    pixels += width * height;
    shown.push(place + 1);
  }
  return { shown, cut: images.length - shown.length };
}

const cutNote = (count: number): string =>
  `${counted(count, "more page")} not shown: this scan is too large to show all at once. Save its pages as separate files, or a smaller copy.`;

const LETTER = 8.5 / 11;

function pageBox(n: number, aspect: number): ViewerPage {
  const box = h("div", { class: "doc-page", style: `aspect-ratio: ${aspect}` });
  const nothing = { source: null, scan: null, canvas: null, picture: null, drawing: null };
  return { n, box, aspect, sized: false, image: false, ...nothing };
}

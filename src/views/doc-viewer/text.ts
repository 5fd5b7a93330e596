import type { PageRect } from "./types";

/**
 * A PDF page's words and where each of their letters stands. The file says only where a piece of text begins, which way
 * it runs and how long it is; a letter's own place comes from measuring the words before it.
 */
export interface PageText {
  width: number;
  height: number;
  /** In the page's own order. Markers, and second copies of words that stand there already, are left out. */
  pieces: Piece[];
  /** Every letter but white space. */
  letters: Letter[];
  /** A place in the page's own space as a point on the page as it is read. */
  toPage(point: Point): Point;
}

export interface Letter {
  /** As quotes are compared: plain quotation marks and hyphens, in lower case. */
  char: string;
  piece: Piece;
  /** Its place in the piece's text. */
  at: number;
  startsWord: boolean;
  /** A hyphen that only breaks a word at the end of a line. */
  soft: boolean;
}

/** Words that the page sets in one go. */
export interface Piece {
  text: string;
  origin: Point;
  /** Which way the line runs, and which way is up, each one unit long. */
  along: Point;
  up: Point;
  length: number;
  fontHeight: number;
  measure: Measure;
  /** Where letters start along the line, by their places, as far as it was asked for. */
  starts: Map<number, number>;
}

export type Point = readonly [x: number, y: number];

/** What is read of the renderer's page. */
export interface ReadablePage {
  getViewport(options: { scale: number }): {
    width: number;
    height: number;
    convertToViewportPoint(x: number, y: number): number[];
  };
  getTextContent(): Promise<{ items: object[]; styles: Record<string, { fontFamily?: string }> }>;
}

interface TextItem {
  str: string;
  transform: number[];
  width: number;
  height: number;
  fontName: string;
  hasEOL: boolean;
}

export async function readPage(page: ReadablePage): Promise<PageText> {
  const view = page.getViewport({ scale: 1 });
  const { items, styles } = await page.getTextContent();
  const toPage = ([x, y]: Point) => view.convertToViewportPoint(x, y) as unknown as Point;
  const text: PageText = { width: view.width, height: view.height, pieces: [], letters: [], toPage };
  const seen = new Set<string>();
  const measures = new Map<string, Measure>();
  let startsWord = true;
  let lineEnded = false;

  for (const item of items) {
    if (!isText(item)) continue;
    const [, , , , e = 0, f = 0] = item.transform;
    // A scan's hidden text layer can repeat typed words in their place.
    const key = `${Math.round(e)} ${Math.round(f)} ${item.str}`;
    if (item.str.trim() && seen.has(key)) continue;
    seen.add(key);
    const family = namedFonts(styles[item.fontName]?.fontFamily || "serif");
    const measure = measures.get(family) ?? measurer(family);
    measures.set(family, measure);
    const piece = pieceOf(item, measure);
    text.pieces.push(piece);
    for (let at = 0; at < item.str.length; at++) {
      const char = item.str[at]!;
      if (isSpace(char)) {
        startsWord = true;
        continue;
      }
      const last = text.letters.at(-1);
      if (last && ACCENT.test(char)) {
        last.char = comparable((last.char + char).normalize("NFC")[0]!);
        continue;
      }
      if (lineEnded) softenHyphen(text.letters, char);
      text.letters.push({ char: comparable(char), piece, at, startsWord, soft: false });
      startsWord = false;
      lineEnded = false;
    }
    if (item.hasEOL) startsWord = lineEnded = true;
  }
  return text;
}

const isText = (item: object): item is TextItem => "str" in item && typeof item.str === "string";

export const isSpace = (char: string): boolean => /\s/.test(char);

/** "north-" at the end of a line and "erly" at the start of the next are one word; "Smith-" and "Jones" are two. */
function softenHyphen(letters: Letter[], next: string): void {
  const [before, last] = letters.slice(-2);
  if (last?.piece.text[last.at] !== "-") return;
  last.soft = /\p{L}/u.test(before!.piece.text[before!.at]!) && /\p{Ll}/u.test(next);
}

const SIGNS = new Map([
  ..."\u2018\u2019\u2032".split("").map((sign) => [sign, "'"] as const),
  ..."\u201c\u201d\u2033".split("").map((sign) => [sign, '"'] as const),
  ..."\u2010\u2011\u2012\u2013\u2014\u2015".split("").map((sign) => [sign, "-"] as const),
  ..."\u00ba\u02da".split("").map((sign) => [sign, "\u00b0"] as const),
]);

/** Some PDFs, as a Mac's, have a letter's accent behind it: together they are one letter. */
const ACCENT = /[\u0300-\u036f]/;

/** One letter for one letter, so that places hold: "İ" in lower case would be two. */
const comparable = (char: string): string => SIGNS.get(char) ?? char.toLowerCase()[0]!;

/** A quote as it is looked for: however it was typed, and without its white space. */
export function comparableQuote(quote: string): string {
  const letters = quote.normalize("NFC").replace(/\s|[\u0300-\u036f]/g, "");
  return letters.split("").map(comparable).join("");
}

function pieceOf({ str, transform, width, height }: TextItem, measure: Measure): Piece {
  const [a = 1, b = 0, c = 0, d = 0, e = 0, f = 0] = transform;
  const run = Math.hypot(a, b) || 1;
  const rise = Math.hypot(c, d);
  return {
    text: str,
    origin: [e, f],
    along: [a / run, b / run],
    up: [c / (rise || 1), d / (rise || 1)],
    length: width,
    fontHeight: rise || height || 10,
    measure,
    starts: new Map(),
  };
}

/** How far along its line the letter starts; for the place after the last one, where the piece ends. */
export function startOf(piece: Piece, at: number): number {
  const { text, length, starts, measure } = piece;
  let start = starts.get(at);
  if (start === undefined) {
    start = (length * measure(text.slice(0, at))) / (measure(text) || 1);
    starts.set(at, start);
  }
  return start;
}

/**
 * The renderer names only the kind of a font. Which one a browser takes for that is its user's choice, and Firefox's on
 * Linux is a fifth wider than what such a page is set in: its words would be marked beside where they stand.
 */
function namedFonts(family: string): string {
  if (family === "serif") return '"Times New Roman", Times, serif';
  if (family === "sans-serif") return "Arial, Helvetica, sans-serif";
  return family === "monospace" ? '"Courier New", Courier, monospace' : family;
}

type Measure = (text: string) => number;

let canvas: CanvasRenderingContext2D | null = null;
let font = "";

/**
 * How wide words are in a font. Each word is measured once a page, since a page asks for every beginning of its lines:
 * measuring those as they are takes ten times as long.
 */
function measurer(fontFamily: string): Measure {
  const widths = new Map<string, number>();
  const widthOf = (word: string): number => {
    let width = widths.get(word);
    if (width === undefined) {
      canvas ??= document.createElement("canvas").getContext("2d")!;
      if (font !== fontFamily) canvas.font = `100px ${fontFamily}`; // reading a font takes longer than measuring with it
      font = fontFamily;
      width = canvas.measureText(word).width;
      widths.set(word, width);
    }
    return width;
  };
  return (text) => (text.match(/\s|\S+/g) ?? []).reduce((width, word) => width + widthOf(word), 0);
}

/** A point so far along the piece's line and so many font heights above it, on the page as it is read. */
export function pointOn(page: PageText, piece: Piece, along: number, heights: number): Point {
  const { origin, up, fontHeight } = piece;
  const rise = heights * fontHeight;
  return page.toPage([
    origin[0] + along * piece.along[0] + rise * up[0],
    origin[1] + along * piece.along[1] + rise * up[1],
  ]);
}

const BELOW = -0.24;
const ABOVE = 0.86;

/** The box of the piece's letters from one place up to another, which is left out. */
export function boxOf(page: PageText, piece: Piece, from = 0, to = piece.text.length): PageRect {
  const start = from ? startOf(piece, from) : 0;
  const end = to < piece.text.length ? startOf(piece, to) : piece.length;
  const corners = [start, end].flatMap((s) => [pointOn(page, piece, s, BELOW), pointOn(page, piece, s, ABOVE)]);
  const xs = corners.map(([x]) => x / page.width);
  const ys = corners.map(([, y]) => y / page.height);
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
}

import type { Annotation } from "../../chain/types";
import {
  boxOf,
  comparableQuote,
  isSpace,
  type Letter,
  type PageText,
  type Piece,
  type Point,
  pointOn,
  type ReadablePage,
  readPage,
  startOf,
} from "./text";
import type { PageRect } from "./types";

/** One way to read a page's letters on end: with the hyphens that only break lines, or without them. */
interface Reading {
  letters: Letter[];
  text: string;
  /** Whether a word can begin or end before each letter, and after the last. */
  edges: boolean[];
}

/** A quote's letters where they stand once. */
type Run = Letter[];

/** Where each annotation's words stand on the page, by the annotation's id. Those that stand nowhere are left out. */
export async function locateQuotes(
  page: ReadablePage,
  annotations: readonly Annotation[],
): Promise<Map<string, PageRect[]>> {
  const text = await readPage(page);
  const readings = readingsOf(text);
  const found = new Map<string, PageRect[]>();
  for (const annotation of annotations) {
    try {
      const rects = locate(text, readings, annotation);
      if (rects.length) found.set(annotation.id, rects);
    } catch {
      // A file can hold anything in an annotation. The others are still found.
    }
  }
  return found;
}

function locate(text: PageText, readings: Reading[], annotation: Annotation): PageRect[] {
  const marked = usableRects(annotation);
  const quote = comparableQuote(String(annotation.quote ?? ""));
  if (!quote) return marked;
  const lists = findQuote(readings, quote);
  // The marked place says which of the quote's places is meant: words tidied since can carry a stale number.
  if (marked.length) return nearest(text, lists, marked) ?? marked;
  const run = firstFound(lists)[occurrenceOf(annotation) - 1];
  return run ? rectsOf(text, run) : [];
}

/**
 * Which of a quote's places on the page is meant, from 1: of an annotation whose words are corrected, the one with most of
 * those it had, else the first. 0 where the page doesn't have the quote.
 */
export async function occurrenceOn(page: ReadablePage, quote: string, before?: Annotation): Promise<number> {
  const readings = readingsOf(await readPage(page));
  const runsOf = (words: unknown) => firstFound(findQuote(readings, comparableQuote(String(words ?? ""))));
  const had = new Set(before && runsOf(before.quote)[occurrenceOf(before) - 1]);
  const kept = runsOf(quote).map((run) => run.filter((letter) => had.has(letter)).length);
  return kept.indexOf(Math.max(...kept)) + 1;
}

function occurrenceOf({ occurrence }: Annotation): number {
  const number = Math.trunc(Number(occurrence));
  return number > 0 ? number : 1;
}

/** The boxes stored with an annotation, where they can be read as such. */
export function usableRects({ rects }: Annotation): PageRect[] {
  if (!Array.isArray(rects)) return [];
  const isNumber = (value: unknown) => value !== null && value !== "" && Number.isFinite(Number(value));
  return rects
    .filter((rect: unknown) => Array.isArray(rect) && rect.length === 4 && rect.every(isNumber))
    .map((rect) => rect.map(Number) as PageRect);
}

/** Of all the quote's places, the one that covers most of the marked boxes. */
function nearest(text: PageText, lists: Run[][], marked: PageRect[]): PageRect[] | null {
  const touched = new Map<Piece, boolean>();
  const isTouched = ({ piece }: Letter) => {
    if (!touched.has(piece)) touched.set(piece, overlap([boxOf(text, piece)], marked) > 0);
    return touched.get(piece);
  };
  let best: PageRect[] | null = null;
  let most = 0;
  for (const run of lists.flat()) {
    if (!run.some(isTouched)) continue; // a page has hundreds of places for a short word, and measuring takes time
    const rects = rectsOf(text, run);
    const covered = overlap(rects, marked);
    if (covered > most) [best, most] = [rects, covered];
  }
  return best;
}

function overlap(some: PageRect[], others: PageRect[]): number {
  let area = 0;
  for (const [left, top, right, bottom] of some)
    for (const [x0, y0, x1, y1] of others) {
      const width = Math.min(right, x1) - Math.max(left, x0);
      const height = Math.min(bottom, y1) - Math.max(top, y0);
      if (width > 0 && height > 0) area += width * height;
    }
  return area;
}

function readingsOf({ letters }: PageText): Reading[] {
  const whole = letters.some(({ soft }) => soft) ? [letters, letters.filter(({ soft }) => !soft)] : [letters];
  return whole.map((letters) => ({
    letters,
    text: letters.map(({ char }) => char).join(""),
    edges: Array.from({ length: letters.length + 1 }, (_, place) => isEdge(letters, place)),
  }));
}

function isEdge(letters: Letter[], place: number): boolean {
  const [before, after] = [letters[place - 1], letters[place]];
  if (!before || !after || after.startsWord) return true;
  return !(isWord(before) && isWord(after)) && !isInNumber(letters, place);
}

const isWord = ({ char }: Letter): boolean => /[\p{L}\p{N}]/u.test(char);
const isDigit = (letter?: Letter): boolean => !!letter && /[0-9]/.test(letter.char);

/** "1,100" and "2.5" are one word each. */
function isInNumber(letters: Letter[], place: number): boolean {
  return [place - 1, place].some((mark) => {
    const sign = letters[mark]!;
    const next = letters[mark + 1];
    const joins = (sign.char === "," || sign.char === ".") && isDigit(letters[mark - 1]) && isDigit(next);
    return joins && !(mark < place ? sign : next!).startsWord;
  });
}

/** The quote's places: whole words, then anywhere; then both again without the hyphens that break lines. */
function findQuote(readings: Reading[], quote: string): Run[][] {
  return readings.flatMap(({ letters, text, edges }) => {
    const places: number[] = [];
    for (let at = text.indexOf(quote); quote && at >= 0; at = text.indexOf(quote, at + 1)) places.push(at);
    const whole = places.filter((at) => edges[at] && edges[at + quote.length]);
    return [whole, places].map((list) => list.map((at) => letters.slice(at, at + quote.length)));
  });
}

const firstFound = (lists: Run[][]): Run[] => lists.find((runs) => runs.length) ?? [];

const SAME_LINE = 0.004;
const SAME_WORDS = 0.02;

/** A box for each line of the run. */
function rectsOf(text: PageText, run: Run): PageRect[] {
  const spans = new Map<Piece, { from: number; to: number }>();
  for (const { piece, at } of run) {
    const span = spans.get(piece);
    if (!span) spans.set(piece, { from: at, to: at + 1 });
    else [span.from, span.to] = [Math.min(span.from, at), Math.max(span.to, at + 1)];
  }
  const boxes = [...spans].map(([piece, { from, to }]) => boxOf(text, piece, from, to));
  if (boxes.length < 2) return boxes;

  const lines: PageRect[][] = [];
  for (const box of boxes.sort((one, other) => one[1] - other[1])) {
    const line = lines.at(-1);
    if (line && box[1] - line[0]![1] < SAME_LINE) line.push(box);
    else lines.push([box]);
  }
  return lines.flatMap(joined);
}

function joined(line: PageRect[]): PageRect[] {
  const rects: PageRect[] = [];
  for (const box of line.sort((one, other) => one[0] - other[0])) {
    const last = rects.at(-1);
    if (!last || box[0] - last[2] >= SAME_WORDS) rects.push([...box]);
    else
      [last[1], last[2], last[3]] = [Math.min(last[1], box[1]), Math.max(last[2], box[2]), Math.max(last[3], box[3])];
  }
  return rects;
}

/** The letters of one piece that lie inside a box. */
interface Part {
  piece: Piece;
  text: string;
  /** Where its first letter starts and its last one ends, in the page's own space. */
  start: Point;
  end: Point;
  /** The first that is no white space. */
  first: number;
  count: number;
}

/** The words inside a box, and which of their places on the page that is. */
export async function textInRect(page: ReadablePage, rect: PageRect): Promise<{ quote: string; occurrence: number }> {
  const text = await readPage(page);
  const parts = mainDirection(
    text.pieces.map((piece) => partInside(text, piece, rect)).filter((part) => part !== null),
  );
  const words = parts.map((part, place) => (place && !areGlued(parts[place - 1]!, part) ? " " : "") + part.text);
  const quote = words.join("").replace(/\s+/g, " ").trim();
  return { quote, occurrence: quote ? occurrenceAt(text, quote, parts[0]!) : 1 };
}

function occurrenceAt(text: PageText, quote: string, { piece, first }: Part): number {
  const placeOf = new Map(text.letters.map((letter, place) => [letter, place]));
  const here = text.letters.findIndex((letter) => letter.piece === piece && letter.at === first);
  const runs = firstFound(findQuote(readingsOf(text), comparableQuote(quote)));
  return 1 + runs.filter(([letter]) => placeOf.get(letter!)! < here).length;
}

function partInside(text: PageText, piece: Piece, rect: PageRect): Part | null {
  if (!piece.text.trim() || !overlap([boxOf(text, piece)], [rect])) return null;
  const inside = lettersInside(text, piece, rect);
  const written = inside.filter((at) => !isSpace(piece.text[at]!));
  if (!written.length) return null;
  const place = (along: number): Point => [
    piece.origin[0] + along * piece.along[0],
    piece.origin[1] + along * piece.along[1],
  ];
  return {
    piece,
    text: inside.map((at) => piece.text[at]).join(""),
    start: place(startOf(piece, inside[0]!)),
    end: place(startOf(piece, inside.at(-1)! + 1)),
    first: written[0]!,
    count: written.length,
  };
}

const MIDDLE = 0.31;

function lettersInside(text: PageText, piece: Piece, [x0, y0, x1, y1]: PageRect): number[] {
  return [...Array(piece.text.length).keys()].filter((at) => {
    const middle = (startOf(piece, at) + startOf(piece, at + 1)) / 2;
    const [x, y] = pointOn(text, piece, middle, MIDDLE);
    return x >= x0 * text.width && x <= x1 * text.width && y >= y0 * text.height && y <= y1 * text.height;
  });
}

/** Without what crosses the words: a watermark set at a slant, a stamp set sideways. */
function mainDirection(parts: Part[]): Part[] {
  const counts = new Map<number, number>();
  for (const part of parts) counts.set(directionOf(part), (counts.get(directionOf(part)) ?? 0) + part.count);
  const most = Math.max(...counts.values());
  const main = [...counts].find(([, count]) => count === most)?.[0];
  return parts.filter((part) => directionOf(part) === main);
}

/** In steps of 5 degrees; half a turn is the same whichever way it is reached. */
function directionOf({ piece: { along } }: Part): number {
  return (Math.round((Math.atan2(along[1], along[0]) * 36) / Math.PI) + 72) % 72;
}

/** Whether two parts are one word that the page sets in two pieces. They may run in any direction. */
function areGlued(earlier: Part, later: Part): boolean {
  const { along, fontHeight } = later.piece;
  const [x, y] = [later.start[0] - earlier.end[0], later.start[1] - earlier.end[1]];
  const gap = x * along[0] + y * along[1];
  const offset = x * along[1] - y * along[0];
  const touch = Math.abs(offset) < 0.3 * fontHeight && Math.abs(gap) < 0.15 * fontHeight;
  return touch && !isSpace(earlier.text.at(-1)!) && !isSpace(later.text[0]!);
}

/** The box of the word at or beside a point of the page. */
export async function wordAt(page: ReadablePage, x: number, y: number): Promise<PageRect | null> {
  const text = await readPage(page);
  const distance = ([x0, y0, x1, y1]: PageRect) =>
    Math.hypot(Math.max(x0 - x, 0, x - x1) * text.width, Math.max(y0 - y, 0, y - y1) * text.height);
  let nearest: { piece: Piece; at: number } | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const piece of text.pieces) {
    if (!piece.text.trim() || distance(boxOf(text, piece)) > piece.fontHeight) continue;
    for (let at = 0; at < piece.text.length; at++) {
      if (isSpace(piece.text[at]!)) continue;
      const away = distance(boxOf(text, piece, at, at + 1));
      if (away < least) [nearest, least] = [{ piece, at }, away];
    }
  }
  if (!nearest || least > nearest.piece.fontHeight / 2) return null;
  const { piece, at } = nearest;
  const from = at - /\S*$/.exec(piece.text.slice(0, at))![0].length;
  return boxOf(text, piece, from, at + /^\S*/.exec(piece.text.slice(at))![0].length);
}

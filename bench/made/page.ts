/*
 * Makes a page of filler deed text in the shape that a PDF reader hands to a viewer, and
 * annotations that quote it. The page carries its plain lines beside the text items, because the
 * annotations cut their quotes from those lines and place their boxes by the number of them. Both
 * draw from a seeded chance, so equal arguments give equal results.
 */
import type { Annotation } from "../../src/chain/types";
import type { ReadablePage } from "../../src/views/doc-viewer/text";
import { chanceFrom } from "./random";

const WORDS =
  "beginning at an iron pin set in the stone wall on the northerly side of Mill Road thence north 42 degrees east by land now or formerly of Howe 120.5 feet to a corner of the same premises conveyed".split(
    " ",
  );
const [WIDTH, HEIGHT, LINE] = [612, 792, 90];

export interface MadeUpPage extends ReadablePage {
  lines: readonly string[];
}

/** A closely typed deed, a line of text to a piece. */
export function madeUpPage(characters: number, seed = 1): MadeUpPage {
  const chance = chanceFrom(seed);
  // Rounded up to whole lines: 1,000 characters become 12 lines of 90, so 1,080.
  const lines = Array.from({ length: Math.ceil(characters / LINE) }, () => {
    let line = "";
    while (line.length < LINE) line += `${chance.one(WORDS)} `;
    return line.slice(0, LINE);
  });
  const height = (HEIGHT - 80) / lines.length;
  const items = lines.map((str, i) => ({
    str,
    transform: [8, 0, 0, 8, 40, HEIGHT - 40 - i * height],
    width: WIDTH - 80,
    height: 8,
    fontName: "f1",
    hasEOL: true,
  }));
  return {
    lines,
    getViewport: () => ({ width: WIDTH, height: HEIGHT, convertToViewportPoint: (x, y) => [x, HEIGHT - y] }),
    getTextContent: async () => ({ items, styles: { f1: { fontFamily: "serif" } } }),
  };
}

/** Quotes of the page's words; a third are short and common, and marked by boxes as well. */
export function annotationsOn({ lines }: MadeUpPage, count: number, seed = 2): Annotation[] {
  const chance = chanceFrom(seed);
  return Array.from({ length: count }, (_, i) => {
    // Stops short of the last line so that at + 1 exists; the page needs two lines or more.
    const at = chance.whole(lines.length - 1);
    // The first word is dropped, since the cut at 90 characters may have left only its end.
    const words = `${lines[at]} ${lines[at + 1]}`.split(" ").slice(1);
    // The line's baseline as a share of the height, from the top: with 12 lines, index 3 gives (40
    // + 3 × 59.33) / 792, about 0.275.
    const top = (40 + ((HEIGHT - 80) / lines.length) * at) / HEIGHT;
    const marked = i % 3 === 0;
    return {
      id: `n${i + 1}`,
      page: 1,
      quote: marked ? chance.one(["the", "Howe", "feet", "land"]) : words.slice(0, 8 + chance.whole(10)).join(" "),
      ...(marked && { rects: [[0.1, top - 0.01, 0.8, top]] }),
      target: { kind: "parcel", ids: ["L1"] },
    } as Annotation;
  });
}

/** Sets an instrument's words on the registry's pages, and says where on them stands what names something. */
import type { AnnotationTarget } from "../../src/chain/types";
import { type Around, caption, type Paragraph, recordOf, type Style, styleOf, textOf } from "./clauses";
import type { Deed } from "./deeds";
import { longDate } from "./numbers";
import { box, type Font, lettering, line, type Page, pdfFile, widthOf } from "./pdf";
import { type Naming, plain } from "./words";

export interface DeedFile {
  bytes: Uint8Array;
  pages: number;
  annotations: MarkedWords[];
}

/** An annotation that has no id yet. */
export interface MarkedWords {
  page: number;
  quote: string;
  occurrence?: number;
  target: AnnotationTarget;
  certainty: string;
}

interface Look {
  font: Font;
  bold: Font;
  signature: Font;
  size: number;
  leading: number;
  margin: number;
  indent: number;
  paper: string;
  ink: string;
  justified: boolean;
}

const LOOKS: Record<Style, Look> = {
  old: {
    font: "Times-Roman",
    bold: "Times-Italic",
    signature: "Times-Italic",
    size: 12.5,
    leading: 18,
    margin: 84,
    indent: 24,
    paper: "#f7f0de",
    ink: "#33271a",
    justified: true,
  },
  plain: {
    font: "Courier",
    bold: "Courier-Bold",
    signature: "Times-Italic",
    size: 10.5,
    leading: 17,
    margin: 72,
    indent: 38,
    paper: "#fbfaf4",
    ink: "#1f2328",
    justified: false,
  },
  modern: {
    font: "Times-Roman",
    bold: "Times-Bold",
    signature: "Times-Italic",
    size: 11.5,
    leading: 16.5,
    margin: 76,
    indent: 0,
    paper: "#ffffff",
    ink: "#111111",
    justified: false,
  },
};

const [WIDTH, HEIGHT] = [612, 792];
const TOP = 700;
const BOTTOM = 78;

interface Line {
  words: string;
  x: number;
  font: Font;
  size: number;
  spread: number;
  /** The room above it, more than between two lines. */
  gap: number;
  /** What is named on it; `first` where the naming words begin here and not on the line before. */
  namings: { naming: Naming; first: boolean }[];
}

export function deedFile(deed: Deed, around: Around): DeedFile {
  const look = LOOKS[styleOf(deed)];
  const sheets = paged(
    textOf(deed, around).flatMap((paragraph) => linesOf(paragraph, look)),
    look,
  );
  const pages = sheets.map((lines, i) => pageOf(deed, lines, look, i, sheets.length));
  return {
    bytes: pdfFile(`${deed.type}, ${recordOf(deed)}`, pages),
    pages: pages.length,
    annotations: sheets.flatMap(namedOn),
  };
}

function linesOf({ words, look: kind }: Paragraph, look: Look): Line[] {
  const text = plain(words).replace(/\s+$/, "");
  const isTitle = kind === "title" || kind === "heading";
  const font = isTitle ? look.bold : kind === "signature" ? look.signature : look.font;
  const size = look.size * (kind === "title" ? 1.35 : kind === "signature" ? 1.2 : 1);
  const measure = WIDTH - 2 * look.margin;
  const starts = startsOf(words);
  const indent = kind ? 0 : look.indent;

  const lines: Line[] = [];
  for (let from = 0; from < text.length; ) {
    const room = measure - (lines.length ? 0 : indent);
    const to = lineEnd(text, from, (piece) => widthOf(piece, font, size) <= room);
    const piece = text.slice(from, to).trimEnd();
    const left = room - widthOf(piece, font, size);
    const spaces = piece.split(" ").length - 1;
    const isLast = to >= text.length;
    const begins = starts.filter(({ start, end }) => start < to && end > from);
    lines.push({
      words: piece,
      x: look.margin + (isTitle ? left / 2 : kind === "signature" ? measure * 0.5 : measure - room),
      font,
      size,
      spread: look.justified && !isLast && !kind ? left / spaces : 0,
      gap: lines.length ? 0 : kind === "signature" ? 10 : 7,
      namings: begins.map(({ naming, start }) => ({ naming, first: start >= from })),
    });
    from = to;
  }
  return lines;
}

function startsOf(words: Paragraph["words"]) {
  let at = 0;
  return words.flatMap((part) => {
    const start = at;
    at += plain([part]).length;
    return typeof part === "string" ? [] : [{ naming: part, start, end: at }];
  });
}

function lineEnd(text: string, from: number, fits: (piece: string) => boolean): number {
  let end = from;
  for (let next = from; next < text.length; ) {
    const space = text.indexOf(" ", next);
    next = space < 0 ? text.length : space + 1;
    if (end > from && !fits(text.slice(from, next).trimEnd())) break;
    end = next;
  }
  return end;
}

/** Turns the page between lines, but never within words that name something. */
function paged(lines: Line[], look: Look): Line[][] {
  const sheets: Line[][] = [[]];
  let y = TOP;
  for (const line of lines) {
    y -= look.leading + line.gap;
    if (y < BOTTOM) {
      const full = sheets.at(-1)!;
      let keep = full.length;
      let next = line;
      while (next.namings.some(({ first }) => !first)) next = full[--keep]!;
      const moved = full.splice(keep);
      sheets.push(moved);
      y = TOP - look.leading - moved.reduce((sum, { gap }) => sum + look.leading + gap, 0);
    }
    sheets.at(-1)!.push(line);
  }
  return sheets;
}

function pageOf(deed: Deed, lines: Line[], look: Look, index: number, count: number): Page {
  let y = TOP;
  const drawing = [box(0, 0, WIDTH, HEIGHT, { fill: look.paper })];
  for (const { words, x, font, size, spread, gap } of lines) {
    y -= look.leading + gap;
    drawing.push(lettering(words, { at: [x, y], font, size, spread, colour: look.ink }));
  }
  drawing.push(...furniture(deed, look, index, count));
  return { width: WIDTH, height: HEIGHT, drawing };
}

/** What the registry adds: its book and page, and when it took the instrument in. */
function furniture(deed: Deed, look: Look, index: number, count: number): string[] {
  const [book, page] = deed.at.split("/");
  const [style, ink] = [styleOf(deed), look.ink];
  const isFirst = index === 0;
  const number = page ? String(Number(page) + index) : "";
  if (style === "old") {
    const rule = { stroke: "#b98a6a", width: 0.6 };
    return [
      ...[66, 69, WIDTH - 66].map((x) =>
        line(
          [
            [x, 40],
            [x, 740],
          ],
          rule,
        ),
      ),
      line(
        [
          [40, 712],
          [WIDTH - 40, 712],
        ],
        rule,
      ),
      lettering(number || `Docket ${deed.at}`, {
        at: [WIDTH - 70, 720],
        size: 15,
        font: "Times-Italic",
        align: "right",
        colour: ink,
      }),
      ...(isFirst
        ? [
            lettering(page ? `Hancock Registry, Vol. ${book}` : "Hancock Probate", {
              at: [72, 720],
              size: 11,
              font: "Times-Italic",
              colour: ink,
            }),
            lettering(caption(deed), {
              at: [57, 700],
              size: 10.5,
              font: "Times-Italic",
              align: "right",
              turn: 90,
              colour: ink,
            }),
          ]
        : []),
      ...(index === count - 1
        ? [
            lettering(`Rec’d ${longDate(deed.recorded)}, ${hourOf(deed)}, and entered by the Register.`, {
              at: [84, 52],
              size: 10.5,
              font: "Times-Italic",
              colour: ink,
            }),
          ]
        : []),
    ];
  }
  const stamp = style === "plain" ? "#5b4a8a" : "#444444";
  const mark = page ? `BK ${book!.padStart(4, "0")} PG ${number.padStart(3, "0")}` : `DOCKET ${deed.at}`;
  const received = page
    ? [
        "HANCOCK COUNTY REGISTRY OF DEEDS",
        `RECEIVED ${longDate(deed.recorded).toUpperCase()}`,
        hourOf(deed).toUpperCase(),
      ]
    : ["HANCOCK COUNTY PROBATE COURT", `FILED ${longDate(deed.recorded).toUpperCase()}`];
  const turn = style === "plain" ? 2.2 : 0;
  return [
    lettering(mark, { at: [WIDTH - 72, 736], size: 13, font: "Helvetica-Bold", align: "right", colour: stamp }),
    ...(isFirst
      ? received.map((words, i) =>
          lettering(words, { at: [72, 740 - 11 * i], size: 7.5, font: "Helvetica-Bold", turn, colour: stamp }),
        )
      : []),
    ...(count > 1
      ? [
          lettering(`Page ${index + 1} of ${count}`, {
            at: [WIDTH / 2, 44],
            size: 8.5,
            font: look.font,
            align: "middle",
            colour: ink,
          }),
        ]
      : []),
  ];
}

/** Some hour of the registry's day, the same each time. */
function hourOf({ at }: Deed): string {
  const [hour, minute] = [9 + (Number(at.replace(/\D/g, "")) % 7), (Number(at.replace(/\D/g, "")) * 7) % 60];
  return `${hour > 12 ? hour - 12 : hour} h. ${minute} m. ${hour < 12 ? "A.M." : "P.M."}`;
}

/** What the page's words name, each with its page and, where the words stand there more than once, which of them it is. */
function namedOn(lines: Line[], index: number): MarkedWords[] {
  const text = lines.map(({ words }) => words).join(" ");
  const seen = new Map<string, number>();
  let lineStart = 0;
  const found: MarkedWords[] = [];
  for (const { words, namings } of lines) {
    for (const { naming, first } of namings) {
      if (!first) continue;
      const places = placesOf(text, naming.words);
      const from = Math.max(lineStart, (seen.get(naming.words) ?? -1) + 1);
      const occurrence = places.findIndex((place) => place >= from) + 1;
      if (!occurrence) throw new Error(`"${naming.words}" isn't on its page`);
      seen.set(naming.words, places[occurrence - 1]!);
      const { target, certainty } = naming;
      found.push({ page: index + 1, quote: naming.words, ...(occurrence > 1 && { occurrence }), target, certainty });
    }
    lineStart += words.length + 1;
  }
  return found;
}

/** Where the words stand as whole words, however they are written large or small. */
function placesOf(text: string, words: string): number[] {
  const pattern = words.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  return [...text.matchAll(new RegExp(`(?<![\\p{L}\\p{N}])${pattern}(?![\\p{L}\\p{N}])`, "giu"))].map(
    ({ index }) => index,
  );
}

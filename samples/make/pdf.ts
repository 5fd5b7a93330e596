/** A small PDF writer: lines, shapes and words in the fonts that every reader has. Nothing is packed, so the same pages
 * always give the same bytes. */
import { type Font, widthOf } from "./font-widths";

export type { Font };
export { widthOf };

/** A place on the page, in points from its lower left corner. */
export type Spot = readonly [x: number, y: number];

/** `drawing` is what `words` and `line` give, one after the other. */
export interface Page {
  width: number;
  height: number;
  drawing: string[];
}

export interface Lettering {
  at: Spot;
  font?: Font;
  size: number;
  colour?: string;
  align?: "left" | "middle" | "right";
  /** Degrees, turning left. */
  turn?: number;
  /** Extra width of each space, for a line that fills its measure. */
  spread?: number;
}

export interface Pen {
  stroke?: string;
  fill?: string;
  width?: number;
  dash?: readonly number[];
  close?: boolean;
  /** Rounds the corners into one running curve. */
  smooth?: boolean;
}

const FONTS: Font[] = [
  "Times-Roman",
  "Times-Bold",
  "Times-Italic",
  "Helvetica",
  "Helvetica-Bold",
  "Courier",
  "Courier-Bold",
];

export function lettering(words: string, options: Lettering): string {
  const { at, font = "Helvetica", size, colour = "#000000", align = "left", turn = 0, spread = 0 } = options;
  const back = { left: 0, middle: 0.5, right: 1 }[align] * widthOf(words, font, size);
  const angle = (turn * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [x, y] = [at[0] - back * cos, at[1] - back * sin];
  return [
    `BT ${colourOf(colour)} rg /F${FONTS.indexOf(font)} ${short(size)} Tf`,
    spread ? `${short(spread)} Tw` : "0 Tw",
    `${[cos, sin, -sin, cos, x, y].map(short).join(" ")} Tm (${escaped(words)}) Tj ET`,
  ].join(" ");
}

export function line(spots: readonly Spot[], pen: Pen): string {
  const { stroke, fill, width = 0.5, dash = [], close, smooth } = pen;
  const paint = stroke && fill ? "B" : fill ? "f" : "S";
  return [
    "q 1 j 1 J",
    fill && `${colourOf(fill)} rg`,
    stroke && `${colourOf(stroke)} RG ${short(width)} w [${dash.map(short).join(" ")}] 0 d`,
    smooth ? curve(spots) : spots.map(([x, y], i) => `${short(x)} ${short(y)} ${i ? "l" : "m"}`).join(" "),
    close && "h",
    `${paint} Q`,
  ]
    .filter(Boolean)
    .join(" ");
}

export function circle([x, y]: Spot, radius: number, pen: Pen): string {
  const around = Array.from({ length: 24 }, (_, i): Spot => {
    const angle = (i * Math.PI) / 12;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
  return line(around, { ...pen, close: true });
}

export const box = (x: number, y: number, width: number, height: number, pen: Pen): string =>
  line(
    [
      [x, y],
      [x + width, y],
      [x + width, y + height],
      [x, y + height],
    ],
    { ...pen, close: true },
  );

/** Runs through every spot, turning evenly from one to the next. */
function curve(spots: readonly Spot[]): string {
  const parts = [`${short(spots[0]![0])} ${short(spots[0]![1])} m`];
  for (let i = 0; i < spots.length - 1; i++) {
    const [before, from, to, after] = [
      spots[i - 1] ?? spots[i]!,
      spots[i]!,
      spots[i + 1]!,
      spots[i + 2] ?? spots[i + 1]!,
    ];
    const handles = [
      from[0] + (to[0] - before[0]) / 6,
      from[1] + (to[1] - before[1]) / 6,
      to[0] - (after[0] - from[0]) / 6,
      to[1] - (after[1] - from[1]) / 6,
    ];
    parts.push(`${[...handles, ...to].map(short).join(" ")} c`);
  }
  return parts.join(" ");
}

export function pdfFile(title: string, pages: readonly Page[]): Uint8Array {
  const first = 4 + FONTS.length;
  const kids = pages.map((_, i) => `${first + 2 * i} 0 R`).join(" ");
  const fonts = FONTS.map((_, i) => `/F${i} ${4 + i} 0 R`).join(" ");
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    `<< /Type /Pages /Count ${pages.length} /Kids [${kids}] >>`,
    `<< /Title (${escaped(title)}) /Producer (Corvane) >>`,
    ...FONTS.map((font) => `<< /Type /Font /Subtype /Type1 /BaseFont /${font} /Encoding /WinAnsiEncoding >>`),
    ...pages.flatMap(({ width, height, drawing }, i) => {
      const content = drawing.join("\n");
      const place = `/MediaBox [0 0 ${width} ${height}] /Resources << /Font << ${fonts} >> >>`;
      return [
        `<< /Type /Page /Parent 2 0 R ${place} /Contents ${first + 2 * i + 1} 0 R >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ];
    }),
  ];

  let file = "%PDF-1.4\n";
  const places = objects.map((object, i) => {
    const place = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, "0")} 00000 n \n`;
  });
  const end = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join("")}`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R /Info 3 0 R >>\nstartxref\n${end}\n%%EOF\n`;
  return Uint8Array.from(file, (sign) => sign.charCodeAt(0));
}

/** The signs that the fonts keep elsewhere than Unicode does. */
const MOVED = new Map([
  ["‘", 0x91],
  ["’", 0x92],
  ["“", 0x93],
  ["”", 0x94],
  ["–", 0x96],
  ["—", 0x97],
]);

function escaped(words: string): string {
  return words.replace(/[\\()]/g, "\\$&").replace(/[^\x20-\x7e]/g, (sign) => {
    const code = MOVED.get(sign) ?? sign.charCodeAt(0);
    if (code > 0xff) throw new Error(`The fonts have no "${sign}", asked for in "${words}"`);
    return `\\${code.toString(8).padStart(3, "0")}`;
  });
}

const colourOf = (hex: string): string =>
  [1, 3, 5].map((at) => short(Number.parseInt(hex.slice(at, at + 2), 16) / 255)).join(" ");

const short = (number: number): string => String(Number(number.toFixed(3)) + 0);

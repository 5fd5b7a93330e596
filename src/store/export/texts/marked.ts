/** Texts with formatting codes between their words, where a backslash begins a code and not only a folder. */

import type { Scrub } from "../scrub";

interface Notation {
  /** A code, or a piece of words. */
  piece: RegExp;
  /** The codes that end a paragraph. */
  ends: RegExp;
  read(words: string): string;
  write(words: string): string;
}

/** A long text of a CAD drawing. */
export const scrubMtext = (text: string, scrub: Scrub): string => scrubMarked(text, MTEXT, scrub);

const MTEXT: Notation = {
  piece: /(?<code>\\[PXN~LlOoKk]|\\[ACFfHQTWpS][^;\\{}]{0,200};|[{}])|\\.?|[^\\{}]+/gs,
  ends: /^\\[PXN]$/,
  read: (words) => words.replace(/\\([\\{}])/g, "$1"),
  write: (words) => words.replace(/[\\{}]/g, "\\$&"),
};

export const scrubRtf = (text: string, scrub: Scrub): string => scrubMarked(text, RTF, scrub);

const WINDOWS = new TextDecoder("windows-1252");

const RTF: Notation = {
  piece: /(?<code>\\(?!u-?\d)[a-z]+(?:-?\d+)? ?|\\\*|[{}])|\\(?:u-?\d+ ?|'[\da-f]{2}|.)?|[^\\{}]+/gis,
  ends: /^\\(?:pard?|sectd?|page|line|cell|row|tab)\b/,
  read: (words) =>
    words.replace(/\\u(-?\d+) ?(?:\\'[\da-f]{2}|\?)?|\\'([\da-f]{2})|\\([\\{}])|[\r\n]/gi, (_, code, hex, sign) => {
      if (hex) return WINDOWS.decode(Uint8Array.of(Number.parseInt(hex, 16)));
      return code ? String.fromCharCode(Number(code)) : (sign ?? "");
    }),
  write: (words) => words.replace(/[\\{}]/g, "\\$&").replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0)}?`),
};

function scrubMarked(text: string, notation: Notation, scrub: Scrub): string {
  const { piece, ends } = notation;
  let scrubbed = "";
  let paragraph: Piece[] = [];
  for (const { 0: source, groups } of text.matchAll(piece)) {
    const isCode = groups?.code !== undefined;
    const last = paragraph.at(-1);
    if (last && !isCode && !last.isCode) last.source += source;
    else paragraph.push({ source, isCode });
    if (!isCode || !ends.test(source)) continue;
    scrubbed += scrubParagraph(paragraph, notation, scrub);
    paragraph = [];
  }
  return scrubbed + scrubParagraph(paragraph, notation, scrub);
}

interface Piece {
  source: string;
  isCode: boolean;
}

/**
 * What is private may have a code in its midst. Then the paragraph's words stand together, where its first ones stood:
 * better its bold words lost than a password kept.
 */
function scrubParagraph(paragraph: readonly Piece[], { read, write }: Notation, scrub: Scrub): string {
  const words = paragraph.map(({ source, isCode }) => (isCode ? "" : read(source)));
  const apart = words.map((some) => scrub(some));
  const together = scrub(words.join(""));
  const first = words.findIndex((some) => some !== "");
  const kept = apart.join("") === together ? apart : words.map((_, at) => (at === first ? together : ""));
  return paragraph
    .map(({ source, isCode }, at) => (isCode || kept[at] === words[at] ? source : write(kept[at]!)))
    .join("");
}

import { decimals } from "../../../base";
import { between, wholeTurn } from "../numbers";
import type { SheetSource } from "../types";

/** How a sheet's words read. */
export interface TextDirection {
  /** How many runs of text there are. */
  strings: number;
  /** Where the tops of most of them face, in degrees clockwise from the sheet's top. */
  up: number;
  /** The part of all that reads so. */
  share: number;
}

export interface ArrowCheck {
  possiblyReversed: true;
  /** Degrees between the arrow and the text. */
  differs: number;
  /** For people. */
  note: string;
}

const FEWEST = 5;
const WITHIN = 20;

export function textUp(ups: readonly number[]): TextDirection | null {
  const runs = ups.filter(Number.isFinite).map(wholeTurn);
  if (runs.length < FEWEST) return null;
  const ways = [0, 90, 180, 270].map((way) => runs.filter((up) => between(up, way) <= WITHIN));
  const most = ways.reduce((best, way) => (way.length > best.length ? way : best));
  return { strings: runs.length, up: middleOf(most), share: most.length / runs.length };
}

function middleOf(bearings: readonly number[]): number {
  const sum = (part: (angle: number) => number) =>
    bearings.reduce((total, degrees) => total + part((degrees * Math.PI) / 180), 0);
  return wholeTurn((Math.atan2(sum(Math.sin), sum(Math.cos)) * 180) / Math.PI);
}

/** A picture has no text to ask, and a page that can't give its own is like one. */
export async function pageTextUp({ pdfPage }: SheetSource): Promise<TextDirection | null> {
  if (!pdfPage) return null;
  try {
    const { items } = await pdfPage.getTextContent();
    const ups = items.flatMap((item) => {
      if (!("str" in item) || !item.str.trim() || !Array.isArray(item.transform)) return [];
      const [, , c, d] = item.transform as number[];
      return [(Math.atan2(c!, d!) * 180) / Math.PI + pdfPage.rotate];
    });
    return textUp(ups);
  } catch {
    return null;
  }
}

/** A tax map's words stand upright when its north is up or near it: an arrow against them was likely read tail first. */
export function arrowVsText(bearing: number, text: TextDirection | null): ArrowCheck | null {
  if (!text || !(text.share >= 0.5) || !Number.isFinite(bearing)) return null;
  const arrow = wholeTurn(bearing);
  const differs = between(arrow, text.up);
  if (differs <= 100) return null;
  const reads = between(text.up, 0) <= 10 ? "upright" : `with its top ${Math.round(text.up)}° from the sheet's top`;
  const note =
    `The arrow reads ${Number(decimals(arrow, 1))}° from the sheet's top, but ${Math.round(100 * text.share)}% of the ` +
    `sheet's text (${text.strings} runs) reads ${reads}: its head and tail may be swapped. Look at the arrowhead (and ` +
    "the N by it) before turning the sheet.";
  return { possiblyReversed: true, differs, note };
}

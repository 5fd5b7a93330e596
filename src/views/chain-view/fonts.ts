/** The drawing's texts, measured without laying the page out: in a canvas, with the fonts the styles give them. */
import { h, svg } from "../../base";
import { Chain } from "../../chain";

/** Names beside the rows, names of lots without an instrument, and the two kinds of grey words. */
export type TextKind = "name" | "empty" | "ended" | "origin";
export const TEXT_KINDS: readonly TextKind[] = ["name", "empty", "ended", "origin"];

export interface Font {
  /** As a canvas takes it. */
  font: string;
  px: number;
  /** How far letters reach above and below their baseline. */
  asc: number;
  desc: number;
}

/** What the geometry asks of texts. */
export interface Measure {
  fonts: Readonly<Record<TextKind, Font>>;
  width(text: string, kind: TextKind): number;
}

export interface Ruler extends Measure {
  /** Out of sight, with a text of each kind: its size changes with the text size, the theme and a late font. */
  el: SVGSVGElement;
  texts: SVGTextElement[];
  /** Reads the styles again, and says whether the texts have another size now. */
  read(): boolean;
}

const MOST_WIDTHS = 4000;

export function createRuler(): Ruler {
  const texts = TEXT_KINDS.map((kind) => svg("text", { class: `ct-${kind}`, text: "Map 31 Lot 17" }));
  const el = svg("svg", { class: "ct-ruler", "aria-hidden": "true" }, ...texts);
  const canvas = h("canvas").getContext("2d");
  const widths = new Map<string, number>();
  const fonts = {} as Record<TextKind, Font>;
  let stamp = "";

  function read(): boolean {
    const view = el.ownerDocument.defaultView ?? window;
    const styles = texts.map((text) => {
      const { fontStyle, fontWeight, fontSize, fontFamily } = view.getComputedStyle(text);
      return { font: [fontStyle, fontWeight, fontSize, fontFamily].join(" "), px: Number.parseFloat(fontSize) || 16 };
    });
    // A font that arrives late changes the texts' lengths, not their styles.
    const next = styles.map(({ font }, at) => `${font}|${texts[at]!.getComputedTextLength()}`).join("|");
    if (next === stamp) return false;
    stamp = next;
    widths.clear();
    for (const [at, { font, px }] of styles.entries()) {
      const { fontBoundingBoxAscent: asc = 0.95 * px, fontBoundingBoxDescent: desc = 0.25 * px } =
        measure("Mg", font) ?? {};
      fonts[TEXT_KINDS[at]!] = { font, px, asc, desc };
    }
    return true;
  }

  function measure(text: string, font: string): TextMetrics | undefined {
    if (!canvas) return undefined;
    canvas.font = font;
    return canvas.measureText(text);
  }

  function width(text: string, kind: TextKind): number {
    const key = `${kind}\n${text}`;
    const known = widths.get(key);
    if (known !== undefined) return known;
    if (widths.size > MOST_WIDTHS) widths.clear();
    const found = measure(text, fonts[kind].font)?.width ?? text.length * fonts[kind].px * 0.55;
    widths.set(key, found);
    return found;
  }

  return { el, texts, fonts, read, width };
}

/** A name cut at a word to fit its room. */
export function cutName(measure: Measure, name: string, room: number, kind: TextKind): string {
  return Chain.cutText(name, (cut) => measure.width(cut, kind) <= room);
}

/** The ends of names whose starts would read alike, from the same word on where they have it; one word has no end. */
export function endsOfNames(measure: Measure, names: readonly string[], room: number): Map<string, string> {
  const fits = (text: string) => measure.width(text, "name") <= room;
  const endOf = (words: readonly string[], from: number) => `…${words.slice(from).join(" ")}`;
  const split = names.map((name) => {
    const words = name.split(/\s+/);
    return { name, words, from: words.findIndex((_, at) => at > 0 && fits(endOf(words, at))) };
  });
  const common = Math.max(...split.map(({ from }) => from));
  return new Map(
    split
      .filter(({ words }) => words.length > 1)
      .map(({ name, words, from }) => [
        name,
        from > 0 ? endOf(words, Math.min(common, words.length - 1)) : endOfWord(words.at(-1)!, fits),
      ]),
  );
}

/** The whole word, or as much of its end as fits. */
function endOfWord(word: string, fits: (text: string) => boolean): string {
  if (fits(word)) return word;
  const letters = [...word];
  const from = letters.findIndex((_, at) => at > 0 && fits(`…${letters.slice(at).join("")}`));
  return `…${letters.slice(from).join("")}`;
}

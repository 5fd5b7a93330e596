/*
 * Checks where quotes are found on a page and which words a box or point picks out, without a
 * renderer. pageOf builds a fake page on a grid of fixed letter and line sizes, so a column and
 * line give an exact place. located runs a quote through locateQuotes and bracketed draws the
 * boxes back into the text, which lets a test state its result as a marked string. The remaining
 * tests call occurrenceOn, textInRect and wordAt on the same kind of page.
 */
import { expect, test } from "vitest";
import type { Annotation } from "../../chain/types";
import { locateQuotes, occurrenceOn, textInRect, wordAt } from "./quotes";
import type { ReadablePage } from "./text";
import type { PageRect } from "./types";

const WIDE = 600;
const HIGH = 800;
const LETTER = 6;
const LINE = 20;
/** Where a line's baseline stands, from the top. */
const baseline = (line: number) => 100 + LINE * line;

interface Words {
  text: string;
  column: number;
  line: number;
  angle?: number;
  ends?: boolean;
}

/** A page of typewritten words, lying in the file as /Rotate says and read upright. */
function pageOf(words: Words[], rotate: 0 | 90 = 0): ReadablePage {
  const items = words.map(({ text, column, line, angle = 0, ends = false }) => {
    const [x, y] = [column * LETTER, HIGH - baseline(line)];
    const turn = ((angle + rotate) * Math.PI) / 180;
    const [cos, sin] = [Math.cos(turn) * 10, Math.sin(turn) * 10];
    const [e, f] = rotate ? [HIGH - y, x] : [x, y];
    const transform = [cos, sin, -sin, cos, e, f];
    return { str: text, transform, width: text.length * LETTER, height: 10, fontName: "f", hasEOL: ends };
  });
  const convertToViewportPoint = (x: number, y: number) => (rotate ? [y, x] : [x, HIGH - y]);
  return {
    getViewport: () => ({ width: WIDE, height: HIGH, convertToViewportPoint }),
    getTextContent: async () => ({ items, styles: { f: { fontFamily: "monospace" } } }),
  };
}

const linesOf = (text: string): Words[] =>
  text.split("\n").map((text, line) => ({ text, column: 10, line, ends: true }));

/**
 * The column counts from the page's edge, so text from linesOf starts at 10. The box reaches 9
 * above and 3 below the baseline, slightly more than the 8.6 and 2.4 that boxOf gives at this font
 * height.
 */
const rectOf = (line: number, column: number, count: number): PageRect => [
  (column * LETTER) / WIDE,
  (baseline(line) - 9) / HIGH,
  ((column + count) * LETTER) / WIDE,
  (baseline(line) + 3) / HIGH,
];

/** The page's text with the boxes drawn in as brackets. */
function bracketed(text: string, rects: PageRect[]): string {
  const lines = text.split("\n");
  // From right to left, so that brackets put in don't shift the columns of boxes still to come on
  // that line.
  for (const [x0, , x1, y1] of [...rects].sort((a, b) => b[0] - a[0])) {
    const line = Math.floor((y1 * HIGH - 100) / LINE);
    const [from, to] = [x0, x1].map((x) => Math.round((x * WIDE) / LETTER) - 10) as [number, number];
    const words = lines[line]!;
    lines[line] = `${words.slice(0, from)}[${words.slice(from, to)}]${words.slice(to)}`;
  }
  return lines.join("\n");
}

async function located(text: string, fields: Partial<Annotation>): Promise<string> {
  const annotation = { id: "n1", page: 1, target: { kind: "line", ids: ["l1"] }, ...fields };
  const rects = (await locateQuotes(pageOf(linesOf(text)), [annotation])).get("n1") ?? [];
  return bracketed(text, rects);
}

test.each([
  ["whole words before parts of others", "Lot 1", "Lot 12 and [Lot 1], north"],
  ["parts of words where there is nothing else", "Lot 1", "[Lot 1]2 alone"],
  ["numbers whole", "100 feet", "1,100 feet and [100 feet]"],
  ["words over a line's end", "to a white oak", "thence [to a]\n[white oak] tree"],
  ["a word broken by a hyphen", "northerly to", "run [north]-\n[erly to] a pin"],
  ["the same with its hyphen", "north-erly", "run [north-]\n[erly] to a pin"],
  ["no broken word before a capital", "SmithJones", "by Smith-\nJones land"],
  ["signs however they were typed", 'N 45º30\' W - "Elm"', "[N 45°30′ W – “Elm”]"],
  ["any case, letter for letter", "pine", "İİ and a [PINE]"],
  ["letters whose accents stand behind them", "Müller", "[Mu\u0308ller] land"],
  ["words without a match nowhere", "a pin", "to the brook"],
])("a quote finds %s", async (_, quote, marked) => {
  // The expected string is also the input: without its brackets it is the page's text.
  expect(await located(marked.replace(/[[\]]/g, ""), { quote })).toBe(marked);
});

const THREE = "to a pin, to a pin, to a pin";

test.each([
  ["the second", { occurrence: 2 }, "to a pin, to [a pin], to a pin"],
  ["none past the last", { occurrence: 4 }, THREE],
  ["the first without a number", { occurrence: "first" as never }, "to [a pin], to a pin, to a pin"],
  [
    "the marked one, whatever its number",
    { occurrence: 1, rects: [rectOf(0, 33, 5)] },
    "to a pin, to a pin, to [a pin]",
  ],
])("of a quote's places, %s is taken", async (_, fields, marked) => {
  expect(await located(THREE, { quote: "a pin", ...fields })).toBe(marked);
});

test.each<[was: Partial<Annotation>, now: string, occurrence: number]>([
  [{ quote: "Olive Carrow" }, "Carrow", 2],
  [{ quote: "Carrow", occurrence: 3 }, "John Carrow", 1],
  [{ quote: "Carrow", occurrence: 4 }, "Olive Carrow", 2],
  [{ quote: "Olive Carrow" }, "John", 1],
  [{ quote: "Olive Carrow" }, "Olive Carow", 0],
])("%j, corrected to %j, is number %i of these words", async (was, now, occurrence) => {
  // Carrow stands here four times: Mary's, Olive's, John's and Olive's again. Correcting the first
  // "Olive Carrow" to "Carrow" keeps six of its letters at the second place, hence 2. "John"
  // shares none, so the first place is taken; "Olive Carow" isn't on the page, which gives 0.
  const text = "Mary Carrow to Olive Carrow,\nby John Carrow for Olive Carrow";
  const before = { id: "n1", page: 1, quote: "", target: { kind: "name", ids: ["D1"] }, ...was } as Annotation;
  expect(await occurrenceOn(pageOf(linesOf(text)), now, before)).toBe(occurrence);
});

test("words changed since stay where they were marked; a damaged box is none", async () => {
  // An empty string must be refused by name, since Number("") is 0 and would pass as a coordinate.
  const broken = [null, ["a", 0, 1, 1], [0, 0, 1], [0, "", 1, 1]] as never[];
  expect(await located("to a pin", { quote: "gone", rects: [...broken, rectOf(0, 15, 3)] })).toBe("to a [pin]");
  expect(await located("to a pin", { quote: "gone", rects: broken })).toBe("to a pin");
});

test("a scan's second copy of its words is read once", async () => {
  const page = pageOf([...linesOf("to a pin"), ...linesOf("to a pin"), { text: "to a pin", column: 10, line: 3 }]);
  expect(await textInRect(page, rectOf(0, 10, 8))).toEqual({ quote: "to a pin", occurrence: 1 });
  expect(await textInRect(page, rectOf(3, 10, 8))).toEqual({ quote: "to a pin", occurrence: 2 });
});

test.each([0, 90] as const)("words marked on a page turned by %i° are read as they stand", async (rotate) => {
  // "northe" ends at column 23, where "rly" starts: no gap, so one word. "to" starts a column
  // after "rly" ends, a gap of 6 against a limit of 1.5, so a space goes between. The slanted
  // words have at most 12 letters in the box against 21 level ones and are left out.
  const page = pageOf(
    [
      { text: "thence northe", column: 10, line: 0 },
      { text: "rly", column: 23, line: 0 },
      { text: "to", column: 27, line: 0 },
      { text: "a pin", column: 10, line: 1 },
      { text: "REGISTRY COPY", column: 14, line: 2, angle: 45 },
    ],
    rotate,
  );
  const both: PageRect = [rectOf(0, 17, 1)[0] - 0.08, rectOf(0, 0, 1)[1], 0.5, rectOf(1, 0, 1)[3]];
  expect((await textInRect(page, both)).quote).toBe("thence northerly to a pin");
  const word = await wordAt(page, 0.12, (baseline(1) - 3) / HIGH);
  // Rounded, because the two boxes differ by less than one unit in height.
  expect(word?.map((part) => part.toFixed(2))).toEqual(rectOf(1, 12, 3).map((part) => part.toFixed(2)));
  expect(await wordAt(page, 0.9, 0.9)).toBeNull();
});

test("a page without words has none to mark", async () => {
  // With no letters there is no first part to count from, so the occurrence falls back to 1.
  expect(await textInRect(pageOf([]), [0, 0, 1, 1])).toEqual({ quote: "", occurrence: 1 });
});

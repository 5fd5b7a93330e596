import { canonicalUnit, isShorter, UNIT_LABEL, UNITS, unitLength } from "./length-units";
import { lengthsIn, ownLength } from "./lengths";
import type { DistancePart, UnitKey } from "./types";
import { fixFractions, wordsToNumbers } from "./words";

export interface DistanceReading {
  ft: number;
  /** The words say "about", "more or less" or the like. */
  hedged: boolean;
  parts: DistancePart[];
  error?: undefined;
}

/** A figure with the unit after it, if any, and the bracket it stands in, counted from 1. */
interface Figure {
  value: number;
  unit: UnitKey | null;
  bracket: number;
  /** "Or 660 feet", "[660 feet]": it can only say again what stands before it. */
  restates: boolean;
}

type Refusal = { error: string };

/** Reads a deed's words for a distance. Null: they hold no length. `factor` is the default unit's length, when given. */
export function readDistanceText(
  text: string,
  defaultUnit: unknown,
  factor: unknown,
): DistanceReading | Refusal | null {
  // Scanned deeds have an O for a 0 and an l for a 1: "1O0 feet" isn't one foot.
  const misread = /\d[oil]{1,3}\d/i.exec(text)?.[0];
  if (misread) return { error: `a letter within the number "${misread}" in "${text}"` };
  const own = ownWords(text);
  if (own === null) return { error: `it gives more than one length in "${text}"` };
  const plain = fixFractions(own).toLowerCase().replace(/\s+/g, " ");
  const read = readFigures(restatedOnce(withoutExplanations(inFigures(plain))));
  if (!Array.isArray(read)) return { error: `unknown unit "${read.unknown}" in "${text}"` };
  const figures = withoutRestatedTotal(withHalvesJoined(read));
  if (!figures.length) return null;
  const list = figures.map(({ value, unit }) => (unit ? `${value} ${UNIT_LABEL[unit]}` : value)).join(", ");
  if (figures.length > 1 && figures.some(({ unit }) => !unit))
    return { error: `a number with no unit beside the distance (${list}) in "${text}"` };
  if (figures.some(({ unit, restates }, i) => i > 0 && (restates || !isShorter(unit, figures[i - 1]!.unit))))
    return { error: `it gives more than one length (${list}) in "${text}"` };
  const bare = canonicalUnit(defaultUnit) ?? "ft";
  const parts = figures.map(({ value, unit }) => ({ value, unit: unit ?? bare }));
  const ft = parts.reduce((sum, { value, unit }) => sum + value * unitLength(unit, unit === bare ? factor : null), 0);
  return Number.isFinite(ft) ? { ft, hedged: HEDGE.test(plain), parts } : null;
}

/** The text without what else it measures: the road's width, the pin at the corner. Null: it has several lengths. */
function ownWords(text: string): string | null {
  const lengths = lengthsIn(text);
  if (lengths.length < 2) return text;
  const own = ownLength(text, lengths, !/[a-z]/i.test(text.slice(0, lengths[0]!.at)));
  if (own === "several") return null;
  if (!own) return text;
  const others = lengths.filter((length) => length !== own);
  return others.reduceRight((rest, { at, end }) => `${rest.slice(0, at)} ${rest.slice(end)}`, text);
}

/** "More or less", also right behind a figure: "150m/l". */
const MORE_OR_LESS = String.raw`(?<![a-z])m ?/ ?l\b|±|\+/-`;
const HEDGE = new RegExp(
  `(?<![a-z])(?:about|approximately|approx|more or less|circa|nearly|roughly|some|thereabouts?|odd)(?![a-z])|${MORE_OR_LESS}`,
);

/** Numbers in figures only, and no mark or name left that could be taken for a unit: m/l isn't meters. */
function inFigures(text: string): string {
  const plain = text
    .replace(new RegExp(MORE_OR_LESS, "g"), " ")
    .replace(/(?<=\d),(?=\d{3}(?!\d))/g, "")
    .replace(/(?<![a-z])gunter(?:['’]?s)?\b/g, " ")
    .replace(/\bu\. ?s\. ?(?=survey)/g, "us ");
  return wordsToNumbers(plain).replace(A_UNIT, (all, before, unit) =>
    canonicalUnit(unit) ? `${before}1 ${unit}` : all,
  );
}

/** "A mile and a half": nothing else than one mile can begin so. */
const A_UNIT = /^((?: |about|nearly|some)*)an? ([a-z]+)/;

/** "100 perches (16.5 ft each)": the bracket tells of the perch, not of the call. */
function withoutExplanations(text: string): string {
  const explains = /\b(?:each|apiece)\b|\bto +(?:the|a|ye) +[a-z]/;
  return text.replace(/\([^()]*\)/g, (bracket) => (explains.test(bracket) ? " " : bracket));
}

const FIGURE = String.raw`\d+ ?/ ?\d+|(?:\d+(?:\.\d+)?|\.\d+)(?: +\d+ ?/ ?\d+)?`;
const UNIT_WORD = String.raw`[a-z]+\.?|['’′"”″]`;
// Starts at a number's first digit alone: from each digit of a long run it would take time by the square.
const RESTATED = new RegExp(
  String.raw`((?<![\d.])(${FIGURE}) *(${UNIT_WORD})? *)[([] *(${FIGURE}) *(${UNIT_WORD})? *[)\]]`,
  "g",
);

/** A figure given again in brackets counts once: "five hundred (500) feet", "four chains (264 feet)". */
function restatedOnce(text: string): string {
  return text.replace(RESTATED, (all, before, first, firstWord, second, secondWord) => {
    const [a, b] = [figureValue(first), figureValue(second)];
    const [unit, other] = [canonicalUnit(firstWord), canonicalUnit(secondWord)];
    if (a === b && (!unit || !other || unit === other)) return other && !unit ? `${before} ${secondWord}` : before;
    return unit && other && sameLength(a * UNITS[unit], b * UNITS[other]) ? before : all;
  });
}

/** Deeds round what they restate. */
const sameLength = (a: number, b: number) => Math.abs(a - b) <= a / 100;

function figureValue(figure: string): number {
  const [, whole, top, bottom] = /^([\d.]+(?![\d.]| ?\/))? *(?:(\d+) ?\/ ?(\d+))?$/.exec(figure) ?? [];
  return Number(whole ?? 0) + (top ? Number(top) / Number(bottom) : 0);
}

const TOKEN = new RegExp(
  [
    String.raw`(?<!\d\.?)(?<number>(?:\d+(?:\.\d+)?|\.\d+)(?!\d|\.\d| ?/)(?: +\d+ ?/ ?\d+)?)`,
    String.raw`(?<!\d\.?)(?<fraction>\d+ ?/ ?\d+)`,
    String.raw`(?<bracket>[()[\]=]|\b(?:or|being|equal to)(?= *[\d.]))`,
    `(?<word>us ?survey ?feet(?![a-z])|us ?ft(?![a-z])|${UNIT_WORD})`,
  ].join("|"),
  "g",
);

/** Words that a deed may put after a number without meaning a unit. */
const MAY_FOLLOW = new Set(
  (
    "and to more or less of an the by along on at from with thence then plus being nearly about approximately approx " +
    "ca. some roughly circa so statute linear lineal running north south east west northerly southerly easterly " +
    "westerly unto til till until it is which that as be thereabouts thereabout odd said even ye same and wch"
  ).split(" "),
);

function readFigures(text: string): Figure[] | { unknown: string } {
  const figures: Figure[] = [];
  let pending: Figure | null = null;
  let afterNumber = false;
  let brackets = 0;
  let bracket = 0;
  let restates = false;
  for (const { groups } of text.matchAll(TOKEN)) {
    const { number, fraction, word, bracket: sign } = groups ?? {};
    if (sign) {
      bracket = /[)\]]/.test(sign) ? 0 : ++brackets;
      restates = bracket > 0 && sign !== "(" && figures.length > 0;
      continue;
    }
    if (word === undefined) {
      const value = figureValue(number ?? fraction ?? "");
      if (pending && (fraction !== undefined || value < 1)) pending.value += value;
      else {
        if (pending) figures.push(pending);
        pending = { value, unit: null, bracket, restates };
      }
      afterNumber = true;
      continue;
    }
    const unit = canonicalUnit(word);
    if (unit && pending) {
      figures.push({ ...pending, unit });
      pending = null;
    } else if (!unit && afterNumber && isForeign(word)) return { unknown: word.replace(/\.$/, "") };
    afterNumber = false;
  }
  if (pending) figures.push(pending);
  return figures;
}

const isForeign = (word: string) =>
  /^[a-z]{2}/.test(word) && !MAY_FOLLOW.has(word) && !MAY_FOLLOW.has(word.replace(/\.$/, ""));

/** "Six rods and a half": the half is a rod's. */
function withHalvesJoined(figures: readonly Figure[]): Figure[] {
  const joined = [...figures];
  for (let i = joined.length - 1; i > 0; i--) {
    const [before, half] = [joined[i - 1]!, joined[i]!];
    if (half.unit || half.value >= 1 || !before.unit) continue;
    joined.splice(i - 1, 2, { ...before, value: before.value + half.value });
  }
  return joined;
}

/** "4 chains 25 links (280.5 feet)" gives one length twice; adding both up would double the line. */
function withoutRestatedTotal(figures: Figure[]): Figure[] {
  const last = figures.at(-1)?.bracket;
  const at = figures.findIndex(({ bracket }) => bracket === last);
  if (!last || at < 1 || figures.some(({ unit }) => !unit)) return figures;
  const total = (parts: Figure[]) => parts.reduce((sum, { value, unit }) => sum + value * UNITS[unit!], 0);
  const before = figures.slice(0, at);
  return sameLength(total(before), total(figures.slice(at))) ? before : figures;
}

/** How many acres a description tells of: "47 1/2 acres", "4 by 10 rods", "SE1/4 of Section 9". */
import { BY_ACRES, DIRECTION } from "./land-in-words";
import { NUMERAL, WORTH } from "./numerals";

/** What else land is measured in, in acres. */
const UNITS: Readonly<Record<string, number>> = {
  ha: 2.471,
  hectare: 2.471,
  rood: 0.25,
  league: 4428,
  labor: 177,
  arpent: 0.85,
};
const OTHER_UNITS = new RegExp(`([\\d.]+) ?(${Object.keys(UNITS).join("|")})s?\\b`, "gi");

const IN_WORDS = new RegExp(
  `\\b(?:(?:${NUMERAL}|half|hundred|thousand)[\\s-]+(?:and\\s+)?){1,8}(?=acre|rod|feet|foot|square|${Object.keys(UNITS).join("|")}|by\\b)`,
  "gi",
);

/** "One hundred and fifty", "half an", "one and one-half" */
function numberIn(text: string): number {
  let sum = 0;
  const words = text.toLowerCase().replace("one-half", "half");
  for (const word of words.split(/[\s-]+/)) {
    if (word === "thousand") return Number.NaN; // no farm
    if (word === "hundred") sum = 100 * (sum || 1);
    else sum += word === "half" ? 0.5 : (WORTH.get(word) ?? 0);
  }
  return sum || 1;
}

/** "47 1/2 acres" is "47.5 acres", and 2 hectares are 5. */
const inFigures = (land: string): string =>
  land
    .replace(BY_ACRES, "$& acres")
    .replace(/(?<=\d),(?=\d{3})/g, "")
    .replace(/(?<=\d) ([./]) ?(?=\d)/g, "$1") // as scans are read
    .replace(/(?<=\.\d+ ?)a\b|(?<=\d )a(?= of )/gi, "acres")
    .replace(/\bquarter (?=of an? acre|acre)/gi, "1/4 ")
    .replace(
      /(?:\b(\d+)[ -])?\b(\d)\/(\d+)(?: of an?)?(?=[ -]*ac)/gi,
      (_, whole, part, parts) => `${Number(whole ?? 0) + part / parts}`,
    )
    .replace(IN_WORDS, (words) => `${numberIn(words)} `)
    .replace(OTHER_UNITS, (_, many, unit) => `${many * UNITS[unit.toLowerCase()]!} acres`);

const ACRES = /([\d.]+)[ -]*(?:(?:square )?acres?\b|ac\b|a\.)( and (?:a|one)[ -]half)?/gi;
/** "60 feet by 120 feet", "4 x 10 rods", "4 rods wide and 10 rods deep" */
const SIDES = /([\d.]+)[a-z' ]*? ?(?:by|x|(?:wide|front)[a-z ]*?(?: and|,)) ?([\d.]+)(?: ?(?:rod|chain)s?)?/i;
/** "8 rods square", "20 square rods" */
const SQUARE =
  /([\d.]+) (?:(?:rods|feet|ft|chains|yards|varas) square|sq(?:uare|\.)? (?:rods|feet|ft|yards)|(?:rods|poles|perches) of (?:ground|land))\b/i;
/** To an acre. */
const SQUARES: readonly [RegExp, number][] = [
  [/rod|pole|perch/i, 160],
  [/chain/i, 10],
  [/yard/i, 4840],
  [/vara/i, 5645],
];
const squares = ([words, side, other]: RegExpExecArray): number =>
  (Number(side) * Number(other ?? (/square$/i.test(words) ? side : 1))) /
  (SQUARES.find(([unit]) => unit.test(words))?.[1] ?? 43_560);
/** "The farm and 5 acres of woods", "The farm, with 12 acres in orchard": how much the farm has isn't told. A house has none. */
const BESIDE =
  /;|(?<!^\W*(?:\w+ )?(?:house|home|dwelling|barn|mill|store|buildings?) )(?:&|\b(?:and|with|plus|also)\b)/i;

const QUARTER = "(?:1?/4|quarter|qt?r)";
const FRACTION = `${DIRECTION}\\s*(?:1?/2|half|${QUARTER})`;
const EACH_FRACTION = new RegExp(FRACTION, "gi");
/** "SE1/4 NE1/4", "South half of the SW quarter" */
const FRACTIONS = new RegExp(`${FRACTION}(?:(?:,? of)?(?: the)?[ .]*${FRACTION})*`, "gi");
/** "All of Section 2", "N1/2 and SW1/4 of Section 9", an index's "SW1/4", and nothing besides */
const OF_SECTIONS = new RegExp(
  `^\\W*(?:all |of |the )*(${FRACTION}.*)?(?:\\bsec(?:tion|\\b)|\\d-\\d+\\w?-\\d|(?<=[ns]\\w*[ew]\\w*\\s*${QUARTER})\\W*$)(?!.*\\b(?:lots?|thence|beg\\w*|pa?r?t|cor\\w*|line)\\b)`,
  "i",
);

const SECTIONS = /\bsections (?:[\d,& ]|and)+/i;

/** Of the 640 acres of each section. Whether "NE1/4, SW1/4, Sec 9" is one piece or two, nobody can tell. */
function acresOfSections(words: string): number {
  const land = words.replace(/\b([ns][ew])(?=[ .,]+(?:[ns][ew]\b|sec|\d+-\d))/gi, "$1 1/4"); // "SE SE 8-12-20"
  const [isAll, inParts] = OF_SECTIONS.exec(land) ?? [];
  if (!isAll) return 0;
  const pieces = (land.replace(/ ?\(.*?\)/g, "").match(FRACTIONS) ?? []).map((piece) => piece.match(EACH_FRACTION)!);
  if (!inParts) return pieces.length > 0 ? 0 : 640 * (SECTIONS.exec(land)?.[0].match(/\d+/g)?.length ?? 1);
  if (pieces.length > 1 && !/[;&]|\band\b/i.test(land) && pieces.some((piece) => piece.length === 1)) return 0;
  const sizes = pieces.map((piece) => piece.reduce((acres, one) => acres / (/2|half/i.test(one) ? 2 : 4), 640));
  return sizes.reduce((sum, size) => sum + size);
}

/** "75 acres, of which 40 acres are cleared" */
const OF_WHICH = /(?<=\d ?ac\w*\W+)(?:(?:being|of which|including)\b|[\d.]+ ac\w* (?:being|of which|cleared)\b).*/is;

/** 0 where it isn't told. What bounds a lot may have its own acres. */
export function acresIn(land: string): number {
  const start = land.search(/\b(?:containing|comprising)\b/i);
  if (start < 0 && /\bthence\b/i.test(land)) return 0;
  const words = inFigures(land.slice(Math.max(start, 0))).replace(OF_WHICH, "");
  const pieces = [...words.matchAll(ACRES)];
  const sides = SIDES.exec(words) ?? SQUARE.exec(words);
  const first = pieces[0] ?? sides;
  const before = words.slice(0, first?.index);
  if (first && BESIDE.test(before.slice(before.lastIndexOf(",") + 1))) return 0;
  if (pieces.length > 0) return pieces.reduce((sum, [, acres, half]) => sum + Number(acres) + (half ? 0.5 : 0), 0);
  if (sides) return /\beach\b/i.test(words) ? 0 : squares(sides);
  return acresOfSections(words);
}

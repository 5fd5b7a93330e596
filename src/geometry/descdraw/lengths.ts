import { describesThing, type Measured, measuredBy } from "./length-role";
import { canonicalUnit, isShorter, UNIT_WORDS } from "./length-units";
import type { UnitKey } from "./types";
import { numbersMarked } from "./words";

/** A length in a deed's words, with "about" before it and what restates it behind. */
export interface LengthInText {
  at: number;
  end: number;
  of: Measured;
}

interface Part {
  at: number;
  end: number;
  unit: UnitKey | null;
  /** "The 4 rod road": the words behind it say whose length it is. */
  describes: boolean;
}

/** Every length in figures or words that has a unit. A bearing's minutes and seconds are none. */
export function lengthsIn(text: string): LengthInText[] {
  const marked = withoutAngles(numbersMarked(text));
  return withRestated(marked, joined(marked, partsOf(marked))).map(({ at, end, describes }) => ({
    at,
    end,
    of: describes ? "thing" : measuredBy(...around(marked, at, end)),
  }));
}

/**
 * The call's own length among them. Behind it "to a …" describes the corner, with lengths of its own. `first`: the words
 * begin with the call's length, whatever follows it. Null: none is the call's. Several: no one can say which.
 */
export function ownLength(
  text: string,
  lengths: readonly LengthInText[],
  first = false,
): LengthInText | "several" | null {
  const totals = lengths.filter((length) => length.of === "total");
  if (totals.length) return totals.length === 1 ? totals[0]! : "several";
  let own = first ? lengths[0]! : null;
  for (const length of lengths) {
    if (length === own || length.of !== "call" || (own && isAtCorner(text.slice(own.end, length.at)))) continue;
    if (own) return "several";
    own = length;
  }
  if (own) return own;
  const places = lengths.filter(({ of, at }) => of === "place" && !LEADS_TO_PLACE.test(text.slice(0, at)));
  return places.length === 1 ? places[0]! : null;
}

/** Words after which a length says where a thing stands, even if no other length is given. */
const LEADS_TO_PLACE = /\b(?:to|cross\w*|pass\w*)\b|\b(?:line|parallel|and|point|stake|is|being)\s*$/i;

/** "… to a stake by the wall |", but not "… to a stake and by land of Jones |". */
function isAtCorner(between: string): boolean {
  const to = /\b(?:to|unto|until|till|til)\b(.*)$/is.exec(between);
  return (
    !!to &&
    !/\b(?:thence|then|continu\w*|further|again|another)\b|\band\s+(?:a\s+distance\s+of\s*|(?:by|along|land)\b.*)?$/is.test(
      to[1]!,
    )
  );
}

/** Where numbers begin that are no angle's, with or without a unit. */
export function numbersIn(text: string): number[] {
  const marked = withoutAngles(numbersMarked(text));
  return [...marked.matchAll(NUMBER_START)].map(({ index }) => index);
}

const QUADRANT_BEARING =
  /(?<![\w'’])(?:north|south|[ns])(?![a-z])\.?(?:[\d\s.,()½¼¾⅓⅔⅛⅜⅝⅞/°º˚'′’‘`"″”“-]|\b(?:deg(?:ree)?|min(?:ute)?|sec(?:ond)?)s?\b|\b[dm]\b)+(?:east|west|[ew])(?![a-z'’])\.?/gi;
const ANGLE =
  /(?<![\d.])\d[\d.]*\s*(?:[°º˚]|deg(?:ree)?s?\b\.?)(?:\s*\d{1,2}(?:\.\d+)?\s*(?:['′’]|min(?:ute)?s?\b\.?))?(?:\s*\d{1,2}(?:\.\d+)?\s*(?:["″”]|sec(?:ond)?s?\b\.?))?/gi;

const withoutAngles = (marked: string) =>
  [QUADRANT_BEARING, ANGLE].reduce((text, angle) => text.replace(angle, (all) => " ".repeat(all.length)), marked);

const FRACTION = String.raw`\d+ ?/ ?\d+|[½¼¾⅓⅔⅛⅜⅝⅞]`;
const NUMBER = String.raw`(?:(?:\d(?:[\d,]*\d)?(?:\.\d+)?|\.\d+)(?:(?:[\s-]+|(?=[½¼¾⅓⅔⅛⅜⅝⅞]))(?:${FRACTION}))?|${FRACTION})`;
const ABOUT = String.raw`(?:(?:\b(?:about|approximately|approx\.?|nearly|some|circa|roughly|more or less)|±|\+/-)\s*)`;
const BETWEEN = String.raw`(?:[\s,-]*(?:more or less|m/l|±|\+/-|\b(?:odd|statute|lineal|linear|gunter['’]?s?)\b))?[\s,-]*(?:of\s+an?\s+)?`;
const UNIT = String.raw`(?:(?:${UNIT_WORDS})(?![\w'’]|\s*/\s*l\b)\.?|in\.|in(?=\s*(?:[,;)\]]|$|(?:to|by|along|and)\b))|['’′"”″]{1,2})`;

const PART = new RegExp(
  String.raw`${ABOUT}?(?<![\w.,/])(?<number>${NUMBER})(?:\s*[([]\s*${NUMBER}\s*[)\]])?${BETWEEN}(?<unit>${UNIT})`,
  "gi",
);

/** "A mile and a half": "a" counts one only where nothing but a length can stand. */
const A_UNIT = new RegExp(String.raw`^\s*${ABOUT}?an?\s+(?<unit>${UNIT})`, "i");

const NUMBER_START = new RegExp(String.raw`${ABOUT}?(?:(?<![\w.,/])${NUMBER}|\ban?\s+${UNIT})`, "gi");

function partsOf(marked: string): Part[] {
  const first = A_UNIT.exec(marked);
  const found = [...(first ? [first] : []), ...marked.matchAll(PART)];
  return found.map(({ 0: words, index, groups }) => {
    const { number = "1", unit = "" } = groups!;
    const end = index + words.length;
    const isOrdinal = /(?<!1)3rd$/i.test(words);
    const describes = isOrdinal || describesThing(number, unit, ...around(marked, index, end));
    return { at: index, end, unit: canonicalUnit(unit), describes };
  });
}

/** The words next to a length. More of them would take long to look through. */
const around = (text: string, at: number, end: number): [string, string] => [
  text.slice(Math.max(0, at - 60), at),
  text.slice(end, end + 60),
];

/** "4 rods and 3 links" is one length. */
function joined(marked: string, parts: readonly Part[]): Part[] {
  const lengths: Part[] = [];
  for (const part of parts) {
    const before = lengths.at(-1);
    const isMore =
      before &&
      !before.describes &&
      !part.describes &&
      /^[\s,]*(?:(?:and|plus|&)\s+)?$/i.test(marked.slice(before.end, part.at)) &&
      isShorter(part.unit, before.unit);
    if (isMore) lengths.splice(-1, 1, { ...part, at: before.at });
    else lengths.push(part);
  }
  return lengths.map((length) => {
    const [more] = GOES_WITH.exec(marked.slice(length.end, length.end + 40))!;
    return { ...length, end: length.end + more.length };
  });
}

/** "… and a half, more or less". */
const GOES_WITH =
  /^(?:[\s,]*and\s+(?:an?\s+)?(?:9+|\d+\s*\/\s*\d+|[½¼¾])(?=[\s,;.]|$))?(?:[\s,]*(?:more or less|m ?\/ ?l|(?:or )?thereabouts?)\b|\s*(?:±|\+\/-))?/i;

/** "10 chains, or 660 feet", "4 chains (264 feet)": the reader of the length sees whether both are the same. */
function withRestated(marked: string, lengths: readonly Part[]): Part[] {
  const told: Part[] = [];
  for (const length of lengths) {
    const before = told.at(-1);
    const between = before && !before.describes ? marked.slice(before.end, length.at) : "-";
    const restating = /^[\s,]*(?:(?:or|being|equal to|=)\s*|([([])[a-z.\s]{0,20})$/i.exec(between);
    if (!before || !restating) {
      told.push(length);
      continue;
    }
    const closing = restating[1] ? /^[^)\]]{0,60}[)\]]/.exec(marked.slice(length.end, length.end + 61)) : null;
    told.splice(-1, 1, { ...before, end: length.end + (closing?.[0].length ?? 0) });
  }
  return told;
}

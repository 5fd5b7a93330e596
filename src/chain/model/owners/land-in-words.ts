/**
 * What a deed's description begins with: the land, a piece of it, or only what is in it or a use of it. Each word is of a kind, and
 * patterns tell what kinds in a row mean: "North 20 ft of Lot 4" is "side count length few lot count".
 */
import { NUMERAL } from "./numerals";

/** In the singular. Most words are of no kind: "other". */
// biome-ignore format: a table reads best in rows
const KINDS: Readonly<Record<string, string>> = {
  lot: "lot lt l parcel piece",
  block: "block blk b tract unit",
  section: "section sec township gov government",
  acres: "acre ac hectare ha rood league labor arpent",
  land: "land farm place property premises home homestead house dwelling building plantation ranch same above described yard station mill mine pit quarry shop store works hotel claim surface",
  // What land holds, and what is used from it.
  ore: "coal oil gas o g seam vein petroleum hydrocarbon mineral min minl mnrl mining ore royalty copper iron lead zinc silver gold metal sand gravel clay stone rock limestone granite marble slate gypsum phosphate peat marl ice ogm npri orri nma",
  wood: "wood turpentine timber pulpwood sawlog tree log stumpage bark crop hay grass hunting fishing grazing",
  water: "water",
  easement: "easement esmt ease servitude pew cartway privilege permission license lease leasehold pue encroachment use flowage passage passway ingress egress access burial wall",
  way: "road highway street avenue lane driveway alley row drive spring well pump brook creek river pond lake beach dock pier ditch canal sewer drain drainage line pipe wire cable utility anchor tap light air solar wind slope",
  right: "right rt stock",
  title: "title interest int share heirship possessory",
  estate: "estate",
  dower: "dower curtesy",
  grows: "standing growing",
  species: "pine oak poplar hardwood cedar cypress spruce hemlock fir chestnut hickory walnut maple birch ash",
  thick: "inch inches diameter dbh",
  // Which part of it, and how much.
  side: "rear front back",
  length: "feet foot ft rod rd pole perch perche chain vara yards cord ton",
  wide: "wide width square",
  half: "half halve third quarter qr qtr fourth eighth",
  part: "part pt portion por so",
  strip: "strip gore triangle triangular",
  field: "meadow pasture orchard field garden woodlot woodland woods swamp marsh intervale barn",
  small: "small little narrow",
  corner: "corner cor end",
  count: NUMERAL.slice(4).replaceAll("|", " "),
  few: "a an the of all any every each this that those certain said my our his her their its whole entire undivided undiv und joint free only about original no",
  over: "over across through",
  where: "in on under upon within along above between beneath underlying near at by with including incl from lying",
  off: "off",
  for: "for",
  to: "to",
  and: "and or & +",
  comma: ", ; :",
  but: "except excepting exc less reserving subject subj",
};
const KIND_OF = new Map(Object.entries(KINDS).flatMap(([kind, words]) => words.split(" ").map((word) => [word, kind])));

const WORD = /\d+\/\d+|\/[24]\b|\d+(?:[.,]\d+)*|[a-z]+(?:['’]s\b|(?<=s)['’](?= \w))?|[&+,;:']/gi;

/** "NE", "northerly" */
export const DIRECTION = "(?:[ns]?[ew]|[ns]|(?:north|south|east|west)[a-z]*)";
const A_SIDE = new RegExp(`^${DIRECTION}$`);

function kindOf(word: string): string {
  if (/^[/\d]/.test(word)) return word.includes("/") ? "half" : "count";
  if (/['’]/.test(word)) return word.length > 1 ? "few" : "length";
  const plain = word.toLowerCase();
  return KIND_OF.get(plain) ?? KIND_OF.get(plain.replace(/s$/, "")) ?? (A_SIDE.test(plain) ? "side" : "other");
}

export const isOf = (word: string | undefined, ...kinds: string[]): boolean => !!word && kinds.includes(kindOf(word));

/** As many words as tell what it is, and the letters that these have at most. */
const MOST = 25;
const LETTERS = 400;

export function kindsIn(text: string): string {
  let kinds = "";
  let left = MOST;
  for (const [word] of spelledOut(text.slice(0, LETTERS)).matchAll(WORD)) {
    if (left-- === 0) break;
    kinds += `${kindOf(word)} `;
  }
  return kinds;
}

/** "Forty (40)" */
const IN_BOTH = new RegExp(`\\b(?:${NUMERAL}|hundred)(?:-\\w+)? \\((\\d[\\d.,]*)\\)`, "gi");

/** "Gas line", "Water mains", but "Pole Line Rd." is a street. */
const UTILITY_LINE =
  /\b(?:gas|oil|pole|power|water|sewer|steam|pipe|utility|transmission|electric|optic|tele\w+)(?: service)? ?(?:line|main|cable)s?\b(?! rd)/gi;

/** "½" is "1/2", and so is the 2 of "W2 LOT 7" and "NE2SW4"; "Two (2)" is 2, and "N'ly" N. */
export const spelledOut = (text: string): string =>
  text
    .replace(/\b([ns]|north|south)[. -]{1,2}([ew]|east|west)\b\.?/gi, "$1$2")
    .replace(/[½¼¾]/g, (sign) => ` ${{ "½": "1/2", "¼": "1/4", "¾": "3/4" }[sign]!}`)
    .replace(/(?<![a-z])([ns]?[ew]|[ns])(?:([24]|(?<=[ew])q)(?=\b|[nsew])|['’]?ly\b)/gi, (_, side, part) =>
      part ? `${side} 1/${part === "2" ? 2 : 4} ` : side,
    )
    .replace(IN_BOTH, "$1")
    .replace(/\brights?[ -]of[ -]way\b|\br\/w\b|\b(?:a (?:\w+ )?|private )way\b/gi, "easement for")
    .replace(/\b[mr]\.i\.|\bo\W{1,3}g\W{1,3}m\b/gi, "royalty")
    .replace(UTILITY_LINE, "easement")
    .replace(/\brt\.? (?=\d)/gi, "route ")
    .replace(/"(?<=\d ?")|\bacre[ -]f(?:ee|oo)?t\b/gi, " inches")
    .replace(/\bliberty (?=to\b|of\b)/gi, "right ")
    .replace(/\bmineral estate/gi, "minerals")
    .replace(/servation restriction/gi, "servation easement")
    .replace(/,? more or less/i, "");

// ---- What is in the land, and uses of it ----

const MUCH =
  "(?:(?:few|count|half|length|side|and|comma|acres(?= (?:few |other )*ore)|(?:right|title)(?: where| to)?|estate where|dower) )*";
/** Where land is named too, it is sold: "Timber and 40 acres", "Homestead and coal yard". */
const NO_LAND = [
  "(?:(?!where|over|for|but|off|(?<=to )other|(?<!right |title )to )\\w+ )*",
  "(?:(?<!right to )land (?!easement)|and (?:few )*lot |(?:lot|block) (?!count)|(?<!(?:ore|right) (?:comma )?(?:other )?count |ore |easement (?:(?!and)\\w+ )*)acres (?!(?:few |other )*ore))",
].join("");
const WHICH =
  "(?:(?:other|species|land|length|wide|count|grows|ore|wood|water|way)(?: (?<=(?:ore|wood|water|way) )and)? )";
const RIGHT = new RegExp(
  `^(?!${NO_LAND})${MUCH}(?:${[
    `${WHICH}*(?:ore|wood|water) (?!other|way|field|estate|(?<=water )lot|ore|wood|water)`, // "All the standing timber", but "Coal Creek farm"
    `(?:other few |for (?:few )*)?${WHICH}*easement (?!other|way)`, // "Solar and wind easement", "Memorandum of lease"
    `(?:other few )?${WHICH}+(?<!land )right `, // "Party wall rights"
    "(?<=right to )(?:other|land|way|wood|water|easement) ", // "The right to lay pipes"
    "(?:(?:species (?:and|comma) )+species (?:where|wood)|grows species) ", // "All the cedar and spruce on the hill", "Standing pine"
    "(?<=(?:(?:title|right) |half few )(?:(?:where|to|few) )*)way (?!other|way|lot|block|land|count)", // "A share in the driveway"
    "(?<=count )title (?:few )+(?:other )?way ", // "10 shares of the Clear Creek Ditch Company"
    `${WHICH}*way (?:(?:count|length|wide) )*over (?!where)`, // "A water line across the pasture", "A road 1 rod wide over the hill"
    "(?:(?:other|species|way|wood|and|comma) )+grows where ", // "The oaks standing on the hill"
    "(?:(?:other|species|wood|and|comma|few|count) )+thick ", // "White oak and poplar, 18 inches and up"
  ].join("|")})`,
);

/** Whether a deed's words begin with what is in the land, or with a use of it: "All the coal in and under …". */
export const isOnlyRight = (description: string): boolean =>
  !PLAINLY_LAND.test(description) && !ON_STREET.test(description) && RIGHT.test(kindsIn(description));
/** Most begin so, and reading words takes a while. */
const PLAINLY_LAND =
  /^\W*(?:(?:an?|the|all|that|certain)\s+)*(?:lots?|land|tract|parcel|piece|beginning|commencing)\b/i;
/** "12 Elm Street and easement", "Water and Main Streets"; but "Private road and utility easement" */
const ON_STREET =
  /^\W*(?:\d+ )?(?!(?:an?|the|foot|ft|private|public|new|proposed|existing|permanent|perpetual|temporary|access|service|haul|logging|farm|dirt|gravel|paved|common|shared|joint|mutual)\b)[a-z.]+ (?:[a-z]+ )?(?:street|avenue|lane|road) (?:and|&) |^\W*(?:\w+,? ){1,2}(?:and|&) \w+ (?:streets|avenues)\b/i;

// ---- Pieces ----

const OF_PIECES = ["half", "part", "strip", "corner", "length", "acres", "field", "wood", "small", "wide"]
  .flatMap((kind) => KINDS[kind]!.split(" "))
  .join("|");
const TENS = "(?:twen|thir|for|six|eigh)ty";
/** What is sold with a flat, and at times without it. */
export const A_BAY = "(?:parking|pkg|garage|carport|stall|slip|storage|locker)";
const SAYS_PIECE = new RegExp(
  `\\d/\\d|/[24]\\b|\\b[nsew]+[24]|[½¼¾]|\\d ?(?:['’"]|x|by|a\\.)|\\.\\d+ ?a\\b|\\b[ns][ew] (?:[ns][ew]\\b|\\d+-)|\\b(?:(?:${OF_PIECES})s?|(?:[nsew]|(?:nor|sou)th|east|west) (?:of|[48]0)|lot(?<=\\b(?:${KINDS.way!.replaceAll(" ", "|")}) lot)|${TENS}|${A_BAY})\\b`,
  "i",
);
/** Most tell of none, and reading words takes a while. */
export const mayBePiece = (description: string): boolean => SAYS_PIECE.test(description) && !THE_REST.test(description);
/** "That part of Lot 6 not heretofore sold" is all that they have, and so may be "the west part of the old Howe place". */
const THE_REST =
  /^\W*(?:all )?(?:the )?(?:rest|residue|remain\w+|balance)\b|\bnot (?:\w+ )?(?:sold|conveyed|deeded)\b|\bof (?:the |an? )?(?:old|former|original|larger)\b/i;

/** "Part of the Northeast Quarter of Section 5" tells where a whole lot lies. */
const OF_A_SECTION = "(?:few |comma |and )*(?:side|section|block|count (?:count|acres))";
const PIECE = new RegExp(
  // "E 1/2 of Lot 5 and all of Lot 6" is as much a lot as another.
  `^(?!.*(?:and (?:few )*|comma (?:few |other )+)lot count)(?:few )*(?:${[
    `(?:(?:side|count|length|acres|other) )*part (?!${OF_A_SECTION})`, // "Pt lot 4", "The northerly part of my farm"
    `side (?:count )?half (?!${OF_A_SECTION})`, // "South one third"
    "side (?:and side )?count length (?!.*section)", // "N 200 FT OF SE 1/4"
    "side corner (?:lot count|(?:few|where|off) (?!(?:few )*(?:other|way)))",
    "(?:(?:count|length|other|small) )*strip (?!land|way)",
    "(?:other )*lot off ", // "A small piece off my farm"
    "(?:count |half )*(?:acres|length) (?:(?!and|comma|but|section)\\w+ )*(?:off|corner|for (?:few|way)) (?!.*section)", // "One acre off the north end", "An acre for a school"
    "count length (?:off|wide) ",
    "lot count (?:comma )?(?:few )*(?:side (?:half|count length)|(?:side )?part) (?!few|.*section)", // "LOT 31 E 1/2"
  ].join("|")})`,
);

export const isPiece = (description: string): boolean =>
  mayBePiece(description) && !OWN_BOUNDS.test(description) && PIECE.test(kindsIn(description));
/** "All that part of Lot 7 bounded as follows" tells where a whole lot lies, too. */
const OWN_BOUNDS = /\b(?:bounded|described) as follows\b/i;

/** Whether it tells of a piece of anything but a section: "All of Lot 3 and part of Lot 4", "0.4 acre in Lot 7". */
export const hasPieces = (description: string): boolean => HAS_PIECES.test(kindsIn(description));
const HAS_PIECES =
  /\b(?:(?:part|strip|corner|side count length) |half (?!(?:few |side half )*section|side)|acres (?:(?:few|where) )+lot )/;

/** "Lot 7 and the north half of Lot 8" */
export const hasPieceOfLot = (description: string): boolean => PIECE_OF_LOT.test(kindsIn(description));
const PIECE_OF_LOT = /\b(?:side (?:count )?half|part|strip|side count length) (?:few )*lot (?:few )?count/;

/** "The lower meadow", "Ten acres", "House, barn and spring, being part": what may stand before "of the farm". */
export const endsWithPiece = (words: string): boolean =>
  /\b(?:part|portion)$/i.test(words) || ENDS_WITH_PIECE.test(kindsIn(words));
const ENDS_WITH_PIECE = /^(?:(?!where|comma)\w+ )*(?:side (?:count )?half|length|acres|strip|field|corner) $/;

/** "The meadow across the road", "The barn lot", "The land south of the creek": what a farm has several of. */
export const isField = (description: string): boolean =>
  [LAND_BESIDE, BY_ACRES].some((words) => words.test(description)) || FIELD.test(kindsIn(description));
const FIELD = /^(?:few )*(?:(?:other |side )*field (?!(?:other |way )*land)|(?:wood|way) lot (?!count)|small (?!land))/;
const LAND_BESIDE = new RegExp(`^\\W*(?:(?:all|the|that|my|of) )*lands? (?:\\w+ ){0,2}${DIRECTION} of\\b`, "i");
const WHOSE = "(?:the|my|his|her|our)";
/** "The back forty", "North 80": a farm's fields are called by their acres. */
export const BY_ACRES = new RegExp(
  `^\\W*(?:${WHOSE} (?:\\w+ ){1,2}${TENS}|(?:${WHOSE} )?(?:${DIRECTION}|back|lower|upper) (?:${TENS}|[48]0))(?: acres)?\\W*$`,
  "i",
);

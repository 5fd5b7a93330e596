/** What a line of a description can be, beside a call. */
export type Opening = "start" | "title" | "other" | "heading";

/** The words that such a line begins with. A new one is one more in a row. */
const OPENINGS: Record<Opening, string> = {
  /** Where the description begins. Its first call may stand in the same line. */
  start: "beginning, begining, begin, begins, beg, start, starting, commencing, commence, commences, com",
  /** It tells of the lot and of who had it. */
  title:
    "to have and, be the same, be it, area, the above described tract, the above described parcel, " +
    "contain, contains, containing, the lot contains, the above contains, said lot contains, said parcel contains, being the same, being all, being part, " +
    "being a part, being a portion, being lot, being lots, being known, being shown, for title, for source of title, for reference, for a more particular, " +
    "reference, bounded below, bounded above, meaning, derivation, together with the buildings, together with all, subject to taxes, " +
    "considering, assuming, basis of bearing, basis of bearings, the basis of bearing, the basis of bearings, " +
    "bearings are, bearings herein, the bearings, all bearings",
  /** Behind calls it begins another description: an exception, an easement, a second lot. */
  other:
    "excepting, except, exception, less, saving, reserving, reservation, subject to, together with, also, another, " +
    "easement, easements, parcel, tract, lot, first parcel, second parcel, third parcel, fourth parcel, first tract, second tract, third tract, " +
    "all that, all those, all of that, all my, all our, all his, all her, all their, all right, a certain, that certain, one certain, a parcel, a tract, a lot, a piece, one lot, one piece, exhibit, being a certain",
  /** It tells which land is meant. */
  heading:
    "the point of beginning, the place of beginning, " +
    "to find, to reach, to locate, for a point of, for the point of, legal description, description, situate, situated, being in, being situate, being situated, being located, lying, located, the land, the following described, real property",
};

const patternOf = (phrases: string) => phrases.replaceAll(", ", "|").replaceAll(" ", String.raw`\s+`);
const OPENS = Object.entries(OPENINGS).map(([opening, phrases]): [Opening, RegExp] => [
  opening as Opening,
  new RegExp(String.raw`^\(?(?:and\s+)?(?:${patternOf(phrases)})\b`, "i"),
]);

export const openingOf = (line: string): Opening | null => OPENS.find(([, pattern]) => pattern.test(line))?.[0] ?? null;

export const LEADS = "(?:and|from|turning|runs?|running|continuing)";
const WAY = String.raw`\.?\s+(?:runs?\s+|running\s+)?(?:due\s+)?(?:[nsew]\b|north|south|east|west)`;
/** What a call begins with, as in "… to a stake | and running thence …": "then" and "th." only before its way. */
export const THENCE = String.raw`(?:${LEADS}\s+)*(?:thence\b|(?:then|th)(?=${WAY}))`;

const { start, title, other } = OPENINGS;
const BREAK = new RegExp(
  String.raw`[\r\n;]+|(?<!\s|\b${LEADS})(?:,\s*|\s+)(?=${THENCE})|(?<=\b(?:follows|following|courses|distances|calls|bounded|described|bounds|viz|wit|thus)\s*:)|` +
    String.raw`(?<=[.:])\s+(?:(?<=\b(?:beginning|P\.?O\.?B)\.\s+)|(?=(?:${[start, title, other].map(patternOf).join("|")}|(?:from\s+)?said)\b))`,
  "i",
);

const ORDINAL = "first|second|third|fourth|fifth|sixth|seventh|eighth|ninth|tenth|eleventh|twelfth";

/** Before a call in a list or a plan's table: "•", "L12", "(2)", "Course 3:"; before its bearing also "2 |", "B-C:", "From 2 to 3,", "Third:". */
const NUMBER_IN_LIST = new RegExp(
  String.raw`^(?:and\s+)?(?:[•·▪●◦‣*\uf0b7]\s*|(?:L-?\d{1,3}[:.]?|\(\d{1,3}\))\s+(?=\W*\w)|` +
    String.raw`(?:\(?\d{1,3}[.)]|\(?[a-z]\)|(?:course|line|call)\s+(?:no\.?\s*)?\d{1,3}[:.,]?)\s+(?=\W*[a-z])|` +
    String.raw`(?:(?:from\s+)?\w{1,3}\s?(?:[-–]|to)\s?\w{1,3}|\d{1,3}(?:st|nd|rd|th)?|(?:${ORDINAL})(?:\s+(?:course|line|call))?)[\s:.,|]+(?=(?:[NS]|North|South)\W{0,3}\d.{0,80}?[EW]\w{0,6}\W{1,3}\d))`,
  "i",
);

/** What is left of "…; thence" at the end of a line or between two semicolons, of "II. Beginning at …" and of "… to the beginning. 0.69 A." */
const JOINS =
  /^(?:(?:and|from|thence|then|running|runs?|more or less)\b|[^\p{L}\p{N}])*$|^\(?(?:\d{1,2}|[ivx]{1,4})[.)]$|^\d[\d.,/ ]*(?:a|ac|acres?)\.?$/iu;

/** "thence ____;": a call stood there that nobody could read, and the lot isn't closed without it. */
const LOST = /\bthence\b[\s,:]*(?:_{2,}|-{3,}|\.{3}|…|\?)/i;

/** "… to the | point of beginning": pasted text is broken where its page ended, and no call ends with such a word. */
const UNFINISHED = /\b(to|unto|of|the|said|by|along|with|on|at|from|through|across|bears?|brs\.?)[ \t]*\r?\n\s*/gi;

/** What no call begins with: "100 | feet", "; | to a stake". */
const GOES_ON = /(?:\r?\n|;)\s*(?=(?:of|to an?|feet|foot|rods|poles|perches|chains|links|varas|degrees|minutes)\b)/gi;

/** A description's lines. A sentence that opens another part of it is one, wherever it stands. */
export const linesOf = (text: string): string[] =>
  text
    .replace(UNFINISHED, "$1 ")
    .replace(GOES_ON, " ")
    .split(BREAK)
    .map((line) => line.trim().replace(NUMBER_IN_LIST, ""))
    .filter((line) => LOST.test(line) || !JOINS.test(line));

/** The call without the "thence" that leads to it, as in "and running thence (3) N 45 E 100 feet". */
export function withoutThence(line: string): string {
  const rest = line
    .replace(/^(?:(?:and|turning|runs?|running)\s+)+(?=thence\b)/i, "")
    .replace(/^(?:and\s+)?(?:from\s+)?(?:thence|then|th\b\.?)(?!\w)[\s,:]*/i, "")
    .replace(/^running\b[\s,]*/i, "")
    .replace(NUMBER_IN_LIST, "");
  return rest || line;
}

/** Whether a call may begin so, and not only words that tell of the lot or the paper. */
export const beginsCall = (line: string): boolean => BEGINS.test(line);
const BEGINS = new RegExp(
  String.raw`^(?:and\s+)?(?:${THENCE}|[nsew]\b|north|south|east|west|due\b|(?![\d.,]+\s*(?:ac|sq))\d|az|bearing|(?:by|along|with|on|upon|to|from|up|down|over|across|crossing|through|following|running|run|continuing)\b)`,
  "i",
);

/** "Beginning at a stake | and running South 3 degrees West …": the line's first call, if any. */
export const firstCallIn = (line: string): string | null =>
  /\b(?:thence\b|(?:running|runing|runs?)\s+(?:due\s+)?(?:[nsew]\b|north|south|east|west)).*$/is.exec(line)?.[0] ??
  null;

/** "… the following two courses and distances:", or a table's columns: "LINE BEARING DISTANCE". */
export const isHeading = (line: string): boolean => /:\W*$|\bfollows\W*$/i.test(line) || COLUMNS.test(line);

const COLUMNS =
  /^(?:(?:line|side|station|segment|point|course|bearing|direction|distance|length|table|data|no|number)s?\b\W*)+$/i;

/** Whether a bearing in figures stands in the line, whatever else it says. */
export const givesBearing = (line: string): boolean => /(?<![\w'’]|\b\w\.)(?:N|S|North|South)\.?\s*\d/i.test(line);

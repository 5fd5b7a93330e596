import { DescDraw } from "../../../geometry";

/** Words as they stand in a sentence, and at its beginning: "The chain was short", but not "A. Chain" or "Rod Road". */
const patternOf = (words: string) => {
  const capitalized = words.replace(/(?<=^|\|)\w/g, (letter) => letter.toUpperCase());
  return new RegExp(String.raw`\b(?:${words}|${words.toUpperCase()})\b|^(?:${capitalized})\b`);
};
/** What speaks of measuring may change every call. */
const MEASURING = patternOf(
  "distances?|lengths?|measures?|measured|measuring|measurements?|dimensions?|bearings?|courses?|calls?|angles?|azimuths?|needle|compass|magnetic|" +
    "figures?|numbers are|doubled?|twice|halved?|halves|variation|declination|reversed?|percent|scale|factor|erratum|errata|interchanged|" +
    "read north|read south|read east|read west|meant|multiply|divide|add|deduct|subtract|increased?|reduced?|allow|allowing|allowance",
);
/** These may also tell how large one of the things below is. */
const SIZES = patternOf(
  "feet|foot|ft|rods?|poles?|perch|perches|chains?|links?|varas?|yards?|meters?|metres?|inch|inches|paces?|lines?|sides?|degrees?",
);
const THINGS =
  /\b(?:(?:iron|steel|metal|capped|rebar|survey|corner)\s+(?:pins?|pipes?|rods?|bars?)|rebars?|monuments?|easements?|rights?[ -]of[ -]ways?|highways?|roads?|streets?|utility|utilities|minerals|setbacks?)\b/i;

/** Whether words beside the calls may say how all of them were measured. */
export const mayChange = (line: string): boolean =>
  MEASURING.test(line) || (SIZES.test(line) && (!THINGS.test(line) || OFF.test(line)));

/** "The monuments set are 1 foot inside the true corners" */
const OFF =
  /\b(?:in error|wrong|short|(?:inside|outside)(?! diameter)|beyond|apart|farther|further|away|longer|shorter)\b/i;

const MEASURES = "bearings|courses|distances|lengths|measurements|dimensions|angles|azimuths|figures|calls";
const OF_ALL = new RegExp(
  String.raw`\b(?:${MEASURES}|bas[ie]s of bearings?|bearing bas[ie]s|(?:each|every|any)\s+(?:bearing|course|distance|length|measurement|angle|figure|call))\b`,
  "i",
);
const LIST = String.raw`(?:${MEASURES}|metes|bounds)(?:(?:,|\s+and|\s+&|,\s+and)\s+(?:${MEASURES}|bounds|boundaries))*`;
/** What speaks of the calls and changes none. */
const KNOWN = [
  /** "By the following three courses and distances:" */
  String.raw`\b(?:by|following|these|said|with|its|\d+|two|three|four|five|six|seven|eight|nine|ten)\s+(?:\(?\w+\)?\s+){0,2}?${LIST}` +
    String.raw`(?=\W*$|[:;,]|\s+(?:to wit|viz|as follows|along|to\s+(?:the|said|an?)\s))`,
  /** "301 feet northerly along the several courses of the same" */
  String.raw`\balong (?:the )?(?:several|various|different) courses (?:of|thereof)\b`,
  /** "All bearings are based on the north line of Section 9", "Distances are in feet and decimals thereof" */
  String.raw`(?:^|,\s*(?:(?:with|and)\s+)*)(?:(?:the|all|note:?)\s+)*${LIST}(?:\s+(?:shown|stated|given|used|recited|cited|hereon|herein|hereof|in this description|of this description|described))*` +
    String.raw`\s+(?:(?:are|is|were|being)\s+)?(?:(?:based|referenced|referred|relative|oriented|refer|derived|taken)\s+(?:on|upon|to|from)\b.*|` +
    String.raw`to an? assumed\b.*|(?:used\s+)?(?:to|for(?: the purpose of)?)\s+(?:denot|describ|indicat)\w*\s+angles\b.*|` +
    String.raw`as shown (?:on|upon)\b.*|(?:magnetic|true|grid|assumed|astronomic|geodetic|horizontal|ground|surface|level)\b.*|` +
    String.raw`in (?:u\.?s\.? )?(?:survey |international )?feet(?: and (?:decimals|decimal parts|tenths|hundredths)(?: thereof| of a foot)?)?(?=\W*$))`,
].map((pattern) => new RegExp(pattern, "gi"));

/** "Basis of bearings is the old survey, turned 4 degrees" */
const CHANGES =
  /\b(?:percent|off|too|reversed|backwards?|but|to be|should|must|turned|add\w*|subtract\w*|deduct\w*|multipl\w+|divid\w+|increas\w+|reduc\w+|correct\w*|chang\w+|factor|scaled?|(?<!more or )less|minus|plus|needle)\b/i;

const changes = (line: string): boolean => OFF.test(line) || CHANGES.test(line);

/** Whether a sentence speaks of all calls, and isn't known to change none. */
export const speaksOfAll = (sentence: string): boolean => OF_ALL.test(withoutKnown(sentence));

/** Words of the title speak of the deed that the land came by: "Being the same courses and distances as in the deed to Howe". */
function withoutKnown(sentence: string): string {
  if (changes(sentence)) return sentence;
  if (DescDraw.openingOf(sentence) === "title" && !/^(?:(?:the|all)\s+)?bearings\b/i.test(sentence)) return "";
  const rest = (words: string) => KNOWN.reduce((left, known) => left.replace(known, ""), words);
  return rest(sentence.replace(IN_BRACKETS, (_, words) => (BASIS.test(words) ? "" : `(${rest(words)})`)));
}

/** "A tract in Travis County | (bearings based on the Texas Coordinate System (NAD 83), Central Zone) | described as follows:" */
const IN_BRACKETS = new RegExp(
  String.raw`\(((?:(?:the|all|note:?)\s+)*(?:${MEASURES}|bearing bas[ie]s|bas[ie]s of bearings?)\b(?:[^()]|\([^()]*\))*)\)`,
  "gi",
);

/** A surveyor's note that changes no call, and is none. */
export const isNote = (line: string): boolean => isOfBearings(line) || isOfMonuments(line);

const isOfBearings = (line: string): boolean =>
  !changes(line) &&
  ((/^(?:(?:the|all|note:?)\s+)*(?:bearings|courses|distances|lengths|azimuths|dimensions)\b/i.test(line) &&
    /^\W*$/.test(withoutKnown(line))) ||
    BASIS.test(line) ||
    (ASSUMED.test(line) && DescDraw.givesBearing(line)));

const BASIS = /^(?:note:?\s+)?(?:the\s+)?(?:bearing bas[ie]s|bas[ie]s of bearings?)\b/i;
/** "Note: the east line of Section 9 is assumed to bear N 1 E" */
const ASSUMED =
  /^(?:note:?\s+)?the\b[^;]*\b(?:is|was|being)\s+(?:assumed|taken|considered)\s+(?:to bear|as bearing|as being)\b/i;

/** "Iron pins set are 5/8 inch rods, 30 inches long": how large the monuments are, not how far apart. */
const isOfMonuments = (line: string): boolean => !DescDraw.givesBearing(line) && !changes(line) && MONUMENTS.test(line);
const MONUMENTS =
  /^(?:note:?\s+)?(?:unless\b[^,]*,\s*)?(?:(?:all|any|the|each|every|said|called for|references? to)\s+)*(?:[\d/¾½⅝"”]+\s*(?:inch|in\.?)?\s+)?(?:(?:iron|steel|metal|capped|concrete)\s+)?(?:pins?|pipes?|rods?|rebars?|bars|monuments?|markers?|corners)\s+(?:\w+\s+){0,6}?(?:set|found|called|noted|referred)\b.*\b(?:are|is|being)\b/i;

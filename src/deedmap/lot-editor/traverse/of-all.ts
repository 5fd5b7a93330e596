import { DescDraw } from "../../../geometry";
import { type Call, isVague } from "./call";

/** What a line says of all calls at once, so that none may be read as it stands. */
export function changesAll(line: string, typed: string, call: Call | null): string | null {
  if (/\btrue south\b|\b(?:azimuths?|clockwise)\b.*\bfrom (?:the )?south\b/i.test(line))
    return "These azimuths count from south, and Corvane's from north: add 180° to each (or take 180° off), then take this line out";
  const [words, named = ""] = UNIT_OF_ALL.exec(line) ?? [];
  const [unit, ...before] = named.toLowerCase().match(/\w+/g)?.reverse() ?? [];
  const key = DescDraw.canonicalUnit(unit);
  const isPlain = before.every((word) =>
    /^(?:us?|s|survey|international|standard|english|american|decimal|the)$/.test(word),
  );
  if (!key) return asked(line, call);
  if (isPlain && (key === "usft" ? "ft" : key) === DescDraw.canonicalUnit(typed)) return null;
  return `"${words}" tells what all lengths are in: write the unit behind each, then take these words out`;
}

/** "All distances are in U.S. survey feet", "distances (perches)", "lengths in Rhineland rods" */
const UNIT_OF_ALL =
  /\b(?:distances?|lengths?|measure[ds]?|measurements?|dimensions)\b[^.:;\d]*?(?:\bin\s+|\()((?:(?!(?:of|the|an?|front)\b)[a-z.]+\s+){0,3}?(?:feet|foot|ft|rods?|poles?|perches|chains?|links?|varas?|yards?|met(?:er|re)s?|paces?)\b)/i;

/**
 * Words that no call takes up, or that would read as somebody's land, may still change every call: "The distances below are 10
 * percent short", "Courses as they were in 1790". Only those known to change nothing are passed over.
 */
function asked(line: string, call: Call | null): string | null {
  if (call && !isVague(call)) return null; // it's a call of its own, or refused already
  if (PART.test(line) && !/\bundivided\b/i.test(line))
    return "Only a part of what follows is meant, and Corvane would draw the whole. Type that part's own calls";
  const sentences = line.split(/(?<=\w{3}[.)])\s+(?=\p{Lu})/u);
  const found = sentences.find((sentence) => OF_ALL.test(withoutKnown(sentence)));
  return found === undefined
    ? null
    : `"${found}" may change every call. Take it out if it doesn't; if it does, write the calls as they should be`;
}

const MEASURES = "bearings|courses|distances|lengths|measurements|dimensions|angles|azimuths|figures|calls";
const OF_ALL = new RegExp(
  String.raw`\b(?:${MEASURES}|basis of bearings?|(?:each|every|any)\s+(?:bearing|course|distance|length|measurement|angle|figure|call))\b`,
  "i",
);

/** "The north half of the following:", but not an undivided half. */
const PART = /\b(?:half|halves|third|quarter|part|portion|acres|feet|rods)\s+of\s+(?:all\s+)?(?:the\s+)?following\b/i;

const LIST = String.raw`(?:${MEASURES}|metes|bounds)(?:(?:,|\s+and|\s+&|,\s+and)\s+(?:${MEASURES}|bounds))*`;
/** What speaks of the calls and changes none. */
const KNOWN = [
  /** "By the following three courses and distances:" */
  String.raw`\b(?:by|following|these|said|with|its|\d+|two|three|four|five|six|seven|eight|nine|ten)\s+(?:\(?\w+\)?\s+){0,2}?${LIST}` +
    String.raw`(?=\W*$|[:;,]|\s+(?:to wit|viz|as follows|along|to\s+(?:the|said|an?)\s))`,
  /** "All bearings are based on the north line of Section 9", "Distances are in feet and decimals thereof" */
  String.raw`^(?:(?:the|all|note:?)\s+)*${LIST}(?:\s+(?:shown|used|given|hereon|herein|hereof|in this description|of this description|described))*` +
    String.raw`\s+(?:(?:are|is|were)\s+)?(?:(?:based|referenced|referred|relative|oriented|refer|derived|taken)\s+(?:on|upon|to|from)\b.*|` +
    String.raw`as shown (?:on|upon)\b.*|(?:magnetic|true|grid|assumed|astronomic|geodetic|horizontal|ground|level)\b.*|` +
    String.raw`in (?:u\.?s\.? )?(?:survey |international )?feet(?: and (?:decimals|decimal parts|tenths|hundredths)(?: thereof| of a foot)?)?(?=\W*$))`,
].map((pattern) => new RegExp(pattern, "gi"));

/** "Basis of bearings is the old survey, which was 4 degrees in error" */
const IN_ERROR =
  /\b(?:in error|wrong|percent|short|off|too|reversed|backwards?|but|to be|should|must|turned|add\w*|subtract\w*|deduct\w*|multipl\w+|divid\w+|factor|scaled?)\b/i;

/** A note of the calls that changes none, and is no call. */
export const isPlainNote = (line: string): boolean =>
  !IN_ERROR.test(line) &&
  /^(?:(?:the|all|note:?)\s+)*(?:bearings|courses|distances|lengths|azimuths|dimensions)\b/i.test(line) &&
  /^\W*$/.test(withoutKnown(line));

/** Words of the title speak of the deed that the land came by: "Being the same courses and distances as in the deed to Howe". */
function withoutKnown(sentence: string): string {
  if (IN_ERROR.test(sentence)) return sentence;
  if (DescDraw.openingOf(sentence) === "title" && !/^(?:(?:the|all)\s+)?bearings\b/i.test(sentence)) return "";
  return KNOWN.reduce((words, known) => words.replace(known, ""), sentence);
}

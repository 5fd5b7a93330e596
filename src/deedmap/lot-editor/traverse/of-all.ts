import { DescDraw } from "../../../geometry";
import { type Call, firstWords, isVague } from "./call";
import { isNote, speaksOfAll } from "./notes";

/** What a line says of all calls at once, so that none may be read as it stands. `isBehind`: a side was told before it. */
export function changesAll(line: string, typed: string, call: Call | null, isBehind: boolean): string | null {
  if (/\btrue south\b|\b(?:azimuths?|clockwise)\b.*\bfrom (?:the )?south\b/i.test(line))
    return 'These azimuths count from south, and Corvane\'s from north: add 180° to each (or take 180° off) and write "azimuth" before it, then take this line out';
  const [words, named = ""] = UNIT_OF_ALL.exec(line) ?? [];
  const [unit, ...before] = named.toLowerCase().match(/\w+/g)?.reverse() ?? [];
  const key = DescDraw.canonicalUnit(unit);
  const isPlain = before.every((word) =>
    /^(?:us?|s|survey|international|standard|english|american|decimal|the)$/.test(word),
  );
  if (!key) return asked(line, call, isBehind);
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
function asked(line: string, call: Call | null, isBehind: boolean): string | null {
  if (call && !isVague(call)) return null; // it's a call of its own, or refused already
  if (PART.test(line) && !/\bundivided\b/i.test(line))
    return `"${firstWords(line)}" means only a part of what follows, and Corvane would draw the whole. Type that part's own calls`;
  if (!call && !isBehind && DescDraw.describesLine(line))
    return `"${firstWords(line)}" tells of a line, and Corvane would draw a lot around it. Type the calls of the lot's own sides`;
  const sentences = line.split(/(?<=\w{3}[.)])\s+(?=\p{Lu})/u);
  const found = sentences.find((sentence) => !isNote(sentence) && speaksOfAll(sentence));
  return found === undefined
    ? null
    : `"${found}" may change every call. Take it out if it doesn't; if it does, write the calls as they should be`;
}

/** "The north half of the following:", but not an undivided half. */
const PART = /\b(?:half|halves|third|quarter|part|portion|acres|feet|rods)\s+of\s+(?:all\s+)?(?:the\s+)?following\b/i;

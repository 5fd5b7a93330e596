import { DescDraw } from "../../../geometry";
import { type Call, isUnread, isVague, type StatedCall } from "./call";
import { firstCallIn, givesBearing, isHeading, openingOf } from "./lines";
import { courseOf, travPoints } from "./points";

/** A deed's description as it was read. */
export interface DescriptionRead {
  calls: Call[];
  /** What isn't drawn, by the words it begins with: an exception, an easement with calls of its own, a second lot. */
  another: string | null;
}

/** A call and the line it stands in. */
interface Read {
  line: string;
  call: Call;
}

/**
 * Tells a lot's calls from the lines about the land, and one description from the next. `read` reads a call, or answers
 * nothing where the line only tells of the corner before it. `typed` is the unit of numbers without one.
 */
export function describedBy(
  lines: readonly string[],
  read: (line: string) => Call | null,
  typed: string,
): DescriptionRead {
  const found: Read[] = [];
  let commences = false;
  let another: string | null = null;
  let isAnew = false;
  for (const line of lines) {
    const opening = openingOf(line);
    const call = callIn(line, read);
    const isOther = (opening === "other" || opening === "start") && found.length > 0 && !isStated(read(line));
    if (isOther) another ??= line;
    if (opening === "start") isAnew = found.length > 0;
    commences ||= !found.length && COMMENCES.test(line);

    const trouble = changesAll(line, typed);
    if (!another) {
      if (trouble) found.push({ line, call: { text: line, err: trouble } });
      else if (call) found.push({ line, call });
      else if (found.length) found.at(-1)!.line += `; ${line}`; // "said pin being the point of beginning"
    } else if (isStated(call) || firstCallIn(line) || givesBearing(line)) {
      const isAmong = !isAnew && !isClosed(found);
      if (isAmong) found.push({ line: another, call: { text: another, err: AMONG } });
      return { calls: settled(found, commences), another: isAmong ? null : another };
    }
  }
  const isExcepted = another && openingOf(another) === "other" && /\b(?:except|excepting|less|saving)\b/i.test(another);
  return { calls: settled(found, commences), another: isExcepted ? another : null };
}

/** The description begins elsewhere than its lot, or may. */
const COMMENCES = /\b(?:com|commenc\w+|starting)\b|^from\b/i;

const isStated = (call: Call | null): boolean => !!call && !isUnread(call) && !isVague(call);

const AMONG =
  "This stands among the lot's calls, and what follows may be its own or another's. Take out what isn't the lot's";

/** The call that a line holds, if any. */
function callIn(line: string, read: (line: string) => Call | null): Call | null {
  const opening = openingOf(line);
  if (!opening && !isHeading(line)) return read(line);
  const first = opening && firstCallIn(line);
  if (first) {
    // "Beginning at a stake, N 45 E 100 feet, thence …" holds two.
    const before = line.slice(0, -first.length);
    return isMeant(before, read(before)) ? read(line) : read(first);
  }
  const call = read(line);
  return opening !== "title" && isMeant(line, call) ? call : null;
}

/** Words that tell of the land may read as no call; what gives a bearing or a length of its own was meant as one. */
const isMeant = (line: string, call: Call | null): boolean =>
  isStated(call) ||
  (!!call && isUnread(call) && (givesBearing(line) || (!openingOf(line) && DescDraw.parseDistance(line).ok)));

/** What a line says of all calls at once, so that none may be read as it stands. */
function changesAll(line: string, typed: string): string | null {
  if (/\btrue south\b|\b(?:azimuths?|clockwise)\b.*\bfrom (?:the )?south\b/i.test(line))
    return "These azimuths count from south, and Corvane's from north: add 180° to each (or take 180° off), then take this line out";
  const [words, unit] =
    /\b(?:distances?|lengths?|measure[ds]?|measurements?|dimensions)\b[^.,;]*?\bin\s+(\w+)/i.exec(line) ?? [];
  const key = DescDraw.canonicalUnit(unit);
  if (!key || key === DescDraw.canonicalUnit(typed)) return null;
  return `"${words}" tells what all lengths are in: write the unit behind each, then take these words out`;
}

const isClosed = (found: readonly Read[]) =>
  /\b(?:beginning|begun|began|begin|commencement|starting|first\s+(?:mentioned|named|bound|bounds|corner|station))\b/i.test(
    found.at(-1)!.line,
  );

/** What only shows once all calls are known. */
function settled(found: readonly Read[], commences: boolean): Call[] {
  const lines = found.map((one, i) =>
    isHalfBearing(one.line, found[i + 1]?.line) ? { ...one, call: halfOf(one) } : one,
  );
  return sidesInTurn(lines) ?? withWayThere(lines, commences);
}

/** "Thence North 45 | East 100 feet": pasted lines may break within a bearing, and 45 has no unit where others have one. */
const isHalfBearing = (line: string, next = "") =>
  /\b(?:N|S|North|South)\.?\s*\d{1,2}(?:\.\d+)?$/i.test(line) && /^(?:E|W|East|West)\b.*\d\s*[a-z'’′]/i.test(next);

const halfOf = ({ call: { text } }: Read): Call => ({
  text,
  err: `"${text}" may be half a bearing. Join it to the next line, or write the length's unit`,
});

const SIDE =
  /^(?:and\s+)?(?:(?:north|south)[\s-]*(?:east|west)?|east|west)(?:erly|wardly)\b.*\b(?:by|on|upon|along)\b/i;

/**
 * "Northerly by Beach Street, 80 feet; easterly by Howe, 150 feet": each names a side of the lot, or the way it runs. Whoever
 * writes "thence" means the way.
 */
function sidesInTurn(found: readonly Read[]): Call[] | null {
  const stated = found.filter(({ call }) => isStated(call));
  if (stated.length < 2 || !stated.every(({ line }) => SIDE.test(line))) return null;
  return found.map(({ call }) => (isStated(call) ? { text: call.text, err: SIDE_OR_WAY } : call));
}

const SIDE_OR_WAY =
  'This can name the lot\'s side or the way the call runs. Begin it with "thence" if it runs so; if not, type the way, e.g. East 80 feet';

/** "To the place of beginning", "… said pin being the point of beginning of the land herein described": not a curve's. */
const TO_START = new RegExp(
  String.raw`(?:,|\b(?:to|for|and|at|being|is|as|marking|called))\s+(?:(?:the|a|said|true|actual|real)\s+)*` +
    String.raw`(?:(?:point|place)(?:\s+(?:or|and)\s+(?:the\s+)?(?:point|place))?\s+of\s+(?:the\s+)?(?:true\s+)?beginning|(?:initial|starting)\s+point)\b` +
    String.raw`(?!\s+of\s+(?:\w+\s+)?(?:curve|arc|lot\s+\w)\b)|\b(?:to|for)\s+(?:the\s+)?beginning\b(?!\s+of\b)|\bP\.?O\.?B\b`,
  "i",
);

/**
 * "Commencing at the quarter corner; thence … to the point of beginning; thence …": the first calls lead to the lot and are no
 * sides of it. Where they close a lot themselves, or a direction is missing, nobody can tell.
 */
function withWayThere(found: readonly Read[], commences: boolean): Call[] {
  const calls = found.map(({ call }) => call);
  const last = found.slice(0, -1).findIndex(({ line }) => TO_START.test(line));
  if (last < 0) return calls;
  const way = calls.slice(0, last + 1);
  const isWay =
    (commences || last < 2) &&
    way.every(isStated) &&
    !closes(way as StatedCall[]) &&
    !found.slice(last + 1, -1).some(({ line }) => TO_START.test(line));
  if (isWay) return [...way.map((call) => ({ ...call, leads: true }) as Call), ...calls.slice(last + 1)];
  return [...way, { text: calls[last + 1]!.text, err: BEHIND }, ...calls.slice(last + 2)];
}

/** Whether calls come back to where they began, as a lot's do. */
function closes(calls: readonly StatedCall[]): boolean {
  const { points } = travPoints([0, 0], calls, false);
  const length = calls.reduce((sum, { ft }) => sum + ft, 0);
  return calls.length > 2 && courseOf(points[0]!.at, points.at(-1)!.at).ft < length / 50;
}

const BEHIND =
  "The call before this one came to the point of beginning. Take out the calls of one lot or of the way to it, and start where the lot begins";

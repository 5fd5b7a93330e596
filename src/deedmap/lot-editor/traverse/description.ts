import { DescDraw } from "../../../geometry";
import { type Call, firstWords, isStated, isUnread, isVague } from "./call";
import { coursesIn } from "./courses";
import { isNote, mayChange } from "./notes";
import { changesAll } from "./of-all";
import { SIDE_WITHIN, sidesInTurn, withoutEmptySide, withoutWordsBetween } from "./sides";
import { closes, comesToStart, withWayThere } from "./way-there";

/** A deed's description as it was read. */
export interface DescriptionRead {
  calls: Call[];
  /** What isn't drawn, by the words it begins with: an exception, an easement with calls of its own, a second lot. */
  another: string | null;
}

/** A call and the line it stands in. */
export interface Read {
  line: string;
  call: Call;
  /** It says something of all calls. */
  isOfAll?: true;
}

/**
 * Tells a lot's calls from the lines about the land, and one description from the next. `read` reads a call, beside the line of
 * the `last` one, or answers nothing where the line only tells of the corner before it. `typed` is the unit of numbers without one.
 */
export function describedBy(
  lines: readonly string[],
  read: (line: string, last?: string) => Call | null,
  typed: string,
): DescriptionRead {
  const found: Read[] = [];
  /** What stands behind words that may begin another description. It's that one's, if it comes. */
  const behind: Read[] = [];
  let commences = false;
  /** Words that may begin another description. */
  let others: string[] = [];
  let isAnew = false;
  const told = apart(lines).flatMap((line) => coursesIn(line, read));
  for (const [at, line] of told.entries()) {
    const opening = DescDraw.openingOf(line);
    if (opening === "start" && found.every(isBeside)) {
      found.length = 0; // a paper's head
      others = [];
      const before = told.slice(0, at).join("; ");
      if (DescDraw.exceptsNext(before))
        found.push({ line: before, call: { text: before, err: `"${firstWords(before)}" ${EXCEPTED}` }, isOfAll: true });
    }
    const isBefore =
      (found.length ? FROM_BEGINNING.test(line) && comesToStart(found.at(-1)!) : FROM.test(line)) &&
      isVague(read(line));
    const call = isBefore || isNote(line) ? null : callIn(line, (one) => read(one, found.at(-1)?.line));
    const isBehind = found.some((one) => isStated(one.call));
    const trouble = changesAll(line, typed, call, isBehind);
    if (isNote(line) && !trouble) continue;
    const isOther =
      (opening === "start" || (opening === "other" && !trouble)) &&
      found.some(({ isOfAll }) => !isOfAll) &&
      !isStated(read(line));
    if (isOther) others.push(line);
    if (opening === "start") isAnew = found.length > 0;
    commences ||= !found.length && DescDraw.commences(line);

    const isCall = isStated(call) || DescDraw.firstCallIn(line) || (opening !== "title" && DescDraw.givesBearing(line));
    if (others.length && isCall) {
      // "Subject to a mortgage. Excepting the following: Beginning at a stake; thence …"
      const another = others.findLast((words) => DescDraw.openingOf(words) === "other") ?? others[0]!;
      const isAmong = !isAnew && !isClosed(found);
      if (isAmong) found.push({ line: another, call: { text: another, err: `"${firstWords(another)}" ${AMONG}` } });
      return { calls: settled(found, commences, typed), another: isAmong ? null : another };
    }
    const list = others.length ? behind : found;
    if (trouble) list.push({ line, call: { text: line, err: trouble }, isOfAll: true });
    else if (call) list.push({ line, call });
    else if (!others.length && found.length && !DescDraw.isHeading(line)) found.at(-1)!.line += `; ${line}`; // "said pin being the point of beginning"
    const right = call && !others.length && comesToStart({ line }) && DescDraw.rightIn(line);
    if (right) others.push(right);
  }
  const excepted = [...others, ...found.map(({ line }) => line)].map(DescDraw.exceptedIn).find(Boolean);
  const asked = behind.filter((one) => !isBelow(one));
  return { calls: settled([...found, ...asked], commences, typed), another: excepted ?? null };
}

/** "From the corner of Section 9, | thence West 500 feet" */
const FROM = /^from\b(?!.*\b(?:to|until|unto)\b)/i;

/** "… to the point of beginning; | from the true point of beginning as thus established, | thence …" */
const FROM_BEGINNING =
  /^from\s+(?:the|said)\s+(?:true\s+|actual\s+)?(?:(?:place|point)\s+of\s+)?beginning\b(?!.*\b(?:to|until|unto|by|along|with|up|down)\b)/i;

const EXCEPTED = "leaves out what follows, and Corvane would draw that as the lot. Type the lot's own calls";

const AMONG =
  "stands among the lot's calls, and what follows may be its own or another's. Take out what isn't the lot's";

/** "Beginning (at a point) N 89 E 412.50 feet along the section line and North 33 feet from the | corner of Section 4" */
const FROM_CORNER = new RegExp(
  String.raw`^\w+\s+(?:at\s+a\s+point\s+(?:(?:which\s+is|being|lying|located|situated?)\s+)?)?(?:[NS]\b|north|south|east|west|\d)` +
    String.raw`(?!.*\b(?:thence|running|to an?|to the|(?:feet|ft|rods?|chains?|links?|poles?|perches)\.?\s+to)\b).*(?<!\b(?:bought|purchased|acquired))\s` +
    String.raw`(?:from\s(?:the|said|an?)\s|(?:north|south|east|west)(?:erly)?\sof\s(?:the|said)\s(?=(?:[^\s,;]+\s+){0,4}?(?:corner|cor)\b))`,
  "i",
);
const MEASURED =
  /(?:\b|\d)(?:feet|foot|ft|rods?|poles?|perches|chains?|links?|varas?|yards?|met(?:er|re)s?)\b(?!\.?\s+(?:wide|high|in|from|distant|above)\b)|\d\s*['’′](?!\s*\d)/i;

/** Whether the words tell where a lot begins and nothing more: "… 10 rods from the corner, North 20 rods" has a side behind it. */
function tellsOfCorner(line: string): boolean {
  const told = FROM_CORNER.exec(line)?.[0];
  const behind = told && line.slice(told.length);
  return behind !== undefined && !MEASURED.test(behind) && !DescDraw.givesBearing(behind);
}

/** The call that a line holds, if any. */
function callIn(line: string, read: (line: string) => Call | null): Call | null {
  const opening = DescDraw.openingOf(line);
  if (!opening && !DescDraw.isHeading(line)) return read(line);
  if (opening === "start" && tellsOfCorner(line)) return null;
  const first = opening && DescDraw.firstCallIn(line);
  if (first) {
    // "Beginning at a stake, N 45 E 100 feet, thence …" holds two.
    const before = line.slice(0, -first.length);
    return isMeant(before, read(before)) ? read(line) : read(first);
  }
  const side = opening === "other" && SIDE_WITHIN.exec(line)?.[0];
  if (side && givesLength(side)) return read(side);
  const call = read(line);
  return opening !== "title" && isMeant(line, call) ? call : null;
}

/** Words that tell of the land may read as no call; what gives a bearing or a length of its own was meant as one. */
const isMeant = (line: string, call: Call | null): boolean =>
  isStated(call) ||
  (!!call && isUnread(call) && (DescDraw.givesBearing(line) || (!DescDraw.openingOf(line) && givesLength(line))));

/** Words that nobody would take for a call: "File No. 12-345", "This description was prepared by A. Howe on June 3, 2003". */
const isBeside = ({ line, call, isOfAll }: Read): boolean =>
  !isOfAll && !isStated(call) && !DescDraw.givesBearing(line) && !DescDraw.beginsCall(line) && !mayChange(line);

/** "… to the beginning, containing 2 acres. | The chain was short": behind a lot's own words each sentence stands for itself. */
function apart(lines: readonly string[]): string[] {
  let isBehind = false;
  return lines.flatMap((line) => {
    const sentences = line.split(SENTENCE);
    const isFoot = isNote(line) || (isBehind && !DescDraw.beginsCall(line));
    const last = isFoot
      ? 0
      : sentences.findIndex((one) => DescDraw.lotWordsAt(one) >= 0 || comesToStart({ line: one }));
    isBehind ||= comesToStart({ line });
    return last < 0 ? [line] : [sentences.slice(0, last + 1).join(" "), ...sentences.slice(last + 1)];
  });
}

/** "… N 12 E. | The chain was short", but not "St. Clair", "R. Howe" or "12 min. E". */
const SENTENCE =
  /(?<!\b[Bb][Ee][Gg]\.(?=\s+[Oo][Ff]\b))(?<!\b(?:Saml|Jas|Thos|Chas|Geo|Robt|Benj|Danl|Jos|Jno|Edwd|Richd|Nathl|Capt|Col|Gen|Rev|Hon|Mrs)\.)(?<=(?:\w{3}|["”])[.)])\s+(?=[A-Z])(?![NSEW]\b)|(?<=[.)])\s+(?=[A-Z][a-z]+\s[a-z])/;

/** Words below a lot that are no call, and change none. */
const isBelow = ({ line, call, isOfAll }: Read): boolean =>
  !isOfAll && !isStated(call) && !/\bthence\b/i.test(line) && !DescDraw.givesBearing(line) && !mayChange(line);

/** The calls without the notes below a lot that has come back to its beginning. Each is judged alone, whatever its company. */
function withoutFoot(found: readonly Read[]): readonly Read[] {
  const last = found.findLastIndex(({ call }) => isStated(call));
  const isHome = closes(found.slice(0, last + 1).map(({ call }) => call));
  const home = isHome ? last : found.findLastIndex(comesToStart);
  return home < 0 ? found : found.filter((one, i) => i <= home || !isBelow(one));
}

/** "West 100 feet. Second:" */
const givesLength = (line: string) => line.split(/\.\s+/).some((sentence) => DescDraw.parseDistance(sentence).ok);

const isClosed = (found: readonly Read[]) =>
  /\b(?:beginning|begun|began|begin|commencement|starting|p\.?o\.?b|first\s+(?:mentioned|named|bound|bounds|corner|station))\b/i.test(
    (found.findLast((one) => !isBeside(one)) ?? found.at(-1)!).line,
  );

/** What only shows once all calls are known. */
function settled(all: readonly Read[], commences: boolean, typed: string): Call[] {
  const found = withoutWordsBetween(withoutFoot(all));
  const isMixed = hasOtherUnit(found, typed);
  const lines = found.map((one, i) => {
    const { line, call } = one;
    const isHalf = isHalfBearing(line, found[i + 1]?.line);
    const isElsewhere = i > 0 && FROM_START.test(line) && !comesToStart(found[i - 1]!);
    const isPast = i > 0 && passesCurve(found[i - 1]!.line, call);
    const isBare = isMixed && "bare" in call;
    const trouble = (isHalf && HALF) || (isElsewhere && ELSEWHERE) || (isPast && PAST_CURVE) || (isBare && BARE);
    return trouble ? { line, call: { text: call.text, err: `"${call.text}" ${trouble}` } } : one;
  });
  return (
    sidesInTurn(lines) ??
    withoutEmptySide(withWayThere(lines, commences), lines.length > 0 && comesToStart(lines.at(-1)!))
  );
}

/** "Thence North 45 | East 100 feet": pasted lines may break within a bearing, and 45 has no unit where others have one. */
const isHalfBearing = (line: string, next = "") =>
  /\b(?:N|S|North|South)\.?\s*\d{1,2}(?:\.\d+)?$/i.test(line) && /^(?:E|W|East|West)\b.*\d\s*[a-z'’′]/i.test(next);

const HALF = "may be half a bearing. Join it to the next line, or write the length's unit";

/** "… thence | from the first mentioned stake S 60 E 20 rods" doesn't go on where the call before it ended. */
const FROM_START =
  /^(?:(?:and|also|again|thence|then|running|returning),?\s+)*(?:(?:beginning|starting)\s+again\b|(?:from|(?:beginning|starting)\s+(?:at|from))\s+(?:(?:the|said|sd)\s+)*(?:(?:place|point)\s+of\s+beginning|beginning|starting\s+point|first)\b)/i;
const ELSEWHERE =
  "doesn't start where the call before it ends. Type the lot's calls one behind the other, all the way around";

/** "… to a curve; said curve having a chord of N 45 E 35.36 feet; | thence East 50 feet": the side along that curve is missing. */
function passesCurve(before: string, call: Call): boolean {
  if (!isStated(call) || call.curve || !/\b(?:curve|arc)\b/i.test(before)) return false;
  const chord = DescDraw.nextChord(before);
  return !!chord && (Math.abs(chord.az - (call.mag ?? call.az)) > 0.1 || Math.abs(chord.ft - call.ft) > 0.1);
}
const PAST_CURVE =
  "doesn't run along the curve that the call before it ends at. If a side does, type its chord as a call of its own, and take out what is said of the curve";

/** "N 20 W 120 poles to a pine; S 30 W 44 to a hickory": whoever wrote that meant poles in both. */
function hasOtherUnit(found: readonly Read[], typed: string): boolean {
  const stated = found.map(({ call }) => call).filter(isStated);
  const named = stated.some(({ bare }) => bare) && stated.find(({ bare }) => !bare);
  return !!named && DescDraw.parseDistance(named.text).parts?.[0]?.unit !== DescDraw.canonicalUnit(typed);
}

const BARE = "gives its length without a unit, among others that have one. Write it";

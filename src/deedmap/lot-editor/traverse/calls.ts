import { CorvaneUnits, DescDraw, lengthsIn } from "../../../geometry";
import { type Course, findCourse, type TypedUnits } from "./course";

/** One call of a deed, as it was typed and as it is drawn. Azimuths are in degrees clockwise from the layer's own north. */
export type Call = UnreadCall | StatedCall | VagueCall;

export interface UnreadCall {
  text: string;
  err: string;
}

export interface StatedCall {
  text: string;
  az: number;
  /** The deed's own azimuth, where a declination turned it. */
  mag?: number;
  /** In map feet. */
  ft: number;
  approx: boolean;
  note: string;
}

/** It says along whose land it runs and to what, and at most in which general direction. */
export interface VagueCall {
  text: string;
  vague: true;
  dir?: true;
  az?: number;
  mag?: number;
}

export const isUnread = (call: Call): call is UnreadCall => "err" in call;
export const isVague = (call: Call): call is VagueCall => "vague" in call;

const HOW_TO = "Write a bearing then a distance, e.g. N 45° 30' E 120.5 feet (or a point of the compass: NNE 20 rods)";

/** The last description read. Typing changes one of its calls at a time. */
let known = { terms: "", calls: new Map<string, Call>() };

/** A description's calls, one to a line. `variation` turns compass bearings to the layer's own north, in degrees east. */
export function parseCalls(text: string, variation?: unknown): Call[] {
  const turn = Number.isFinite(variation) ? (variation as number) : 0;
  const { foot, bearing } = CorvaneUnits.current();
  const units = { typed: CorvaneUnits.typedUnit(), foot };
  const terms = [turn, units.typed, foot, bearing].join();
  const before = known.terms === terms ? known.calls : new Map<string, Call>();

  const pieces = text.split(/[\r\n;]/).map((piece) => withoutBeginning(piece.trim()));
  const calls = pieces
    .filter((piece) => piece && !isNoCall(piece))
    .map((piece): [string, Call] => {
      return [piece, before.get(piece) ?? readCall(withoutThence(piece), turn, units)];
    });
  known = { terms, calls: new Map(calls) };
  return calls.map(([, call]) => call);
}

/** "Beginning at a stake, thence N 45 E 100 feet" holds the first call. */
const withoutBeginning = (piece: string) => (BEGINS.test(piece) ? piece.replace(/^.*?(?=\bthence\b)/i, "") : piece);

const BEGINS = /^(?:beginning|commencing|starting)\b/i;
const TELLS_OF_LOT = new RegExp(
  String.raw`^(?:and\s+)?(?:(?:(?:the|said|above|described|lot|parcel|tract|land|premises)\s+)*contain(?:ing|s)|` +
    String.raw`being\s+(?:all|part|a\s+part|a\s+portion|the\s+same\s+(?:land|lot|parcel|premises|property|tract))|` +
    String.raw`being\s+lots?|for\s+title|(?:all\s+)?(?:that|an?)\s+certain|.*\bdescribed\s+as\s+follows(?=\W*$)|` +
    String.raw`meaning|subject\s+to|together\s+with|excepting|reserving)\b`,
  "i",
);

/** What is left of "…; thence" at the end of a line, or between two semicolons. */
const JOINS = /^(?:(?:and|from|thence|then|running|more or less)\b|[^\p{L}\p{N}])*$/iu;

/** Where a description begins, what the lot contains and whose it was are no sides of it. */
function isNoCall(piece: string): boolean {
  if (JOINS.test(piece)) return true;
  if (!BEGINS.test(piece)) return TELLS_OF_LOT.test(piece);
  return (
    !/\brunning\s+(?:[nsew]\b|north|south|east|west)/i.test(piece) && !lengthsIn(piece).some(({ of }) => of === "call")
  );
}

function withoutThence(piece: string): string {
  const rest = piece
    .replace(/^(?:turning\s+and\s+)?running\s+(?=thence\b)/i, "")
    .replace(/^(?:and\s+)?(?:from\s+)?(?:thence|then)\b[\s,]*/i, "")
    .replace(/^running\b[\s,]*/i, "");
  return rest || piece;
}

function readCall(text: string, turn: number, units: TypedUnits): Call {
  const isMeasured = givesMeasure(text);
  if (isMeasured && /\bthence\b|(?:,|\band)\s*then\b/i.test(text))
    return { text, err: 'This line holds more than one call: begin each "thence" on a line of its own' };
  const found = findCourse(text, units);
  if (found.course) return statedCall(text, found.course, turn);
  if (found.badDistance)
    return { text, err: `The distance in "${text}" isn't one Corvane can read: ${found.badDistance}` };
  if (found.side) {
    const names = "names the line this call follows, not its direction";
    return { text, err: `"${found.side}" ${names}. Type its bearing first, e.g. N 12° E 120 feet` };
  }
  const vague = vagueCall(text, turn);
  return isMeasured || !(vague.dir || FOLLOWS.test(text)) ? { text, err: HOW_TO } : vague;
}

/** Without such a word a line is the rest of the one before ("stake and stones"), or a heading: a side would be made up. */
const FOLLOWS =
  /\b(?:by|along|with|on|upon|over|through|across|crossing|up|down|to|unto|until|till?|from|around|following|lands?|lines?)\b/i;

function statedCall(text: string, { bearing, words, distance }: Course, turn: number): StatedCall {
  const general = bearing.general && `"${words}" is a general direction, drawn ${CorvaneUnits.bearing(bearing.az)}`;
  return {
    text,
    ...turned(bearing.az, turn),
    ft: distance.ft!,
    approx: distance.approx || !!bearing.general,
    note: [general, distance.note].filter(Boolean).join("; "),
  };
}

/** "The easterly line of Howe" names a side of the land; "easterly by land of Howe" is a direction, and so is "East". */
function vagueCall(text: string, turn: number): VagueCall {
  const words = text.replace(/^(?:due|in\s+an?)\s+/i, "").split(/[\s,]+/);
  const call: VagueCall = { text, vague: true };
  const start = DescDraw.parseBearing(words.slice(0, 3).join(" "));
  const first = DescDraw.parseBearing(words[0]);
  if (start?.error !== undefined && start.side) return call;
  const isDirection = first?.az !== undefined && (first.general || /^(?:north|south|east|west)/i.test(words[0]!));
  return isDirection ? { ...call, dir: true, ...turned(first.az, turn) } : call;
}

const turned = (az: number, turn: number) => ({ az: (((az + turn) % 360) + 360) % 360, ...(turn && { mag: az }) });

/** Whoever gives a length or a bearing's figures has more to say than whose land the call runs by. */
function givesMeasure(text: string): boolean {
  const isLength = lengthsIn(text).some(({ of, at, end }) => of !== "thing" || /\d/.test(text.slice(at, end)));
  return isLength || /(?<![\w'’])(?:[NS]\.?|north|south)\s*\d|\d\s*[°º˚]|\bdeg(?:rees?)?\b/i.test(text);
}

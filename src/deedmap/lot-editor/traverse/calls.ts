import { CorvaneUnits } from "../../../geometry";
import { type Call, callOf } from "./call";

export { type Call, isUnread, isVague, type StatedCall, type UnreadCall, type VagueCall } from "./call";

/** The last description read. Typing changes one of its calls at a time. */
let known = { terms: "", calls: new Map<string, Call | null>() };

/** A description's calls, one to a line. `variation` turns compass bearings to true north, in degrees east. */
export function parseCalls(text: string, variation?: unknown): Call[] {
  const turn = Number.isFinite(variation) ? (variation as number) : 0;
  const { foot, bearing } = CorvaneUnits.current();
  const units = { typed: CorvaneUnits.typedUnit(), foot };
  const terms = [turn, units.typed, foot, bearing].join();
  const before = known.terms === terms ? known.calls : new Map<string, Call | null>();

  const pieces = text.split(/[\r\n;]/).map((piece) => withoutBeginning(piece.trim()));
  const calls = pieces
    .filter((piece) => piece && !isNoCall(piece))
    .map((piece): [string, Call | null] => {
      return [piece, before.get(piece) ?? callOf(withoutThence(piece), turn, units)];
    });
  known = { terms, calls: new Map(calls) };
  return calls.flatMap(([, call]) => call ?? []);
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
  return !/\brunning\s+(?:[nsew]\b|north|south|east|west)/i.test(piece);
}

function withoutThence(piece: string): string {
  const rest = piece
    .replace(/^(?:turning\s+and\s+)?running\s+(?=thence\b)/i, "")
    .replace(/^(?:and\s+)?(?:from\s+)?(?:thence|then)\b[\s,]*/i, "")
    .replace(/^running\b[\s,]*/i, "");
  return rest || piece;
}

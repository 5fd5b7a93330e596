import { type Call, firstWords, isStated, isUnread } from "./call";
import type { Read } from "./description";
import { courseOf, travPoints } from "./points";

const POINT = `(?:point|place|pt|pl)\\.?(?: (?:or|and) (?:the )?(?:point|place))? of (?:the )?(?:true )?(?:beginn?ing|beg)`;
/** "To the place of beginning", "… said pin being the point of beginning of the land herein described": not a curve's. */
const TO_POINT =
  String.raw`(?:,|\b(?:to|for|and|at|being|is|as|marks|marking|called)) (?:(?:the|a|said|true|actual|real|principal) )*` +
  String.raw`(?:${POINT}|(?:initial|starting) point)\b(?!\.? of (?:\w+ ){0,3}(?:curve|arc|lot \w)\b)`;
const THIS_LAND = String.raw`(?:this|said|the|the said) (?:(?:tract|lot|parcel)(?: of land)?|land|survey|description|premises|property)\b(?:$|[.,;:]| (?:herein|hereby|being|to be|and|containing)\b)`;
/** "To the beginning", "to a pin, the beginning of said lot", but not of a curve, or of another's land. */
const TO_BEGINNING =
  String.raw`(?:\b(?:to|for|marking)(?: the| a)?|, the(?! \w+ (?:corner|thereof))) (?:true )?(?:beginn?ing|beg)\b` +
  String.raw`(?!\.?(?: corner| point| pt\.?)? (?:of\b(?! ${THIS_LAND})|(?:curve|arc|line)\b))`;
const TO_START = new RegExp(
  String.raw`${TO_POINT}|${TO_BEGINNING}|\bt?\.?p\.?o\.?b\b|\bp\.? o\.? b\b(?=\.?\s*(?:$|[,;:]))`,
);

/** Between such words blanks, quotes and hyphens may stand. */
export const comesToStart = ({ line }: Pick<Read, "line">): boolean =>
  /beg|initial|starting|o\.? ?b\b/i.test(line) && TO_START.test(line.toLowerCase().replace(/[\s"“”()-]+/g, " "));

/**
 * "Commencing at the quarter corner; thence … to the point of beginning; thence …": the first calls lead to the lot and are no
 * sides of it. Where they close a lot themselves, or a direction is missing, nobody can tell.
 */
export function withWayThere(found: readonly Read[], commences: boolean): Call[] {
  const calls = found.map(({ call }) => call);
  const last = found.slice(0, -1).findIndex(comesToStart);
  if (last < 0) return withoutWords(calls, commences);
  const [way, sides] = [calls.slice(0, last + 1), calls.slice(last + 1)];
  const isWay =
    (commences || last < 2) &&
    way.every(isStated) &&
    !closes(way) &&
    !(closes(calls) && !closes(sides)) &&
    !found.slice(last + 1, -1).some(comesToStart);
  if (isWay) return leading(calls, last + 1);
  return isUnread(calls[last + 1]!) ? calls : refusedAt(calls, last + 1, BEHIND);
}

const leading = (calls: readonly Call[], count: number): Call[] =>
  calls.map((call, i) => (i < count ? ({ ...call, leads: true } as Call) : call));

const refusedAt = (calls: readonly Call[], at: number, why: (first: string) => string): Call[] =>
  calls.map((call, i) => (i === at ? { text: call.text, err: why(`"${firstWords(call.text)}"`) } : call));

/** Whether calls come back to where they began, as a lot's do, but for a part of their length. */
export function closes(calls: readonly Call[], part = 50): boolean {
  if (!calls.every(isStated)) return false;
  const { points } = travPoints([0, 0], calls, false);
  const length = calls.reduce((sum, { ft }) => sum + ft, 0);
  return calls.length > 2 && courseOf(points[0]!.at, points.at(-1)!.at).ft < length / part;
}

/** No words tell where the lot begins, but its sides do when they come back to a later corner than the first. */
function withoutWords(calls: Call[], commences: boolean): Call[] {
  if (!calls.every(isStated)) return calls;
  const { points } = travPoints([0, 0], calls, false);
  const [e, n] = points.at(-1)!.at;
  const gaps = points.map(({ at }) => Math.hypot(at[0] - e, at[1] - n));
  const first = gaps.slice(0, -3).findIndex((gap) => gap < gaps[0]! / 20);
  if (first < 1) return calls;
  return commences ? leading(calls, first) : refusedAt(calls, first, ALONE);
}

const START = "start where the lot begins";
const BEHIND = (first: string) =>
  `The call before ${first} came to the point of beginning. Take out the calls of one lot or of the way to it, and ${START}`;
const ALONE = (first: string) =>
  `From ${first} on the lot closes without those before. If they only lead to it, take them out, and ${START}`;

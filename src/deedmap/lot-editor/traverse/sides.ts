import { DescDraw } from "../../../geometry";
import { type Call, firstWords, isStated, isVague } from "./call";
import type { Read } from "./description";
import { closes } from "./way-there";

/** "… West 100 feet; to the point of beginning": no side is left for the last words where the others have come there. */
export function withoutEmptySide(calls: Call[], isToStart: boolean): Call[] {
  const others = calls.slice(0, -1);
  const sides = others.filter((call) => !("leads" in call));
  return isToStart && isVague(calls.at(-1) ?? null) && closes(sides, 1000) ? others : calls;
}

/**
 * "… 100 feet; thence leaving said road; thence North 50 feet": such words lead to the next call and are no side of their own. By a
 * river or a neighbour one may run, unless the others close the lot.
 */
export function withoutWordsBetween(found: readonly Read[]): readonly Read[] {
  const isEndless = ({ call }: Read) => isVague(call) && !!call.endless;
  const isBetween = (one: Read, i: number) =>
    isEndless(one) && isStated(found.slice(i + 1).find((next) => !isEndless(next))?.call ?? null);
  const others = found.filter((one, i) => !isBetween(one, i));
  if (others.length === found.length) return found;
  if (closes(others.map(({ call }) => call))) return others;
  return found.filter((one, i) => !isBetween(one, i) || !LEADING.test(one.call.text) || WINDING.test(one.call.text));
}

const LEADING = /^(?:(?:still|again|and|continu\w+)\s+)*(?:leav|depart|sever|along|binding)/i;
/** "Along the river", but not "along River Road" or "leaving the river". */
const WINDING =
  /^(?!.*\b(?:leav|depart|sever)).*\b(?:rivers?|brooks?|creeks?|streams?|branch|bayou|lakes?|ponds?|shores?|ocean|sea|meander\w*|winds|bends?)\b(?!\s+(?:st|street|rd|road|ave|avenue|dr|drive|lane|way|court|pike|highway)\b)/i;

/** "A certain lot in Acton, bounded | northerly by the road 10 rods" */
export const SIDE_WITHIN = /(?<=,\s+|\bbounded\s+)(?:north|south|east|west)\w*\s+(?:by|on|upon|along)\b.*$/i;

const SIDE =
  /^(?:and\s+)?on the\s+(?:north|south|east|west)\b|^(?:and\s+)?(?:(?:on )?the\s+)?(?:(?:north|south)[\s-]*(?:east|west)?|east|west)(?:(?:erly|ern)?\s+(?:line|side|boundary)\b|(?:erly|wardly)\b.*\b(?:by|on|upon|along)|\s*[,:–-]?\s+(?:by|on|upon))\b/i;
const namesSide = (line: string) => SIDE.test(line) || (DescDraw.openingOf(line) === "other" && SIDE_WITHIN.test(line));

/**
 * "Northerly by Beach Street, 80 feet; easterly by Howe, 150 feet": each names a side of the lot, or the way it runs. Whoever
 * writes "thence" means the way.
 */
export function sidesInTurn(found: readonly Read[]): Call[] | null {
  const stated = found.filter(({ call }) => isStated(call));
  if (stated.length < 2 || !stated.every(({ line }) => namesSide(line))) return null;
  return found.map(({ call }) =>
    isStated(call) ? { text: call.text, err: `"${firstWords(call.text)}" ${SIDE_OR_WAY}` } : call,
  );
}

const SIDE_OR_WAY =
  'can name the lot\'s side or the way the call runs. Begin it with "thence" if it runs so; if not, type the way, e.g. East 80 feet';

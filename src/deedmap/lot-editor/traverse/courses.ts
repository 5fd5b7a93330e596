import { type Call, isStated, isUnread, type StatedCall } from "./call";

const FIGURES = String.raw`[NS]\.?\s?\d|(?:north|south)\s+(?:\d|[\w-]+\s+degrees)`;
const WORDS = String.raw`(?:due\s+)?(?:north|south|east|west|[NSEW]{1,2}\.?\s+\d)`;
/** "… to a stake in Howe's line | and with the same S 30 W …" */
const ALONG = String.raw`(?:(?:with|along|by)\s[^,;\d]{2,40}\s)?`;
const JOINT = String.raw`(?:,\s*(?:and\s+)?|\sand\s+)(?:running\s+)?`;
const BREAK = new RegExp(`${JOINT}(?=${ALONG}(?:${FIGURES}))`, "i");
const BREAK_AT_WORDS = new RegExp(`${JOINT}(?=${FIGURES}|${WORDS})`, "i");

/** "By land of Howe 12 rods and West 4 rods": behind such words a direction may be somebody. */
const NAMES = /\b(?:by|with|land|lands|of)\b/i;

/** What stands beside a corner has a bearing and a length too, and is no side. */
const WITNESS = /\b(?:witness\w*|which|whence|bears?|bearing|brs|references?)\b/i;

/**
 * "Beginning at a rock, N 10 E 20 poles to a stone, S 80 E 15 poles to an oak, …": old deeds part their calls by commas alone. They are
 * taken apart where each has its bearing and its length.
 */
export function coursesIn(line: string, read: (line: string) => Call | null): string[] {
  const pieces = line.split(NAMES.test(line) ? BREAK : BREAK_AT_WORDS);
  const whole = pieces.length > 1 && !WITNESS.test(line) && read(line);
  if (!whole || !isUnread(whole)) return [line];
  // "With the creek | N 10 E 20 poles" is one.
  const parts: string[] = [];
  for (const piece of pieces) {
    const before = parts.at(-1);
    const call = before === undefined ? null : read(before);
    if (call && isUnread(call)) return [line];
    if (before === undefined || isStated(call)) parts.push(piece);
    else parts[parts.length - 1] = `${before}, ${piece}`;
  }
  const calls = parts.map((part) => read(part));
  const isApart = !SOURCE.test(line) || !calls.some((call, i) => isStated(call) && isAgain(call, calls[i - 1]));
  return calls.every(isStated) && isApart ? parts : [line];
}

/** "N 45 E 100 feet by deed, N 46 E 99.8 feet measured" is one course. */
const SOURCE = /\b(?:deed|record|plat|measured|actual|calculated|old|new|or)\b/i;
const isAgain = (call: StatedCall, before?: Call | null): boolean =>
  !!before && isStated(before) && Math.abs(call.az - before.az) < 3 && Math.abs(call.ft - before.ft) < call.ft / 10;

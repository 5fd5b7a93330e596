import { DescDraw } from "../../../geometry";
import { type Call, firstWords, isStated, isUnread, type StatedCall } from "./call";
import type { Read } from "./description";
import { courseOf, travPoints } from "./points";
import { returns } from "./way-there";

/** "… thence N 80 W to the beginning", "… thence by the road 20 rods to the beginning": the others tell what the last side lacks. */
export function withLastSide(found: readonly Read[], typed: string): readonly Read[] {
  const last = found.at(-1);
  const others = found.slice(0, -1).map(({ call }) => call);
  if (!last || !isUnread(last.call) || others.length < 2 || !others.every(isStated) || !returns(last)) return found;
  const call = lastSide(last, others, typed);
  return call ? [...found.slice(0, -1), { line: last.line, call }] : found;
}

function lastSide({ line, call: { text } }: Read, others: readonly StatedCall[], typed: string): Call | null {
  const { points } = travPoints([0, 0], [...others], false);
  const { az, ft } = courseOf(points.at(-1)!.at, [0, 0]);
  const turn = others[0]!.az - (others[0]!.mag ?? others[0]!.az);
  const given = DescDraw.parseBearing(line)?.az;
  // What is given and can't be read may contradict the others.
  if (given !== undefined && !A_LENGTH.test(line.replace(BEARING, ""))) {
    const way = (given + turn + 360) % 360;
    return Math.cos(((way - az) * Math.PI) / 180) > NEARLY
      ? { text, vague: true, dir: true, az: way, ...(turn && { mag: given }) }
      : { text, err: `"${firstWords(text)}" gives no length, and doesn't lead back to where the lot begins` };
  }
  const length = DescDraw.parseDistance(line, typed).ft;
  if (given !== undefined || !length || A_WAY.test(line) || Math.abs(length - ft) > ft / 20) return null;
  return { text, az, ft: length, approx: true, note: "its bearing is worked out from the other sides" };
}

/** The cosine of 4 degrees: old lots hardly close better. */
const NEARLY = 0.9976;
const BEARING = /\b(?:N|S|north|south)\b.*?\b(?:E|W|east|west)\b|\b(?:north|south|east|west)\b/i;
const A_WAY = /\b(?:[nsew]|(?:north|south|east|west)\w*|degrees?|angles?)\b|°/i;
const A_LENGTH = /\d|\b(?:feet|ft|rods?|poles?|perch(?:es)?|chains?|links?|varas?|yards?|miles?|met(?:er|re)s?)\b/i;

import { type Call, firstWords, isStated, isVague, type StatedCall, type UnreadCall, type VagueCall } from "./call";
import type { Read } from "./description";
import { wayBack } from "./points";
import { returns, wayBefore } from "./way-there";

/**
 * "… thence N 80 W to the beginning", "… thence by the road 20 rods to the beginning", "… thence westerly 20 rods to a stake; …": what one
 * side alone lacks, the others tell. With a bearing in figures only the last may lack its length.
 */
export function withOpenSide(found: readonly Read[], commences: boolean): readonly Read[] {
  const last = found.at(-1);
  const sides = found.slice(wayBefore(found, commences));
  const [side, ...more] = sides.filter(({ call }) => !isStated(call) || call.rough);
  if (!side || more.length || sides.length < 3 || !returns(last!)) return found;
  const others = sides.flatMap(({ call }) => (isStated(call) && call !== side.call ? call : []));
  const { az, mag = az } = others[0]!;
  const call = told(side.call, { gap: wayBack(others), turn: az - mag, isLast: side === last });
  return call ? found.map((one) => (one === side ? { line: one.line, call } : one)) : found;
}

type Course = Pick<StatedCall, "az" | "ft">;
/** Where the other sides leave a gap, and by how much a declination turns the deed's bearings. */
interface Room {
  gap: Course;
  turn: number;
  isLast: boolean;
}

/** The side as the others tell it. Nothing where they don't. */
function told(call: Call, room: Room): Call | null {
  const { gap, turn, isLast } = room;
  if (isStated(call)) return withBearing(call, gap);
  if (isVague(call)) return call.az === undefined || isNear(call.az, gap.az, 60) ? call : away(call, room);
  if (!isLast || !call.gives) return null;
  const { text } = call;
  const { az, ft } = call.gives;
  if (ft !== undefined) return withBearing({ text, az: gap.az, ft }, gap);
  if (az === undefined) return { text, vague: true };
  const way = (az + turn + 360) % 360;
  const isBack = isNear(way, gap.az, 4); // old lots hardly close better
  return isBack ? { text, vague: true, dir: true, az: way, ...(turn && { mag: az }) } : away(call, room);
}

function withBearing({ text, az, ft }: Course & { text: string }, gap: Course): StatedCall | null {
  return Math.abs(ft - gap.ft) <= gap.ft / 20 && isNear(az, gap.az, 45)
    ? { text, az: gap.az, ft, approx: true, note: "its bearing is worked out from the other sides" }
    : null;
}

const away = ({ text }: UnreadCall | VagueCall, { isLast }: Room): UnreadCall => ({
  text,
  err: `"${firstWords(text)}" gives no length, and ${isLast ? "doesn't lead back to where the lot begins" : "the other sides leave no room for it that way"}`,
});

const isNear = (az: number, other: number, degrees: number): boolean =>
  Math.abs(((az - other + 540) % 360) - 180) <= degrees;

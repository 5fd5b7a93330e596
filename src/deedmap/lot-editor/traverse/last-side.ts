import { type Call, firstWords, isStated, isUnread, type StatedCall, type UnreadCall } from "./call";
import type { Read } from "./description";
import { courseOf, travPoints } from "./points";
import { returns } from "./way-there";

/** "… thence N 80 W to the beginning", "… thence by the road 20 rods to the beginning": the others tell what the last side lacks. */
export function withLastSide(found: readonly Read[]): readonly Read[] {
  const last = found.at(-1);
  const others = found.slice(0, -1).map(({ call }) => call);
  if (!last || !isUnread(last.call) || others.length < 2 || !others.every(isStated) || !returns(last)) return found;
  const call = lastSide(last.call, others);
  return call ? [...found.slice(0, -1), { line: last.line, call }] : found;
}

function lastSide({ text, gives }: UnreadCall, others: readonly StatedCall[]): Call | null {
  if (!gives) return null;
  const { points } = travPoints([0, 0], [...others], false);
  const { az, ft } = courseOf(points.at(-1)!.at, [0, 0]);
  if (gives.ft !== undefined) {
    if (Math.abs(gives.ft - ft) > ft / 20) return null;
    return { text, az, ft: gives.ft, approx: true, note: "its bearing is worked out from the other sides" };
  }
  if (gives.az === undefined) return { text, vague: true };
  const turn = others[0]!.az - (others[0]!.mag ?? others[0]!.az);
  const way = (gives.az + turn + 360) % 360;
  return Math.cos(((way - az) * Math.PI) / 180) > NEARLY
    ? { text, vague: true, dir: true, az: way, ...(turn && { mag: gives.az }) }
    : { text, err: `"${firstWords(text)}" gives no length, and doesn't lead back to where the lot begins` };
}

/** The cosine of 4 degrees: old lots hardly close better. */
const NEARLY = 0.9976;

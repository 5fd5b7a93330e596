import { CorvaneUnits } from "../../../geometry";
import { type Call, isUnread, readDescription as read } from "../../../geometry/deeds";

export { type Call, firstWords, isUnread, isVague, type StatedCall, type VagueCall } from "../../../geometry/deeds";

/** A deed's description in the units that are chosen. `variation` turns compass bearings to the layer's own north, in degrees east. */
export function readDescription(text: string, variation?: unknown): ReturnType<typeof read> {
  const { foot, bearing } = CorvaneUnits.current();
  const { calls, ...more } = read(text, { typed: CorvaneUnits.typedUnit(), foot, precision: bearing });
  const turn = Number.isFinite(variation) ? (variation as number) : 0;
  return { calls: turn ? calls.map((call) => turned(call, turn)) : calls, ...more };
}

const turned = (call: Call, turn: number): Call =>
  isUnread(call) || call.az === undefined ? call : { ...call, az: (call.az + turn + 360) % 360, mag: call.az };

export const parseCalls = (text: string, variation?: unknown): Call[] => readDescription(text, variation).calls;

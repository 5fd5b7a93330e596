import { CorvaneUnits } from "../../../geometry";
import { type Call, readDescription as read } from "../../../geometry/deeds";

export { type Call, firstWords, isUnread, isVague, type StatedCall, type VagueCall } from "../../../geometry/deeds";

/** A deed's description in the units that are chosen. `variation` turns compass bearings to the layer's own north, in degrees east. */
export function readDescription(text: string, variation?: unknown): ReturnType<typeof read> {
  const { foot, bearing } = CorvaneUnits.current();
  const turn = Number.isFinite(variation) ? (variation as number) : 0;
  return read(text, { typed: CorvaneUnits.typedUnit(), foot, precision: bearing }, turn);
}

export const parseCalls = (text: string, variation?: unknown): Call[] => readDescription(text, variation).calls;

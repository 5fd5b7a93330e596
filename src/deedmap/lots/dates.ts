import { Chain } from "../../chain";
import type { StandingLot } from "../../chain/types";
import type { MapState } from "../state";

const known = new WeakMap<object, { key: number; lots: StandingLot[] }>();

/** The lots standing on the timeline's date. A pan paints many frames of one date: they are worked out once. */
export function standingAt(timeline: MapState["timeline"]): StandingLot[] | null {
  if (!timeline) return null;
  const { graph, key } = timeline;
  let last = known.get(graph);
  if (last?.key !== key) {
    last = { key, lots: Chain.checkout(graph, key) };
    known.set(graph, last);
  }
  return last.lots;
}

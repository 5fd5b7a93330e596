import type { StandingLot } from "../../chain/types";
import { services } from "../services";
import type { MapState } from "../state";

const known = new WeakMap<object, { key: number; lots: StandingLot[] }>();

/** The lots standing on the timeline's date. A pan paints many frames of one date: they are worked out once. */
export function standingAt(timeline: MapState["timeline"]): StandingLot[] | null {
  const { chain } = services;
  if (!timeline || !chain) return null;
  const { graph, key } = timeline;
  let last = known.get(graph);
  if (last?.key !== key) {
    last = { key, lots: chain.checkout(graph, key) };
    known.set(graph, last);
  }
  return last.lots;
}

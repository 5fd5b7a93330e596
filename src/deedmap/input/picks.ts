import type { MapContext } from "../context";
import type { Picks } from "../parts";
import type { PointPick } from "../state";

const SNAP_PX = 9;

/** A point that a tool asked for: the map's next click gives it. */
export function create(map: MapContext) {
  const { st, els } = map;

  function pick({ snap = false } = {}): Promise<PointPick | null> {
    endPick(null);
    els.root.classList.add("dm-picking");
    return new Promise((resolve) => {
      st.pick = { resolve, snap };
    });
  }

  function endPick(point: PointPick | null): void {
    const { pick } = st;
    st.pick = null;
    els.root.classList.remove("dm-picking");
    pick?.resolve(point);
  }

  function pickAt(x: number, y: number): PointPick {
    const snapped = st.pick?.snap ? monumentAt(x, y) : null;
    const [e, n] = snapped ? map.toMap(snapped.x, snapped.y) : map.toMap(x, y);
    return { e, n, snapped: snapped && { layer: snapped.layer, kind: "monument", id: snapped.id } };
  }

  /** The first drawn within reach, not the nearest. */
  function monumentAt(x: number, y: number) {
    for (const { layer, monuments } of st.lotScenes)
      for (const { id, x: mx, y: my } of monuments)
        if (Math.hypot(mx - x, my - y) <= SNAP_PX) return { layer, id, x: mx, y: my };
    return null;
  }

  return {
    pick,
    cancel: () => endPick(null),
    take: (x, y) => endPick(pickAt(x, y)),
  } satisfies Picks;
}

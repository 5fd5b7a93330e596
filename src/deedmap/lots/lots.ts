import type { ChainGraph } from "../../chain/types";
import type { MapContext } from "../context";
import type { Lots } from "../parts";
import { lotHit } from "./hits";
import * as naming from "./naming";

/** What the lots layers are asked and told from outside; painter.ts draws them. */
export function create(map: MapContext) {
  const { st } = map;

  function hitTest(x: number, y: number) {
    if (!st.doc) return null;
    const shown = st.lotScenes.filter(({ layer }) => map.layerById(layer)?.visible);
    return lotHit(shown.reverse(), x, y);
  }

  function setTimeline(graph: ChainGraph | null, key?: number): void {
    const before = st.timeline?.graph;
    st.timeline = graph && Number.isFinite(key) ? { graph, key: key! } : null;
    // The layer list's markers have the colours of the chain's lanes.
    if (st.timeline?.graph !== before && st.doc) {
      map.layerList.render();
      map.lotEditor?.followChain();
    }
    map.draw();
    map.hover.followDate();
  }

  return {
    hitTest,
    setTimeline: setTimeline as Lots["setTimeline"],
    ...naming.create(map),
  } satisfies Lots;
}

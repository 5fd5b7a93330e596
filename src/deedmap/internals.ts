import { h } from "../base";
import type { MapContext } from "./context";
import { distToSeg } from "./layers/drawings";
import { LOT_COLORS, uniqueId } from "./layers/layer";
import type { LotEditorHost } from "./lot-editor/types";
import { insidePoly } from "./view/polygon";
import { localToMap, mapToLocal } from "./view/transform";

export function mapInternals(map: MapContext): LotEditorHost {
  const { st, els, deps } = map;

  /** A small text with a halo, over whatever is drawn. */
  function tag(x: number, y: number, text: string): void {
    const { surface } = map;
    surface.save();
    surface.font = `600 11px ${st.colors!.face}`;
    surface.textBaseline = "bottom";
    surface.fillStyle = st.colors!.text;
    map.haloText(text, x, y);
    surface.restore();
  }

  return {
    st,
    els,
    h,
    ctx: map.surface,
    deps,
    LOT_COLORS,
    toScreen: map.toScreen,
    toMap: map.toMap,
    localToMap,
    mapToLocal,
    draw: map.draw,
    changed: () => map.changed(),
    ensureLoaded: map.ensureLoaded,
    uniqueId: (base: string) => uniqueId(st.doc!, base),
    distToSeg,
    insidePoly,
    closeLotCard: map.closeLotCard,
    strokeEdge: map.strokeEdge,
    label: (x: number, y: number, lines: readonly string[], color: string) => map.lotLabel([x, y], lines, color),
    tag,
  };
}

import { h } from "../base";
import type { MapContext } from "./context";
import { distToSeg } from "./layers/drawings/lines";
import { LOT_COLORS, uniqueId } from "./layers/layer";
import type { LotEditorHost } from "./lot-editor/types";
import { strokeEdges } from "./lots/edges";
import { writeNames } from "./lots/names";
import { writeTags } from "./lots/tags";
import { insidePoly } from "./view/polygon";
import { mapToLocal } from "./view/transform";

export function mapInternals(map: MapContext): LotEditorHost {
  const { st, els, deps } = map;

  return {
    st,
    els,
    h,
    ctx: map.surface,
    deps,
    LOT_COLORS,
    toMap: map.toMap,
    mapToLocal,
    layerMatrix: (placement) => map.layerMatrix(placement),
    pan: map.viewing.pan,
    draw: map.draw,
    changed: () => map.saving.changed(),
    ensureLoaded: map.loading.ensureLoaded,
    layersChanged: map.renderAll,
    uniqueId: (base: string) => uniqueId(st.doc!, base),
    distToSeg,
    insidePoly,
    closeLotCard: map.hover.closeCard,
    strokeEdges: (surface, edges, color, width) => strokeEdges(surface, edges, color, width, st.colors!),
    writeNames: (lots, ink) => writeNames(map, lots, ink),
    writeTags: (tags) => writeTags(map, tags),
  };
}

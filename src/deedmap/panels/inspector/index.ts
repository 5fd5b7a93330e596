import { h } from "../../../base";
import { loadedCRS } from "../../../geometry";
import type { MapContext } from "../../context";
import { fmt } from "../../format";
import type { Inspector } from "../../parts";
import type { GeoRecord } from "../../types";
import { lineDetails, pointDetails } from "./feature";
import { rowsOf } from "./rows";

/** "Details": what the user clicked on a deed drawing, or where the map lies. */
export function create(map: MapContext) {
  const { st, els } = map;

  function render(): void {
    if (st.sel && st.doc && !map.layerById(st.sel.layer)) st.sel = null;
    els.details.replaceChildren(...(st.doc ? details() : []).filter((part) => part !== null));
  }

  function details(): (Node | null)[] {
    const layer = map.layerById(st.sel?.layer);
    const drawing = layer && st.cache.get(layer.id)?.dd;
    if (!st.sel || st.sel.kind === "layer" || !layer || !drawing) return [hint(), locationRows(st.doc?.geo)];
    const { kind, id } = st.sel;
    if (kind === "point") {
      const point = drawing.points.find((at) => at.id === id);
      return point ? pointDetails(map, layer, point) : [];
    }
    const line = drawing.lines.find((call) => call.id === id);
    return line ? lineDetails(drawing, line) : [];
  }

  return { render } satisfies Inspector;
}

const hint = () =>
  h("p", {
    class: "dm-note",
    text:
      "Click a line or point on a drawing to see the deed's words, its monuments and how each value was worked out." +
      " Choose ⋯ beside a layer for its opacity, order, position and details.",
  });

function locationRows(geo?: GeoRecord): HTMLElement | null {
  if (!geo) return null;
  const crs = loadedCRS();
  const system = crs?.get(geo.crs);
  const unit = system && system.kind !== "geographic" && geo.units ? `, ${crs!.UNIT_NAME[geo.units]}` : "";
  return rowsOf([
    ["Map origin", `${fmt(geo.lat, 6)}, ${fmt(geo.lon, 6)}`],
    ["Coordinate system", system && system.name + unit],
    ["Placed", system && geo.accuracy],
    ["Source", system && geo.note],
  ]);
}

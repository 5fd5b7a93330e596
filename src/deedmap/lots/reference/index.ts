import type { MapContext } from "../../context";
import type { MapLayer, MapView, Placement } from "../../types";
import { apply, type Matrix } from "../../view/transform";
import { strokeEdges } from "../edges";
import { drawMarks, lineStyle, type MarkKind, markKind } from "./marks";
import { type ReferenceModel, refModel } from "./model";
import { paintReference } from "./painting";
import { referenceScene } from "./scene";

/** A layer of more points and lines is kept as a picture, which moves with the map. */
const MANY = 4000;
const REST_MS = 150;

/** Layers to go by: a town's GIS parcels, survey control and point files. */
export function referencePainter(map: MapContext): (layer: MapLayer, placement: Placement) => void {
  const { st } = map;
  const views = new WeakMap<MapLayer, MapView>();
  let rest: ReturnType<typeof setTimeout> | undefined;

  function drawReference(layer: MapLayer, placement: Placement): void {
    const model = refModel(layer, { glance: isMoving(layer) });
    const toCanvas = map.layerMatrix(placement);
    const kind = markKind(layer);
    st.lotScenes.push(referenceScene(layer.id, model, toCanvas, map.size()));
    const paint = () => paintReference(map, kind, model, toCanvas);
    if (model.ids.length + model.lines.length > MANY)
      map.pictures.draw(layer, [model, kind], placement, () => ({ paint }));
    else paint();
    if (st.lotHover?.layer === layer.id) drawHovered(model, kind, toCanvas, st.lotHover.id);
  }

  /** A map on the move has no time to look through a town's records. Once it rests it does, in a frame of its own. */
  function isMoving(layer: MapLayer): boolean {
    const before = views.get(layer);
    views.set(layer, st.view);
    if (!before || before === st.view) return false;
    clearTimeout(rest);
    rest = setTimeout(map.draw, REST_MS);
    return true;
  }

  /** Over the rest, which needn't be painted again when the pointer moves on. */
  function drawHovered(model: ReferenceModel, kind: MarkKind, toCanvas: Matrix, id: string): void {
    const { surface } = map;
    const colors = st.colors!;
    const spot = (i: number) => apply(toCanvas, model.u[i]!, model.v[i]!);
    if (st.lotHover!.kind === "line") {
      const i = model.lines.findIndex((line) => line.id === id);
      if (i < 0) return;
      const certainty = lineStyle(kind, model.lines[i]!.certainty);
      strokeEdges(surface, [{ a: spot(model.from[i]!), b: spot(model.to[i]!), certainty }], colors.sel, 2, colors);
    } else {
      const i = model.ids.indexOf(id);
      if (i >= 0) drawMarks(surface, kind, [spot(i)], colors.sel, colors.halo, { large: true });
    }
  }

  return drawReference;
}

import type { MapContext } from "../context";
import type { Painter } from "../parts";
import type { LotFit, LotScene, MapLayer, Placement } from "../types";
import { standingAt } from "./dates";
import { fitTag } from "./labels";
import { isReference, lotModel } from "./lotmodel";
import { type Named, writeNames } from "./names";
import { LotsPainter } from "./painting";
import { referencePainter } from "./reference";
import { lotsAt, lotsToday, type StoodLot } from "./standing";

/** Whoever edits a lots layer draws it; town parcels and point files are drawn in a manner of their own. */
export function lotsPainter(map: MapContext): Painter {
  const drawReference = referencePainter(map);
  return (layer, placement) => {
    if (map.gestures.editingLots() && map.lotEditor?.editing(layer) && map.lotEditor.drawLayer(layer)) return;
    if (isReference(layer)) drawReference(layer, placement);
    else drawLots(map, layer, placement);
  };
}

/** The job's lots as they stood on the timeline's date, or as they are today. */
function drawLots(map: MapContext, layer: MapLayer, placement: Placement): void {
  const { st } = map;
  const model = lotModel(layer);
  const standing = standingAt(st.timeline);
  const painter = new LotsPainter(map, layer, placement, model);
  const scene: LotScene = { layer: layer.id, groups: [], lines: [], monuments: [] };
  st.lotScene = scene;
  st.lotScenes.push(scene);
  if (standing && !standing.length) {
    painter.withoutTitle();
    return;
  }

  const lots = standing ? lotsAt(model, st.timeline!.graph, standing) : lotsToday(model);
  const fitOf = fitsIn(map, layer, placement);
  const names: Named[] = [];
  for (const lot of lots) {
    const { id, label, owner, since, members, color, shapes } = lot;
    const rings = shapes.map(painter.ringOf);
    painter.lot(lot, rings);
    const fit = fitOf(lot);
    const drafter = shapes.some((shape) => shape.drafter);
    const edited = shapes.some((shape) => shape.edited);
    scene.groups.push({ id, label, owner, since, members, rings, fit, drafter, edited });
    st.lotGroups.push({ line: id, label, members, owner });
    names.push({ label, owner, since: since && `since ${since.slice(0, 4)}`, color, rings, tag: fitTag(fit) });
  }
  painter.litInside(lots);
  scene.lines = painter.lines(lots);
  painter.litElsewhere();
  scene.monuments = painter.monuments();
  writeNames(map, names, painter.inkOf(lots, scene.monuments));
}

/** Lots tied to a sheet share one fit. */
function fitsIn(map: MapContext, layer: MapLayer, placement: Placement): (lot: StoodLot) => LotFit | null {
  if (layer.tie?.method === "sheet") {
    const shared = map.fitting.fitOf(layer, placement, null, null);
    return () => shared;
  }
  return ({ shapes, label }) =>
    map.fitting.fitOf(layer, placement, shapes.length === 1 ? shapes[0]!.ring : null, label);
}

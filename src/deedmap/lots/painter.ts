import type { MapContext } from "../context";
import type { Painter } from "../parts";
import type { LotFit, LotScene, MapLayer, Placement } from "../types";
import { standingAt } from "./dates";
import { drawLabel, fitTag, linesThatFit, middleOf } from "./labels";
import { isReference, lotModel } from "./lotmodel";
import { LotsPainter } from "./painting";
import { referencePainter } from "./reference";
import { lotsAt, lotsToday, type StoodLot } from "./standing";

/** How far a label can reach from its lot's middle. */
const LABEL_PX = 250;

/** Whoever edits a lots layer draws it; town parcels and point files are drawn in a manner of their own. */
export function lotsPainter(map: MapContext): Painter {
  const drawReference = referencePainter(map);
  return (layer, placement) => {
    if (map.editingLots() && map.lotEditor?.editing(layer) && map.lotEditor.drawLayer(layer)) return;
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
  const labels: (() => void)[] = [];
  for (const lot of lots) {
    const { id, label, owner, since, members, color, shapes } = lot;
    const rings = shapes.map(painter.ringOf);
    painter.lot(lot, rings);
    const fit = fitOf(lot);
    const drafter = shapes.some((shape) => shape.drafter);
    const edited = shapes.some((shape) => shape.edited);
    scene.groups.push({ id, label, owner, since, members, rings, fit, drafter, edited });
    st.lotGroups.push({ line: id, label, members, owner });
    const middle = middleOf(rings);
    if (!middle || !painter.inSight([middle], LABEL_PX)) continue;
    const lines = linesThatFit([label, owner, since && `since ${since.slice(0, 4)}`], rings, middle);
    labels.push(() => drawLabel(map.surface, middle, lines, color, st.colors!, fitTag(fit, rings, middle)));
  }
  painter.litInside(lots);
  scene.lines = painter.lines(lots);
  painter.litElsewhere();
  scene.monuments = painter.monuments();
  for (const draw of labels) draw();
}

/** Lots tied to a sheet share one fit. */
function fitsIn(map: MapContext, layer: MapLayer, placement: Placement): (lot: StoodLot) => LotFit | null {
  if (layer.tie?.method === "sheet") {
    const shared = map.fitOf(layer, placement, null, null);
    return () => shared;
  }
  return ({ shapes, label }) => map.fitOf(layer, placement, shapes.length === 1 ? shapes[0]!.ring : null, label);
}

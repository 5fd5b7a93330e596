import type { ChainGraph } from "../../chain/types";
import type { MapContext } from "../context";
import type { Lots } from "../parts";
import type { LotFit, LotScene, MapLayer, Pixel, Placement } from "../types";
import { standingAt } from "./dates";
import { strokeEdges } from "./edges";
import * as fitting from "./fitting";
import { lotHit } from "./hits";
import { drawLabel, fitTag, linesThatFit, middleOf } from "./labels";
import { lotModel } from "./lotmodel";
import * as naming from "./naming";
import { LotsPainter } from "./painting";
import { lotsAt, lotsToday, type StoodLot } from "./standing";

/** The job's lots as they stood on the timeline's date, or as they are today. */
export function install(map: MapContext): void {
  const { st } = map;

  function drawLots(layer: MapLayer, placement: Placement): void {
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
    const fitOf = fitsIn(layer, placement);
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
      labels.push(() => map.lotLabel(middle, lines, color, fitTag(fit, rings, middle)));
    }
    painter.litInside(lots);
    scene.lines = painter.lines(lots);
    painter.litElsewhere();
    scene.monuments = painter.monuments();
    for (const draw of labels) draw();
  }

  /** Lots tied to a sheet share one fit. */
  function fitsIn(layer: MapLayer, placement: Placement): (lot: StoodLot) => LotFit | null {
    if (layer.tie?.method === "sheet") {
      const shared = map.fitOf(layer, placement, null, null);
      return () => shared;
    }
    return ({ shapes, label }) => map.fitOf(layer, placement, shapes.length === 1 ? shapes[0]!.ring : null, label);
  }

  function lotHitTest(x: number, y: number) {
    if (!st.doc) return null;
    const shown = st.lotScenes.filter(({ layer }) => map.layerById(layer)?.visible);
    return lotHit(shown.reverse(), x, y);
  }

  function setTimeline(graph: ChainGraph | null, key?: number): void {
    const before = st.timeline?.graph;
    st.timeline = graph && Number.isFinite(key) ? { graph, key: key! } : null;
    // The layer list's markers have the colours of the chain's lanes.
    if (st.timeline?.graph !== before && st.doc) map.renderLayers();
    map.draw();
  }

  const lotLabel = (at: Pixel, lines: readonly string[], color: string, tag?: Parameters<Lots["lotLabel"]>[3]) =>
    drawLabel(map.surface, at, lines, color, st.colors!, tag);

  const strokeEdge: Lots["strokeEdge"] = (surface, a, b, certainty, color, width) =>
    strokeEdges(surface, [{ a, b, certainty }], color, width, st.colors!);

  Object.assign(map, {
    drawLots,
    lotHitTest,
    lotLabel,
    strokeEdge,
    setTimeline: setTimeline as Lots["setTimeline"],
  } satisfies Partial<Lots>);
  naming.install(map);
  fitting.install(map);
}

/** How far a label can reach from its lot's middle. */
const LABEL_PX = 250;

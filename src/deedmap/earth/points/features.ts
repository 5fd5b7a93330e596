import { Chain } from "../../../chain";
import { alongArc } from "../../../geometry";
import type { SolvedDrawing, SolvedLine } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { nameOf } from "../../layers/layer";
import { lotModel } from "../../lots/lotmodel";
import type { ExportFeatures, Feet, MapLayer, Placement } from "../../types";
import { localToMap } from "../../view/transform";

/** Everything drawn that has a place and a name, in map feet, the bottom layer first. */
export function featuresOf(map: MapContext): ExportFeatures {
  const found: ExportFeatures = { points: [], lines: [], lots: [] };
  const names = new Map(map.deps.chainLots?.().map(({ id, name }) => [id, name]));
  for (const layer of map.st.doc?.layers ?? []) {
    const at = layer.visible && map.placing.placementOf(layer);
    if (!at) continue;
    const drawing = map.st.cache.get(layer.id)?.dd;
    if (layer.type === "lots") addLots(found, layer, at, names);
    else if (layer.type === "descdraw" && drawing) addDrawing(found, layer, at, drawing);
  }
  return found;
}

/** `names` are the lots' own in the chain of title: what a drawn lot is tied to is an id that nobody reads. */
function addLots(
  { points, lines, lots }: ExportFeatures,
  layer: MapLayer,
  at: Placement,
  names: ReadonlyMap<string, string>,
): void {
  const name = nameOf(layer);
  const model = lotModel(layer);
  const placed = ([e, n]: Feet): Feet => localToMap(at, e, n);
  for (const { id, name: called, kind, certainty, at: spot } of model.monuments.values()) {
    const [e, n] = placed(spot);
    points.push({
      id,
      name: called || id,
      kind: kind || "monument",
      certainty: certainty || "certain",
      layer: name,
      e,
      n,
    });
  }
  for (const { id, name: called, from, to, certainty } of model.lines.values()) {
    const [a, b] = [model.monuments.get(from), model.monuments.get(to)];
    if (!a || !b) continue;
    lines.push({
      id,
      name: called || `${a.name || a.id} to ${b.name || b.id}`,
      certainty: certainty || "certain",
      layer: name,
      coords: [placed(a.at), placed(b.at)],
    });
  }
  for (const { line = "", label, ring } of model.lots)
    lots.push({
      id: line,
      name: names.get(line) || label || Chain.lotTitle(line),
      layer: name,
      ring: ring.map(placed),
    });
}

function addDrawing(found: ExportFeatures, layer: MapLayer, at: Placement, drawing: SolvedDrawing): void {
  const name = nameOf(layer);
  const reachedUnsurely = new Set(drawing.lines.flatMap((line) => (isSure(line) ? [] : line.to)));
  for (const { id, label, e, n, monument, provisional, isStart, fixed } of drawing.points) {
    if (typeof e !== "number" || typeof n !== "number") continue;
    const [mapE, mapN] = localToMap(at, e, n);
    const isDoubted = reachedUnsurely.has(id) && !isStart && !fixed;
    found.points.push({
      id: `${layer.id}:${id}`,
      name: label || id,
      kind: String(monument?.type || "point"),
      certainty: provisional ? "uncertain" : isDoubted ? "approximate" : "certain",
      layer: name,
      e: mapE,
      n: mapN,
    });
  }
  for (const line of drawing.lines) {
    if (!line.placed || !line.a || !line.b) continue;
    found.lines.push({
      id: `${layer.id}:${line.id}`,
      name: `${name} ${line.id}`,
      certainty: isSure(line) ? "certain" : "approximate",
      layer: name,
      coords: courseOf(line).map(([e, n]) => localToMap(at, e, n)),
    });
  }
}

/** The deed states it without a doubt, and it doesn't hang on a call that isn't stated. */
const isSure = ({ style, provisional, derived }: SolvedLine) => style === "known" && !provisional && !derived;

/** A call as the points it runs through. */
function courseOf({ a, b, arc }: SolvedLine): Feet[] {
  const points = arc?.r ? alongArc(arc, a!, b!) : [a!, b!];
  return points.map(({ e, n }) => [e, n]);
}

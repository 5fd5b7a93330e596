import { Chain } from "../../../chain";
import type { SolvedDrawing, SolvedLine } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { nameOf } from "../../layers/layer";
import { lotModel } from "../../lots/lotmodel";
import type { ExportFeatures, Feet, MapLayer, Placement } from "../../types";
import { localToMap } from "../../view/transform";

/** Everything drawn that has a place and a name, in map feet, the bottom layer first. */
export function featuresOf(map: MapContext): ExportFeatures {
  const found: ExportFeatures = { points: [], lines: [], lots: [] };
  for (const layer of map.st.doc?.layers ?? []) {
    const at = layer.visible && map.placing.placementOf(layer);
    if (!at) continue;
    const drawing = map.st.cache.get(layer.id)?.dd;
    if (layer.type === "lots") addLots(found, layer, at);
    else if (layer.type === "descdraw" && drawing) addDrawing(found, layer, at, drawing);
  }
  return found;
}

function addLots({ points, lines, lots }: ExportFeatures, layer: MapLayer, at: Placement): void {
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
    lots.push({ id: line, name: label || Chain.lotTitle(line), layer: name, ring: ring.map(placed) });
}

function addDrawing(found: ExportFeatures, layer: MapLayer, at: Placement, drawing: SolvedDrawing): void {
  const name = nameOf(layer);
  for (const { id, label, e, n, monument, provisional } of drawing.points) {
    if (typeof e !== "number" || typeof n !== "number") continue;
    const [mapE, mapN] = localToMap(at, e, n);
    found.points.push({
      id: `${layer.id}:${id}`,
      name: label || id,
      kind: String(monument?.type || "point"),
      certainty: provisional ? "uncertain" : "certain",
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
      certainty: line.provisional || line.derived ? "approximate" : "certain",
      layer: name,
      coords: courseOf(line).map(([e, n]) => localToMap(at, e, n)),
    });
  }
}

const CHORD_FT = 10;

/** A call as the points it runs through: a curve as short chords. */
function courseOf({ a, b, arc }: SolvedLine): Feet[] {
  const [start, end] = [a!, b!];
  if (!arc?.c || !arc.r)
    return [
      [start.e, start.n],
      [end.e, end.n],
    ];
  const { c, r, direction } = arc;
  const from = Math.atan2(start.n - c.n, start.e - c.e);
  let sweep = Math.atan2(end.n - c.n, end.e - c.e) - from;
  if (direction === "left" && sweep < 0) sweep += 2 * Math.PI;
  if (direction !== "left" && sweep > 0) sweep -= 2 * Math.PI;
  const steps = Math.max(4, Math.min(64, Math.ceil((Math.abs(sweep) * r) / CHORD_FT)));
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = from + (sweep * i) / steps;
    return [c.e + r * Math.cos(angle), c.n + r * Math.sin(angle)];
  });
}

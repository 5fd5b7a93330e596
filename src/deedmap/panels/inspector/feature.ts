import { h } from "../../../base";
import { CorvaneUnits } from "../../../geometry";
import type { SolvedDrawing, SolvedLine, SolvedPoint } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { localToGeo, placement } from "../../earth/coords";
import { fmt } from "../../format";
import type { GeoRecord, MapLayer } from "../../types";
import { localToMap } from "../../view/transform";
import { rowsOf, titleOf, warning } from "./rows";
import { ambiguityText, bearingText, distanceText, workingText } from "./words";

/** A corner of a deed drawing: what stands there, the deed's words and where it is. */
export function pointDetails(map: MapContext, layer: MapLayer, point: SolvedPoint): (Node | null)[] {
  const { id, label, monument, provisional, notes, refs } = point;
  const placed = typeof point.e === "number" && typeof point.n === "number";
  const [e, n] = [point.e!, point.n!];
  return [
    titleOf(`Point ${id}`, label === id ? "" : label),
    provisional
      ? warning("Provisional: this corner's position depends on a course the deed doesn't fully describe.")
      : null,
    rowsOf([
      ["Monument", [monument?.type, monument?.status].filter(Boolean).join(", ")],
      ["Deed says", monument?.text ? `"${monument.text}"` : ""],
      ["Local position", placed ? CorvaneUnits.coord(e, n) : "Not placed"],
      ...(placed ? mapPositions(map, layer, e, n) : []),
      ["Notes", notes],
      ["Sources", refs?.join("; ")],
    ]),
  ];
}

function mapPositions(map: MapContext, layer: MapLayer, e: number, n: number): [string, string][] {
  const at = map.placing.placementOf(layer);
  if (!at) return [];
  const [mapE, mapN] = localToMap(at, e, n);
  const geo = map.st.doc?.geo;
  return [["Map position", CorvaneUnits.coord(mapE, mapN)], ...(geo ? earthPositions(geo, mapE, mapN) : [])];
}

function earthPositions(geo: GeoRecord, e: number, n: number): [string, string][] {
  const { lat, lon } = localToGeo(geo, e, n);
  const rows: [string, string][] = [["Lat / lon", `${fmt(lat, 7)}, ${fmt(lon, 7)}`]];
  const placed = placement(geo);
  if (placed && placed.system.kind !== "geographic") {
    const { crs, system } = placed;
    rows.push([crs.short(system.id), crs.format(system.id, ...placed.toGrid(e, n), geo.units)]);
  }
  return rows;
}

/** A call of a deed: its words, how sure they are, what was stated and what was worked out. */
export function lineDetails(drawing: SolvedDrawing, line: SolvedLine): (Node | null)[] {
  const { id, text, derived, residual = 0, closeGap = 0 } = line;
  const nameOf = (point: string) => drawing.points.find((at) => at.id === point)?.label || point;
  const doubt = ambiguityText(line);
  const called = !!line.hasCall && line.kind !== "curve";
  return [
    titleOf(`Line ${id}`, `${nameOf(line.from)} → ${nameOf(line.to)}`),
    text ? h("blockquote", { class: "dm-quote", text }) : null,
    doubt ? h("p", { class: derived === "fallback" ? "dm-note warn" : "dm-note", text: doubt }) : null,
    rowsOf([
      ["Bearing", called && bearingText(line, drawing.variation)],
      ["Working bearing", called && workingText(line.bearing, CorvaneUnits.bearing)],
      ["Distance", called && distanceText(line)],
      ["Working distance", called && workingText(line.distance, CorvaneUnits.dist)],
      ["Curve", curveText(line)],
      ["As drawn", line.inverse && `${CorvaneUnits.bearing(line.inverse.az)}, ${CorvaneUnits.dist(line.inverse.ft)}`],
      ["Closure residual", residual > 0.005 && CorvaneUnits.dist(residual)],
      ["Misses its end point by", closeGap > 0.05 && CorvaneUnits.dist(closeGap), "warn"],
      ["Adjoiner", line.adjoiner],
      ["Along", line.along],
      ["Notes", line.notes],
      ["Sources", line.refs?.join("; ")],
    ]),
  ];
}

function curveText({ kind, arc }: SolvedLine): string {
  if (kind !== "curve" || !arc) return "";
  const side = arc.direction === "right" ? "Right" : "Left";
  return `${side}, radius ${CorvaneUnits.dist(arc.r)}, Δ ${CorvaneUnits.angle(arc.delta)}, arc ${CorvaneUnits.dist(arc.length)}`;
}

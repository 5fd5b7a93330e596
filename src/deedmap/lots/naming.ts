import { Chain } from "../../chain";
import type { MapContext } from "../context";
import type { Lots } from "../parts";
import type { Bounds, Feet, LotKind, LotTarget, MapLayer } from "../types";
import { boundsOf } from "../view/transform";
import { standingAt } from "./dates";
import { isPlaced, listed, lotModel } from "./lotmodel";

/** What the lots layers hold, for other windows: names to pick from and point at, and where things lie. */
export function create(map: MapContext) {
  const { st } = map;
  const layers = () => (st.doc?.layers ?? []).filter(({ type }) => type === "lots");

  function features(): ReturnType<Lots["features"]> {
    const found: ReturnType<Lots["features"]> = { monuments: [], lines: [], lots: [] };
    for (const { id: layer, monuments, lines, lots } of layers()) {
      for (const { id, name, kind } of listed(monuments))
        if (id) found.monuments.push({ id, name: name || id, kind: kind || "", layer });
      for (const { id, name, from, to } of listed(lines))
        if (id) found.lines.push({ id, name: name || id, from, to, layer });
      for (const { line, label } of listed(lots)) if (line) found.lots.push({ id: line, name: label || line, layer });
    }
    return found;
  }

  function describe(kind: LotKind, id: string): ReturnType<Lots["describe"]> {
    const all = layers();
    for (const layer of [...all.filter(({ visible }) => visible), ...all.filter(({ visible }) => !visible)]) {
      const described = describeIn(layer, kind, id);
      if (described) return described;
    }
    return null;
  }

  function describeIn(layer: MapLayer, kind: LotKind, id: string): ReturnType<Lots["describe"]> {
    if (kind === "parcel") {
      const shape = listed(layer.lots).find(({ line }) => line === id);
      return shape ? { name: Chain.lotTitle(st.timeline?.graph.lines.get(id)?.name || shape.label || id) } : null;
    }
    if (kind === "monument") {
      const monument = listed(layer.monuments).findLast((monument) => monument.id === id);
      return monument ? { name: monument.name || id, certainty: monument.certainty || "certain" } : null;
    }
    const line = listed(layer.lines).findLast((line) => line.id === id);
    return line ? { name: line.name || id, certainty: line.certainty || "certain", why: line.why || "" } : null;
  }

  function targetBounds(target: LotTarget): Bounds | null {
    for (const layer of layers()) {
      const bounds = layer.visible ? targetBoundsIn(layer, target) : null;
      if (bounds) return bounds;
    }
    return null;
  }

  function targetBoundsIn(layer: MapLayer, { kind, ids }: LotTarget): Bounds | null {
    const placement = map.placing.placementOf(layer);
    if (!placement) return null;
    const points = kind === "parcel" ? outlinesOf(layer, ids) : monumentsOf(layer, kind, ids);
    return boundsOf(points, placement);
  }

  function monumentsOf(layer: MapLayer, kind: "monument" | "line", ids: readonly string[]): Feet[] {
    let wanted = new Set(ids);
    if (kind === "line")
      wanted = new Set(listed(layer.lines).flatMap(({ id, from, to }) => (wanted.has(id) ? [from, to] : [])));
    return listed(layer.monuments)
      .filter((monument) => wanted.has(monument.id) && isPlaced(monument))
      .map(({ at }) => at);
  }

  /** All the land that a lot held on the timeline's date. */
  function outlinesOf(layer: MapLayer, ids: readonly string[]): Feet[] {
    // The date may have moved since the last frame: a lot can be focused at the very date that was just chosen.
    const standing = standingAt(st.timeline)?.find(({ line }) => ids.includes(line));
    const drawn = st.lotScenes.find((scene) => scene.layer === layer.id)?.groups.find(({ id }) => ids.includes(id));
    const members = new Set((standing ?? drawn)?.members ?? ids);
    return lotModel(layer).lots.flatMap(({ line = "", ring }) => (members.has(line) ? ring : []));
  }

  return { features, describe, targetBounds } satisfies Partial<Lots>;
}

import { recordOf } from "../../base";
import type { newIds } from "../lot-editor/ids";
import { isPlaced, listed } from "../lots/lotmodel";
import type { Feet, MapLayer, Monument, Placement } from "../types";
import { localToMap, mapToLocal } from "../view/transform";
import type { KnownParts } from "./marks";
import { markOf, monumentKey, type Pieces, recordsIn } from "./pieces";

type Names = ReadonlyMap<string, string>;
type NextId = ReturnType<typeof newIds>;

/** How our new records got out of the way of others' that were stored first, or the layer went where its coordinates are. */
export interface MadeWay {
  /** Their new ids by those that others have taken. */
  monuments: Names;
  lines: Names;
  lots: Names;
  /** Both began the layer: ours lies where theirs does from now on. */
  placement?: { from: Placement; to: Placement };
  /** Where its points went, in the layer's own feet. */
  points?(at: Feet): Feet;
}

/** Gives new monuments of ours, in place, the ids that they have with others, or the next that nobody has. */
export function makeWay(
  mine: MapLayer,
  theirs: MapLayer,
  known: KnownParts,
  nextId: NextId,
): Pick<MadeWay, "monuments" | "placement"> {
  const [from, to] = [mine.placement, theirs.placement];
  const isBegunByBoth = from && to && known("rest").held === undefined && markOf(from) !== markOf(to);
  const placement = isBegunByBoth ? { from, to } : undefined;
  renumber(mine, { placement });

  const isNew = ({ id }: Monument) => {
    const { held, sent } = known(monumentKey(id));
    return held === undefined || sent.includes(undefined);
  };
  const others = new Map(listed(theirs.monuments).map((one) => [one.id, one]));
  const places = new Map([...others.values()].filter(isNew).map(({ id, at }) => [`${at}`, id]));
  const monuments = new Map<string, string>();
  for (const { id, at } of listed(mine.monuments).filter(isNew)) {
    // In the same place it is one and the same, though we heard of no answer and others may have named it since.
    const same = `${others.get(id)?.at}` === `${at}` ? id : places.get(`${at}`);
    places.delete(`${at}`);
    const isFree = !others.has(id) || known(monumentKey(id)).sent.includes(markOf(others.get(id)));
    if (same ? same !== id : !isFree) monuments.set(id, same ?? nextId("m"));
  }
  renumber(mine, { monuments });
  return { monuments, placement };
}

/** Lines or lots of ours, in place, whose id others gave to one of theirs meanwhile take the next. */
export function makeWayIn(list: "lines" | "lots", pieces: Pieces, ours: Pieces, nextId: NextId): Names {
  const field = list === "lines" ? "id" : "line";
  const idOf = (record: unknown) => String(recordOf(record)[field] ?? "");
  const records = recordsIn(pieces, list);
  const taken = new Set<string>();
  const names = new Map<string, string>();
  for (const [key, record] of records) {
    const [own, other] = [idOf(ours.get(key)), idOf(record)];
    if (own === other) continue;
    taken.add(other);
    if (own && list === "lines") names.set(own, other); // both drew it
  }
  for (const [key, record] of records) {
    if (record !== ours.get(key) || !idOf(record) || !taken.has(idOf(record))) continue;
    const id = nextId(list === "lines" ? "l" : "lot");
    names.set(idOf(record), id);
    (record as Record<string, unknown>)[field] = id;
  }
  return names;
}

/** Changes a layer, or what is remembered of it, in place. */
export function renumber<Layer extends Partial<MapLayer>>(layer: Layer, way: Partial<MadeWay>): Layer {
  const { monuments, lines, lots, placement, points } = way;
  const rename = (record: Record<string, unknown>, field: string, names?: Names) => {
    const name = names?.get(record[field] as string);
    if (name) record[field] = name;
  };
  for (const monument of listed(layer.monuments)) rename(monument, "id", monuments);
  for (const line of listed(layer.lines)) {
    rename(line, "id", lines);
    for (const end of ["from", "to"]) rename(line, end, monuments);
  }
  for (const lot of listed(layer.lots)) {
    rename(lot, "line", lots);
    if (monuments?.size && Array.isArray(lot.corners)) lot.corners = lot.corners.map((id) => monuments.get(id) ?? id);
  }
  const there =
    points ?? (placement && ((at: Feet): Feet => mapToLocal(placement.to, ...localToMap(placement.from, ...at))));
  if (!there) return layer;
  for (const monument of listed(layer.monuments).filter(isPlaced)) monument.at = there(monument.at);
  for (const lot of listed(layer.lots)) if (Array.isArray(lot.ring)) lot.ring = lot.ring.map(there);
  if (placement && layer.placement) layer.placement = placement.to;
  return layer;
}

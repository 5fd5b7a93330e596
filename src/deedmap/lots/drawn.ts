import type { ChainGraph, StandingLot } from "../../chain/types";
import { distance } from "../near";
import type { BoundaryLine, MapLayer, Monument } from "../types";
import { same } from "../view/things";
import { type LotModel, listed, lotModel } from "./lotmodel";
import { type LotEdge, lotsAt, lotsToday, type StoodLot } from "./standing";

/** Of more lots a picture is kept, which moves with the map, and only what changed is painted again. */
export const MANY = 300;

/** What stands in a lots layer on one date, in the layer's own feet. */
export interface DrawnLots {
  model: LotModel;
  lots: readonly StoodLot[];
  /** The boundaries between them and around them, each once. One whose line was deleted has none. */
  edges: readonly (LotEdge & { line?: BoundaryLine })[];
  /** The boundaries' ends, in the order they come. */
  corners: readonly Monument[];
  /** How long half of the boundaries are, at least. */
  typicalFeet: number;
}

interface Date {
  graph: ChainGraph;
  standing: readonly StandingLot[];
}

const kept = new WeakMap<MapLayer, { records: readonly unknown[]; date: Date | null; drawn: DrawnLots }>();

/**
 * The same until a record of the layer or what stands on the date changes: the pointer and the hand ask every frame.
 * The model stays the same on every date.
 */
export function drawnLots(layer: MapLayer, date: Date | null): DrawnLots {
  const records = recordsOf(layer);
  const known = kept.get(layer);
  const isRead = known?.records === records;
  if (isRead && known.date?.graph === date?.graph && known.date?.standing === date?.standing) return known.drawn;
  const model = isRead ? known.drawn.model : lotModel(layer);
  const lots = date ? lotsAt(model, date.graph, date.standing) : lotsToday(model);
  const isSameLand = isRead && same(lots.map(edgesIn), known.drawn.lots.map(edgesIn));
  const drawn = isSameLand ? { ...known.drawn, lots } : drawnOf(model, lots);
  kept.set(layer, { records, date, drawn });
  return drawn;
}

const edgesIn = ({ edges }: StoodLot) => edges;

const read = new WeakMap<MapLayer, readonly unknown[]>();

/** All that the drawing is made of: the same list until something in it changes. Every frame asks, and most copy nothing. */
export function recordsOf(layer: MapLayer): readonly unknown[] {
  const known = read.get(layer);
  let [count, isSame] = [0, !!known];
  eachPart(layer, (part) => {
    isSame &&= known![count++] === part;
  });
  if (isSame && count === known!.length) return known!;
  const all: unknown[] = [];
  eachPart(layer, (part) => all.push(part));
  read.set(layer, all);
  return all;
}

/** Records are changed in place, but a point moves by being replaced. */
function eachPart({ monuments, lines, lots }: MapLayer, take: (part: unknown) => void): void {
  const takeEach = (parts: readonly unknown[]) => {
    for (const part of parts) take(part);
  };
  for (const { id, at, name, kind, certainty } of listed(monuments)) takeEach([id, at, name, kind, certainty]);
  for (const { id, from, to, name, certainty, why } of listed(lines)) takeEach([id, from, to, name, certainty, why]);
  for (const { line, label, by, edited, corners, ring } of listed(lots)) {
    takeEach([line, label, by, edited, corners, ring]);
    for (const points of [corners, ring]) if (Array.isArray(points)) takeEach(points);
  }
}

function drawnOf(model: LotModel, lots: readonly StoodLot[]): DrawnLots {
  const edges = new Map<string, DrawnLots["edges"][number]>();
  for (const { edges: own } of lots)
    for (const edge of own?.outside ?? [])
      if (!edges.has(edge.key)) edges.set(edge.key, { ...edge, line: model.lines.get(edge.key) });
  const all = [...edges.values()];
  const monument = (id: string) => model.monuments.get(id)!;
  const lengths = all.map(({ from, to }) => distance(monument(from).at, monument(to).at));
  lengths.sort((a, b) => a - b);
  return {
    model,
    lots,
    edges: all,
    corners: [...new Set(all.flatMap(({ from, to }) => [from, to]))].map(monument),
    typicalFeet: lengths[lengths.length >> 1] ?? 0,
  };
}

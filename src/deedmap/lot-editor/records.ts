import { edgeKey, isPlaced, isPoint, listed } from "../lots/lotmodel";
import type { BoundaryLine, Feet, LotShape, MapLayer, Monument } from "../types";

/** A layer that can be drawn in: none of its lists is missing. */
export type LotsLayer = MapLayer & { monuments: Monument[]; lines: BoundaryLine[]; lots: LotShape[] };

/**
 * What of a lots layer can be drawn and pointed at. Monuments are the layer's own records, so that one being dragged
 * takes its lines and lots along.
 */
export interface LotRecords {
  readonly monuments: ReadonlyMap<string, Monument>;
  readonly lines: readonly PlacedLine[];
  readonly lots: readonly DrawnLot[];
  /** Lines by the two monuments they join. */
  readonly edges: ReadonlyMap<string, BoundaryLine>;
}

export interface PlacedLine {
  line: BoundaryLine;
  from: Monument;
  to: Monument;
}

export interface DrawnLot {
  id: string;
  lot: LotShape;
  outline(): Feet[];
}

export function readRecords(layer: LotsLayer): LotRecords {
  const monuments = new Map<string, Monument>();
  for (const monument of listed(layer.monuments))
    if (isPlaced(monument) && !monuments.has(monument.id)) monuments.set(monument.id, monument);
  const edges = new Map<string, BoundaryLine>();
  const lines: PlacedLine[] = [];
  for (const line of listed(layer.lines)) {
    edges.set(edgeKey(line.from, line.to), line);
    const [from, to] = [monuments.get(line.from), monuments.get(line.to)];
    if (from && to) lines.push({ line, from, to });
  }
  const lots = listed(layer.lots).flatMap((lot): DrawnLot[] => {
    const corners = cornersOf(lot, monuments);
    const ring = listed(lot.ring).filter(isPoint);
    if (Math.max(corners.length, ring.length) < 3) return [];
    return [{ id: lotId(lot), lot, outline: () => (corners.length < 3 ? ring : corners.map(({ at }) => at)) }];
  });
  return { monuments, lines, lots, edges };
}

/** A lot's corners that have a place. */
export const cornersOf = ({ corners }: LotShape, monuments: ReadonlyMap<string, Monument>): Monument[] =>
  Array.isArray(corners) ? corners.flatMap((id) => monuments.get(id) ?? []) : [];

/** Lots go by their lot of the chain of title; a file written by hand may call that by a number. */
export const lotId = ({ line }: LotShape) => String(line ?? "");

/** Each corner with the next, the last with the first. */
export const edgesOf = (corners: readonly string[]): [from: string, to: string][] =>
  corners.map((id, i) => [id, corners[(i + 1) % corners.length]!]);

/** Square feet, whichever way the outline runs. */
export function areaOf(outline: readonly Feet[]): number {
  const [e0, n0] = outline[0] ?? [0, 0];
  let twice = 0;
  let [e, n] = outline.at(-1) ?? [0, 0];
  for (const [east, north] of outline) {
    // From a corner: among a State Plane's millions the products would leave no digits for a small lot.
    twice += (e - e0) * (north - n0) - (east - e0) * (n - n0);
    [e, n] = [east, north];
  }
  return Math.abs(twice) / 2;
}

/** Kept to 8 decimals of a foot. */
export const rounded = (ft: number) => Number(ft.toFixed(8));

import { live, once } from "../live";
import type { BoundaryLine, Feet, LotShape, MapLayer, Monument } from "../types";

/** A lots layer's records, ready to draw: what is damaged or unusable is left out, and stays in the file. */
export interface LotModel {
  /** By id, in the order of the layer's list. */
  readonly monuments: ReadonlyMap<string, Monument>;
  /** By `edgeKey` of their ends. */
  readonly lines: ReadonlyMap<string, BoundaryLine>;
  readonly lots: readonly ModelLot[];
}

export interface ModelLot {
  /** The chain line whose land it is. */
  line?: string;
  label?: string;
  /** Monument ids, or null for an outline of bare points. */
  corners: readonly string[] | null;
  ring: readonly Feet[];
  drafter: boolean;
  /** A drafter's lot that was reshaped by hand. */
  edited: boolean;
}

/** Each part is made when it is first asked for: whoever wants a layer's lots needn't wait for a town's points. */
export function lotModel(layer: MapLayer): LotModel {
  const placed = () => listed(layer.monuments).filter(isPlaced);
  const ended = () => listed(layer.lines).filter(hasEnds);
  const model: LotModel = live({
    monuments: once(() => new Map(placed().map((monument) => [monument.id, monument]))),
    lines: once(() => new Map(ended().map((line) => [edgeKey(line.from, line.to), line]))),
    lots: once(() => listed(layer.lots).flatMap((shape) => lotOf(shape, model) ?? [])),
  });
  return model;
}

function lotOf(shape: LotShape, model: LotModel): ModelLot | null {
  const corners = usableCorners(shape, model);
  const ring = corners ? corners.map((id) => model.monuments.get(id)!.at) : listed(shape.ring).filter(isPoint);
  if (ring.length < 3) return null;
  const drafter = shape.by === "drafter";
  return {
    line: written(shape.line),
    label: written(shape.label),
    corners,
    ring,
    drafter,
    edited: drafter && !!shape.edited,
  };
}

/** A file written by hand may call lot 17 by a number. */
const written = (name: unknown) => (name ? String(name) : undefined);

function usableCorners({ corners }: LotShape, { monuments }: LotModel): string[] | null {
  return Array.isArray(corners) && corners.length >= 3 && corners.every((id) => monuments.has(id)) ? corners : null;
}

/** Files from elsewhere hold anything: what is no record is passed over. */
export const listed = <T>(list: readonly T[] | undefined): readonly T[] =>
  Array.isArray(list) ? (list as T[]).filter((entry) => typeof entry === "object" && entry !== null) : [];

export const isPlaced = ({ id, at }: Monument) => !!id && isPoint(at);

export const isPoint = (at: unknown): at is Feet =>
  Array.isArray(at) && Number.isFinite(at[0]) && Number.isFinite(at[1]);

const hasEnds = ({ from, to }: BoundaryLine) => !!from && !!to;

/** One name for the edge between two monuments, from whichever end. No id holds the character that joins them. */
export const edgeKey = (a: string, b: string) => (a < b ? `${a}\u0000${b}` : `${b}\u0000${a}`);

/** A town's parcels, survey control or a point file: a guide to draw by, not the job's own lots. */
export const isReference = ({ source, lots, monuments }: MapLayer) =>
  source === "gis" || source === "ngs" || (!lots?.length && !!monuments?.length);

import { lotModel } from "../lotmodel";
import type { BoundaryLine, Feet, MapLayer, Monument } from "../types";

/** A town's parcels or a survey's points, laid out for painting thousands of them a frame. */
export interface ReferenceModel {
  ids: readonly string[];
  monuments: readonly Monument[];
  /** The monuments' places in the layer's own feet, and on the canvas in the frame that is being painted. */
  u: Float64Array;
  v: Float64Array;
  x: Float64Array;
  y: Float64Array;
  /** The lines between them, their ends being places in `ids`. */
  lines: readonly BoundaryLine[];
  from: Uint32Array;
  to: Uint32Array;
}

// Kept with the layer's record, which a map that is opened or reloaded has anew.
const kept = new WeakMap<MapLayer, { seen: Seen; model: ReferenceModel }>();

/**
 * The same model until a monument, a line or a list of the layer is changed. `glance` looks at the lists alone, not at
 * each of their records.
 */
export function refModel(layer: MapLayer, { glance = false } = {}): ReferenceModel {
  const known = kept.get(layer);
  if (known && sameLists(layer, known.seen) && (glance || sameRecords(layer, known.seen))) return known.model;
  const made = { seen: look(layer), model: build(layer) };
  kept.set(layer, made);
  return made.model;
}

function build(layer: MapLayer): ReferenceModel {
  const { monuments: byId, lines: byEdge } = lotModel(layer);
  const monuments = [...byId.values()];
  const places = new Map(monuments.map(({ id }, i) => [id, i]));
  const lines = [...byEdge.values()].filter(({ from, to }) => places.has(from) && places.has(to));
  return {
    ids: monuments.map(({ id }) => id),
    monuments,
    u: Float64Array.from(monuments, ({ at }) => at[0]),
    v: Float64Array.from(monuments, ({ at }) => at[1]),
    x: new Float64Array(monuments.length),
    y: new Float64Array(monuments.length),
    lines,
    from: Uint32Array.from(lines, ({ from }) => places.get(from)!),
    to: Uint32Array.from(lines, ({ to }) => places.get(to)!),
  };
}

/** What a model was built from. A monument moves by getting a new `at`. */
interface Seen {
  monuments: readonly Monument[] | undefined;
  lines: readonly BoundaryLine[] | undefined;
  eachMonument: Monument[];
  ids: unknown[];
  places: (Feet | undefined)[];
  eachLine: BoundaryLine[];
  from: unknown[];
  to: unknown[];
}

const look = ({ monuments, lines }: MapLayer): Seen => ({
  monuments,
  lines,
  eachMonument: [...(monuments ?? [])],
  ids: (monuments ?? []).map((monument) => monument?.id),
  places: (monuments ?? []).map((monument) => monument?.at),
  eachLine: [...(lines ?? [])],
  from: (lines ?? []).map((line) => line?.from),
  to: (lines ?? []).map((line) => line?.to),
});

function sameLists({ monuments, lines }: MapLayer, seen: Seen): boolean {
  if (monuments !== seen.monuments || lines !== seen.lines) return false;
  return (monuments?.length ?? 0) === seen.eachMonument.length && (lines?.length ?? 0) === seen.eachLine.length;
}

/** Runs over a town's points again and again, so it compares and does nothing else. */
function sameRecords({ monuments = [], lines = [] }: MapLayer, seen: Seen): boolean {
  const { eachMonument, ids, places, eachLine, from, to } = seen;
  for (let i = 0; i < monuments.length; i++) {
    const monument = monuments[i]!;
    if (monument !== eachMonument[i] || monument?.id !== ids[i] || monument?.at !== places[i]) return false;
  }
  for (let i = 0; i < lines.length; i++) {
    const line = lines[i]!;
    if (line !== eachLine[i] || line?.from !== from[i] || line?.to !== to[i]) return false;
  }
  return true;
}

import type { BoundaryLine, Feet, MapLayer, Monument } from "../../types";
import { isPlaced, listed } from "../lotmodel";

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

/**
 * What `lotModel` lists, in plain loops and without a text for each line's ends: a town has half a million of them, and
 * its first picture waits for this.
 */
function build(layer: MapLayer): ReferenceModel {
  const places = new Map<string, number>();
  const monuments: Monument[] = [];
  for (const monument of listed(layer.monuments)) {
    if (!isPlaced(monument)) continue;
    const place = places.get(monument.id) ?? monuments.length;
    places.set(monument.id, place);
    monuments[place] = monument;
  }
  const [u, v, x, y] = [0, 0, 0, 0].map(() => new Float64Array(monuments.length)) as Float64Array[];
  monuments.forEach(({ at }, i) => {
    u![i] = at[0];
    v![i] = at[1];
  });
  const ids = monuments.map(({ id }) => id);
  return { ids, monuments, u: u!, v: v!, x: x!, y: y!, ...linesBetween(places, listed(layer.lines)) };
}

/** One line between any two points: the last in the file, in the first one's place. */
function linesBetween(places: ReadonlyMap<string, number>, all: readonly BoundaryLine[]) {
  const lines: BoundaryLine[] = [];
  const from = new Uint32Array(all.length);
  const to = new Uint32Array(all.length);
  // Lines are looked up by the lower of their ends: the newest there, and from each line the one before it. Where both
  // ends add up to the same, the other end is the same too.
  const newest = new Int32Array(places.size).fill(-1);
  const before = new Int32Array(all.length);
  for (const line of all) {
    const a = places.get(line.from);
    const b = places.get(line.to);
    if (a === undefined || b === undefined) continue;
    const low = Math.min(a, b);
    let at = newest[low]!;
    while (at >= 0 && from[at]! + to[at]! !== a + b) at = before[at]!;
    if (at < 0) {
      at = lines.length;
      before[at] = newest[low]!;
      newest[low] = at;
    }
    lines[at] = line;
    from[at] = a;
    to[at] = b;
  }
  return { lines, from: from.subarray(0, lines.length), to: to.subarray(0, lines.length) };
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

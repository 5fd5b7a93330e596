import { listed } from "../lots/lotmodel";
import type { MapDoc } from "../types";

/**
 * A map with two people's changes since `base`. Null where both changed the same layer, or the same fact of the map:
 * nobody can tell then what either would make of it. What stands there as we `sent` it ourselves is no change of theirs.
 */
export function joined(base: MapDoc, mine: MapDoc, theirs: MapDoc, sent: readonly MapDoc[] = []): MapDoc | null {
  const docs = [base, mine, theirs, ...sent];
  const [facts, layers] = [ofBoth(docs.map(factsOf)), ofBoth(docs.map(layersOf))];
  const order = orderOf(docs.map((doc) => listed(doc.layers).map(({ id }) => id)));
  if (!facts || !layers || !order) return null;
  const kept = order.filter((id) => layers.has(id)).map((id) => layers.get(id));
  return { ...Object.fromEntries(facts), layers: kept } as MapDoc;
}

type Parts = Map<string, unknown>;

const factsOf = ({ layers: _, ...facts }: MapDoc): Parts => new Map(Object.entries(facts));
const layersOf = ({ layers }: MapDoc): Parts => new Map(listed(layers).map((layer) => [layer.id, layer]));

/** Each part as whoever changed it left it. */
function ofBoth([base, mine, theirs, ...sent]: Parts[]): Parts | null {
  const both: Parts = new Map();
  for (const key of new Set([...theirs!.keys(), ...mine!.keys()])) {
    const [stored, here, there, ...ours] = [base, mine, theirs, ...sent].map((parts) =>
      JSON.stringify(parts!.get(key)),
    );
    const before = ours.includes(there!) ? there : stored;
    if (here !== before && there !== before && here !== there) return null;
    const part = (here === before ? theirs : mine)!.get(key);
    if (part !== undefined) both.set(key, part);
  }
  return both;
}

/** Null as well where a map has two layers of one id. */
function orderOf([base, mine, theirs, ...sent]: string[][]): string[] | null {
  const lists = [base!, mine!, theirs!];
  if (lists.some((ids) => new Set(ids).size < ids.length)) return null;
  const [stored, here, there, ...ours] = [...lists, ...sent].map((ids) =>
    JSON.stringify(ids.filter((id) => lists.every((others) => others.includes(id)))),
  );
  const before = ours.includes(there!) ? there : stored;
  if (here !== before && there !== before && here !== there) return null;
  const [order, other] = here === before ? [theirs!, mine!] : [mine!, theirs!];
  const all = [...order];
  // A layer that only the other has lies under the same one as there, or over all.
  for (const [at, id] of [...other.entries()].reverse()) {
    if (!all.includes(id)) all.splice(at + 1 < other.length ? all.indexOf(other[at + 1]!) : all.length, 0, id);
  }
  return all;
}

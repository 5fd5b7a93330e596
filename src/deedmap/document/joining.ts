import { listed } from "../lots/lotmodel";
import type { MapDoc, MapFile, MapMarks } from "../types";
import { factKey, isSame, layerKey, layersIn, marksOf } from "./marks";

/**
 * Our map together with what others changed in the stored one. Each part is as whoever changed it left it; what stands
 * there as we sent it ourselves is no change of theirs. Null where both changed the same layer, or the same fact of the
 * map: nobody can tell then what either would make of it. `isOver` takes ours there.
 */
export function joined(file: Pick<MapFile, "held" | "sent">, mine: MapDoc, theirs: MapDoc, isOver = false) {
  const [here, there, sent] = [marksOf(mine), marksOf(theirs), file.sent];
  if (!file.held) return isOver || [here, ...sent].some((ours) => isSame(ours, there)) ? mine : null;
  const changed = ownChanges({ held: file.held, here, there, sent }, isOver);
  const order = orderOf({ held: file.held, here, there, sent }, isOver);
  if (!changed || !order) return null;

  const names = [...new Set([...Object.keys(mine), ...Object.keys(theirs)])];
  const facts = names.map((name) => [name, (changed.has(factKey(name)) ? mine : theirs)[name]] as const);
  const [ours, others] = [mine, theirs].map(
    ({ layers }) => new Map(listed(layers).map((one) => [layerKey(one.id), one])),
  );
  const layers = order.map((key) => (changed.has(key) ? ours : others)!.get(key));
  return {
    ...Object.fromEntries(facts.filter(([, fact]) => fact !== undefined)),
    layers: layers.filter((layer) => layer !== undefined),
  } as MapDoc;
}

/** Marks of the map as it was stored, as we have it, as it is stored now, and as we sent it. */
interface Marks {
  held: MapMarks;
  here: MapMarks;
  there: MapMarks;
  sent: readonly MapMarks[];
}

/** The parts that we changed; null where somebody else changed one of them too. */
function ownChanges({ held, here, there, sent }: Marks, isOver: boolean): Set<string> | null {
  const [before, ours, theirs] = [new Map(held), new Map(here), new Map(there)];
  const sentBefore = sent.map((marks) => new Map(marks));
  const changed = new Set<string>();
  for (const key of new Set([...theirs.keys(), ...ours.keys()])) {
    const [own, other] = [ours.get(key), theirs.get(key)];
    const known = sentBefore.some((marks) => marks.get(key) === other) ? other : before.get(key);
    if (own === known) continue;
    if (other !== known && other !== own && !isOver) return null;
    changed.add(key);
  }
  return changed;
}

/** All layers of both. Null as well where a map has two layers of one id. */
function orderOf({ held, here, there, sent }: Marks, isOver: boolean): string[] | null {
  const [before, ours, theirs] = [held, here, there].map(layersIn) as [string[], string[], string[]];
  const lists = [before, ours, theirs];
  if (lists.some((keys) => new Set(keys).size < keys.length)) return null;
  const shared = (keys: string[]) => keys.filter((key) => lists.every((others) => others.includes(key))).join();
  const [own, other] = [shared(ours), shared(theirs)];
  const known = sent.some((marks) => shared(layersIn(marks)) === other) ? other : shared(before);
  if (own !== known && other !== known && own !== other && !isOver) return null;
  const [order, more] = own === known ? [theirs, ours] : [ours, theirs];
  const all = [...order];
  // A layer that only the other has lies under the same one as there, or over all.
  for (const [at, key] of [...more.entries()].reverse()) {
    if (!all.includes(key)) all.splice(at + 1 < more.length ? all.indexOf(more[at + 1]!) : all.length, 0, key);
  }
  return all;
}

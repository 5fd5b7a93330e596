/** The files that the package lacks, listed again so that no folder of a computer or server shows. */
import { listOf } from "../../base";
import type { Json } from "../project/json";
import type { FinishState, MissingFile } from "../project/types";
import { type Exporting, freePlace, packagePlace } from "./context";
import { outsideName } from "./names";
import { records } from "./records";
import type { Scrub } from "./scrub";
import { isToken } from "./whitelist";

const EVENT = "event ";

/** What only a past revision or a deed left out cites: a client would learn of the deed by it. */
export function dropUncited(state: FinishState, doc: Json | null, place: Exporting): void {
  const { missing } = state;
  const placeOf = (path: string) => packagePlace(path, place) ?? path;
  const events = records(doc?.events);
  const refs = new Set(events.map(({ id }) => EVENT + id));
  let citedBy: Map<string, string> | undefined;
  const kept = missing.flatMap((record): MissingFile[] => {
    if (record.ref.startsWith("revision ")) return [];
    if (!doc || !record.ref.startsWith(EVENT)) return [record];
    if (refs.has(record.ref)) return [record];
    // A file is listed once, by the first deed that cites it; a deed that stays may cite it too.
    citedBy ??= new Map(
      events.flatMap((event) =>
        [...records(event.documents).map(({ path }) => path), ...listOf(event.sources)]
          .filter((path) => typeof path === "string")
          .map((path) => [placeOf(path), String(event.id)]),
      ),
    );
    const other = record.reason === undefined ? citedBy.get(placeOf(record.path)) : undefined;
    return other === undefined ? [] : [{ ...record, ref: EVENT + other }];
  });
  missing.splice(0, missing.length, ...kept);
}

/** Names each missing file as the exported chain and map name it, and adds those that only they name. */
export function renameMissing(
  { missing }: FinishState,
  scrub: Scrub,
  place: Exporting & Required<Pick<Exporting, "heldName">>,
  outside: Iterable<string>,
): void {
  for (const record of missing) {
    const inside = record.reason === undefined ? packagePlace(record.path, place) : null;
    record.path = inside
      ? freePlace(inside, scrub, { ...place, has: undefined })
      : outsideName(record.whole ?? record.path, scrub, place.heldName);
    const layer = /^layer (.*?)(?: \(converted\))?$/s.exec(record.ref);
    if (layer && !isToken(layer[1]!)) record.ref = "layer";
  }
  const listed = new Set(missing.map(({ path }) => path));
  for (const path of outside) {
    if (listed.has(path)) continue;
    listed.add(path);
    missing.push({ path, role: "file", ref: "export", reason: "outside the project" });
  }
}

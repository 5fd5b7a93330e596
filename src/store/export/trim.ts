/**
 * Takes the lots that the chain left out off the map, with the monuments and lines that were theirs alone. What stays
 * names no lot or deed that was left out.
 */
import { listOf } from "../../base";
import { isRecord, type Json } from "../project/json";
import { recordOf, records } from "./records";

/** Without `keepDeeds`, a lot's outline may cite any deed. */
export function trimLots(
  layers: readonly unknown[],
  keepLines: ReadonlySet<string>,
  theirLines: ReadonlySet<string>,
  keepDeeds?: ReadonlySet<string> | null,
): unknown[] {
  return layers.flatMap((layer) => (isRecord(layer) ? trimLayer(layer, keepLines, theirLines, keepDeeds) : [layer]));
}

/** The layer trimmed, or nothing when nothing of it is left. */
function trimLayer(
  layer: Json,
  keepLines: ReadonlySet<string>,
  theirLines: ReadonlySet<string>,
  keepDeeds?: ReadonlySet<string> | null,
): Json[] {
  const lots = records(layer.lots);
  const isKept = (lot: Json) => keepLines.has(String(lot.line));
  const kept = lots.filter(isKept);
  const tied = records(recordOf(layer.tie).corners).map(({ mon }) => String(mon));
  const used = new Set([...kept.flatMap(monumentsOf), ...tied]);
  const theirs = new Set(lots.filter((lot) => !isKept(lot)).flatMap(monumentsOf));

  const gone = new Set<string>();
  for (const { id, lot } of records(layer.monuments)) {
    const isTheirs = theirs.has(String(id)) || ((lot ?? null) !== null && !keepLines.has(String(lot)));
    if (isTheirs && !used.has(String(id))) gone.add(String(id));
  }
  const stands = (monument: unknown) => !gone.has(String(monument));

  const trimmed = { ...layer };
  if (Array.isArray(layer.lots)) trimmed.lots = keepDeeds ? kept.map((lot) => citing(lot, keepDeeds)) : kept;
  if (Array.isArray(layer.monuments)) {
    const standing = records(layer.monuments).filter(({ id }) => stands(id));
    trimmed.monuments = standing.map((monument) => naming(monument, "lot", keepLines));
  }
  if (Array.isArray(layer.lines)) {
    trimmed.lines = records(layer.lines).filter(
      ({ id, from, to }) => stands(from) && stands(to) && !theirLines.has(String(id)),
    );
  }
  const isEmptied = lots.length > 0 && !trimmed.lots.length && !trimmed.monuments?.length && !trimmed.lines?.length;
  const hasFile = layer.src || layer.gis_file || layer.ngs_file || layer.url;
  return isEmptied && (layer.type === "lots" || !hasFile) ? [] : [trimmed];
}

/** The lot without the ids of deeds left out. */
function citing(lot: Json, keepDeeds: ReadonlySet<string>): Json {
  const cited = { ...lot };
  for (const key of ["assembled", "closure"]) {
    if (isRecord(lot[key])) cited[key] = naming(lot[key], "event", keepDeeds);
  }
  return cited;
}

/** The record without this key when its id is none of those that stay. */
function naming(record: Json, key: string, kept: ReadonlySet<string>): Json {
  if ((record[key] ?? null) === null || kept.has(String(record[key]))) return record;
  const { [key]: _, ...others } = record;
  return others;
}

const monumentsOf = ({ corners, assembled }: Json): string[] =>
  [corners, recordOf(assembled).at].flatMap(listOf).map(String);

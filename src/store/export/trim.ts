/** Takes the lots that the chain left out off the map, with the monuments and lines that were theirs alone. */
import { isRecord, type Json } from "../project/json";
import { listOf, recordOf, records } from "./records";

export function trimLots(
  layers: readonly unknown[],
  keepLines: ReadonlySet<string>,
  theirLines: ReadonlySet<string>,
): unknown[] {
  return layers.flatMap((layer) => (isRecord(layer) ? trimLayer(layer, keepLines, theirLines) : [layer]));
}

/** The layer trimmed, or nothing when nothing of it is left. */
function trimLayer(layer: Json, keepLines: ReadonlySet<string>, theirLines: ReadonlySet<string>): Json[] {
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
  if (Array.isArray(layer.lots)) trimmed.lots = kept;
  if (Array.isArray(layer.monuments)) trimmed.monuments = records(layer.monuments).filter(({ id }) => stands(id));
  if (Array.isArray(layer.lines)) {
    trimmed.lines = records(layer.lines).filter(
      ({ id, from, to }) => stands(from) && stands(to) && !theirLines.has(String(id)),
    );
  }
  const isEmptied = lots.length > 0 && !trimmed.lots.length && !trimmed.monuments?.length && !trimmed.lines?.length;
  const hasFile = layer.src || layer.gis_file || layer.ngs_file || layer.url;
  return isEmptied && (layer.type === "lots" || !hasFile) ? [] : [trimmed];
}

const monumentsOf = ({ corners, assembled }: Json): string[] =>
  [corners, recordOf(assembled).at].flatMap(listOf).map(String);

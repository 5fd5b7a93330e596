import { isRecord, listOf, recordOf } from "../../base";
import { edgeKey } from "../lots/lotmodel";
import type { MapLayer } from "../types";

/**
 * What one person can change of a layer beside another: "monuments m1" and each other record of its lists, each of its
 * looks, and "rest", all that is left. Where a sheet lies, and how that was found, belongs together.
 */
export type Pieces = ReadonlyMap<string, unknown>;

export const LISTS = ["monuments", "lines", "lots"] as const;
const LOOKS = ["name", "visible", "opacity", "color"];

export function piecesOf(layer: Partial<MapLayer>): Pieces {
  const pieces = new Map<string, unknown>();
  const rest = { ...layer };
  for (const list of LISTS) {
    if (!Array.isArray(layer[list])) continue;
    delete rest[list];
    for (const record of layer[list]) {
      let key = `${list} ${nameOf(list, record)}`;
      while (pieces.has(key)) key += "+";
      pieces.set(key, record);
    }
  }
  for (const look of LOOKS) {
    if (rest[look] !== undefined) pieces.set(look, rest[look]);
    delete rest[look];
  }
  return pieces.set("rest", rest);
}

/** The layer of these pieces, its fields in the order that they have in `like`. */
export function layerOf(pieces: Pieces, like: MapLayer): MapLayer {
  const rest = recordOf(pieces.get("rest"));
  const layer = {} as MapLayer;
  for (const field of Object.keys({ ...like, ...rest })) {
    const list = LISTS.find((list) => list === field && Array.isArray(like[list]));
    const value = list ? recordsIn(pieces, list).map(([, record]) => record) : (pieces.get(field) ?? rest[field]);
    if (value !== undefined) layer[field] = value;
  }
  return layer;
}

export const recordsIn = (pieces: Pieces, list: string) => [...pieces].filter(([key]) => key.startsWith(`${list} `));

export const monumentKey = (id: unknown) => `monuments ${id}`;

/** The monuments that a line or a lot hangs on, by their keys. */
export function endsOf(pieces: Pieces, key: string): string[] {
  const { from, to, corners } = /^(lines|lots) /.test(key) ? recordOf(pieces.get(key)) : {};
  return [from, to, ...listOf(corners)].filter(Boolean).map(monumentKey);
}

/** Monuments go by their ids, a line by its ends, and a lot by its corners, wherever they begin. */
function nameOf(list: string, record: unknown): unknown {
  const { id, from, to, corners, ring } = recordOf(record);
  if (list === "monuments") return id ?? markOf(record);
  if (list === "lines") return from && to ? edgeKey(String(from), String(to)) : markOf(record);
  return markOf(Array.isArray(corners) ? [...corners].sort() : (ring ?? record));
}

/** Which id a line has is no change of it. */
export const markOfPiece = (piece: unknown) =>
  markOf(isRecord(piece) && piece.from && piece.to ? { ...piece, id: undefined } : piece);

/** Two sums of 32 bits and the length: no two texts of a map will ever share them. What JSON leaves out has none. */
export function markOf(part: unknown): string | undefined {
  const text = JSON.stringify(part) as string | undefined;
  if (text === undefined) return undefined;
  let [one, two] = [0x811c9dc5, 0x41c6ce57];
  for (let at = 0; at < text.length; at++) {
    const letter = text.charCodeAt(at);
    one = Math.imul(one ^ letter, 0x01000193);
    two = Math.imul(two ^ letter, 0x9e3779b1);
  }
  return [text.length, one >>> 0, two >>> 0].map((sum) => sum.toString(36)).join(".");
}

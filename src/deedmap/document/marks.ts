import { listed } from "../lots/lotmodel";
import type { MapDoc, MapFile, MapMarks } from "../types";
import { LISTS, markOf, markOfPiece, monumentKey, piecesOf } from "./pieces";

/**
 * What a map held, as a short mark for each of its parts: its layers in their order, and its facts. It tells whose change
 * a part is as well as the map itself would, and hundreds of them can be kept.
 */
export const marksOf = ({ layers, ...facts }: MapDoc): MapMarks => [
  ...Object.entries(facts).flatMap(([name, fact]) => marked(factKey(name), markOf(fact))),
  ...listed(layers).flatMap((layer) => marked(layerKey(layer.id), markOf(layer))),
];

const marked = (key: string, mark: string | undefined): MapMarks => (mark === undefined ? [] : [[key, mark]]);

export const factKey = (name: string) => `fact ${name}`;
export const layerKey = (id: string) => `${LAYER}${id}`;
const LAYER = "layer ";

/** The map's layers in their order. */
export const layersIn = (marks: MapMarks): string[] => marks.map(([key]) => key).filter((key) => key.startsWith(LAYER));

/** Whether two maps hold the same. In which order their facts were written down doesn't count. */
export function isSame(one: MapMarks, other: MapMarks): boolean {
  const own = one.filter(isWhole);
  const others = new Map(other.filter(isWhole));
  if (own.length !== others.size || layersIn(one).join() !== layersIn(other).join()) return false;
  return own.every(([key, mark]) => others.get(key) === mark);
}

// Two people may change one layer: there each piece has a mark too. In a town's layer that would take too long.

const PIECE = "record ";
export const pieceKey = (layer: string, piece: string) => `${PIECE}${layer}\n${piece}`;
/** The ids of the monuments among these keys. */
export const monumentsIn = (keys: readonly string[]) =>
  keys.flatMap((key) => key.split(`\n${monumentKey("")}`)[1] ?? []);
const isWhole = ([key]: MapMarks[number]) => !key.startsWith(PIECE);
const MOST_RECORDS = 10_000;

/** The same, and the marks of its layers' pieces. */
export const allMarksOf = (doc: MapDoc): MapMarks => [
  ...marksOf(doc),
  ...listed(doc.layers)
    .filter((layer) => LISTS.every((list) => (layer[list]?.length ?? 0) <= MOST_RECORDS))
    .flatMap((layer) =>
      [...piecesOf(layer)].flatMap(([key, piece]) => marked(pieceKey(layer.id, key), markOfPiece(piece))),
    ),
];

/** All marks of a map that was sent, without the pieces that are as they were held. "" stands for one that is gone. */
export function sentMarks(marks: MapMarks, held: MapMarks): MapMarks {
  const before = new Map(held);
  const now = new Set(marks.map(([key]) => key));
  const gone = held.filter((one) => !isWhole(one) && !now.has(one[0])).map(([key]): MapMarks[number] => [key, ""]);
  return [...marks.filter((one) => isWhole(one) || before.get(one[0]) !== one[1]), ...gone];
}

/** How a part was while both had the same, and as we sent it since: marks, undefined where it wasn't there. */
export interface Known {
  held?: string;
  /** No answer told that it was stored. */
  sent: (string | undefined)[];
}

export type By = "us" | "them" | "both" | "nobody";

/** Who changed a part since both had the same. */
export function changedBy({ held, sent }: Known, now?: string, there?: string): By {
  if (now === there) return "nobody";
  if (there === held || sent.includes(there)) return "us";
  return now === held ? "them" : "both";
}

export type KnownParts = (key: string) => Known;

type Remembered = Pick<MapFile, "held" | "sent">;

/** Of a map's whole parts. */
export function knownParts({ held, sent }: Remembered): KnownParts {
  const before = new Map(held);
  const since = sent.map((marks) => new Map(marks));
  return (key) => ({ held: before.get(key), sent: since.map((marks) => marks.get(key)) });
}

/** Of the pieces of one layer; null where they aren't known. */
export function knownPieces({ held, sent }: Remembered, layer: string): KnownParts | null {
  const start = pieceKey(layer, "");
  const ofLayer = (marks: MapMarks | null) => new Map(marks?.filter(([key]) => key.startsWith(start)));
  const before = ofLayer(held);
  if (!before.size && held?.some(([key]) => key === layerKey(layer))) return null;
  const since = sent.map(ofLayer);
  return (piece) => {
    const was = before.get(start + piece);
    return { held: was, sent: since.map((marks) => (marks.get(start + piece) ?? was) || undefined) };
  };
}

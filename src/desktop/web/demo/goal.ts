import type { SourceKind } from "../../../agent/types";
import { isRecord } from "../../../base";
import { cut } from "../cut";
import type { Demo } from "../types";

const WORD = "[A-Za-z0-9]";
const short = (most: number, more = ""): RegExp => new RegExp(`^${WORD}[A-Za-z0-9 ./${more}-]{0,${most - 1}}$`);
const NUMBER = short(40);
const SOME = "[\\p{L}\\p{N}_ .,'&";

const VALUE: Record<string, RegExp> = {
  book: NUMBER,
  page: NUMBER,
  map: NUMBER,
  lot: NUMBER,
  instrument: short(60),
  parcel: short(60, ":"),
  docket: short(60, ":#"),
  name: new RegExp(`^\\p{L}${SOME}-]{0,99}$`, "u"),
  address: new RegExp(`^[\\p{L}\\p{N}]${SOME}#/-]{0,99}$`, "u"),
};

/** What can be looked up, and what says it. */
export const SHAPES: Record<string, readonly string[]> = {
  book_page: ["book", "page"],
  instrument: ["instrument"],
  name: ["name"],
  other: [],
  map_lot: ["map", "lot"],
  map: ["map"],
  parcel: ["parcel"],
  address: ["address"],
  docket: ["docket"],
};

const DEEDS = ["book_page", "instrument", "name", "other"];
const FACTS = ["map_lot", "parcel", "address", "name", "other"];

/** What each kind of source is searched for. */
export const KIND_SHAPES: ReadonlyMap<string, readonly string[]> = new Map(
  Object.entries({
    registry: DEEDS,
    plans: DEEDS,
    probate: ["docket", "name", "other"],
    tax_map: ["map", "map_lot", "address", "other"],
    assessor: FACTS,
    gis: FACTS,
    other: Object.keys(SHAPES),
  } satisfies Record<SourceKind, readonly string[]>),
);

/** What is looked up, by itself. */
export const valuesOf = ({ shape: _, ...values }: Demo["goal"]): string[] => Object.values(values);

/** What the owner looks up, tested field by field; null when it isn't one that the kind of source takes. */
export function goalOf(given: unknown, kind = "registry"): Demo["goal"] | null {
  if (!isRecord(given)) return null;
  const shape = String(given.shape);
  if (!Object.hasOwn(SHAPES, shape) || !KIND_SHAPES.get(kind)?.includes(shape)) return null;
  const goal: Demo["goal"] = { shape };
  for (const field of SHAPES[shape]!) {
    const value = String(given[field] ?? "")
      .replace(/\s+/g, " ")
      .trim();
    if (!VALUE[field]!.test(value)) return null;
    goal[field] = value;
  }
  const text = cut(given.text, 200);
  if (shape === "other" && !text) return null;
  return text ? { ...goal, text } : goal;
}

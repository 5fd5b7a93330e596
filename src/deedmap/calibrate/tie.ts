import { isRecord, recordOf } from "../../base";
import { rounded } from "../layers/placing/rounding";
import { listed } from "../lots/lotmodel";
import type { Feet, MapLayer, Placement, SheetTie } from "../types";
import { localToMap, sheetToMap } from "../view/transform";
import { halfTurn, numberOf } from "./numbers";
import type { SheetSize } from "./types";

/** A monument in its layer's own feet, and where its corner on the sheet lies on the map. */
export interface TiePair {
  local: Feet;
  map: Feet;
}

/** The layer's placement that brings its monuments nearest to their corners, and how far each still misses. */
export interface TieFit {
  e: number;
  n: number;
  /** Degrees clockwise. */
  rotation: number;
  misses: number[];
  rms: number;
}

type Placed = Required<Pick<Placement, "e" | "n" | "rotation" | "scale">>;

/** Square feet under which the corners say nothing of a direction: all stand at one point. */
const NO_SPREAD = 1e-6;

/** Changes the layers in place. The agent's tools write the same fields, and take a tie made here as made by them. */
export function followSheet(layers: readonly MapLayer[], sheet: MapLayer, { w, h }: SheetSize, now?: string) {
  const moved: { layer: string; rms: number }[] = [];
  const missed: string[] = [];
  if (!sheet.locked || !isRecord(sheet.placement) || !(w > 0 && h > 0)) return { moved, missed };
  const at = placedAt(sheet.placement);
  for (const layer of layers) {
    const { tie } = layer;
    if (!tie || !isTied(layer, sheet) || isSamePlace(tie.sheet_placement, at)) continue;
    const corners = usableCorners(layer, tie);
    const pairs = corners.map(({ local, on }) => ({ local, map: sheetToMap(at, { w, h }, ...on) }));
    const fit = tieFit(pairs, tie.rotation_from === "given" ? givenTurn(layer, tie) : null);
    if (!fit) {
      missed.push(layer.id);
      continue;
    }
    const { e, n, rotation, misses } = fit;
    layer.placement = { ...layer.placement, e: rounded(e), n: rounded(n), rotation: rounded(halfTurn(rotation)) };
    for (const [i, { corner }] of corners.entries()) corner.miss = rounded(misses[i]!);
    tie.rms = rounded(fit.rms);
    tie.sheet_placement = { e: rounded(at.e), n: rounded(at.n), rotation: rounded(at.rotation), scale: at.scale };
    tie.followed_at = now ?? new Date().toISOString();
    moved.push({ layer: layer.id, rms: tie.rms });
  }
  return { moved, missed };
}

/**
 * Least squares, by a turn and a shift or, where the turn is given, a shift alone: deeds' lengths are never scaled. Null
 * where the pairs don't settle it.
 */
export function tieFit(pairs: readonly TiePair[], given?: number | null): TieFit | null {
  const rotation = given ?? fittedTurn(pairs);
  if (rotation === null || !pairs.length) return null;
  const turned = pairs.map(({ local: [u, v] }) => localToMap({ rotation }, u, v));
  const [e, n] = meanOf(pairs.map(({ map }, i) => [map[0] - turned[i]![0], map[1] - turned[i]![1]]));
  const misses = pairs.map(({ map }, i) => Math.hypot(e + turned[i]![0] - map[0], n + turned[i]![1] - map[1]));
  const rms = Math.sqrt(misses.reduce((sum, miss) => sum + miss * miss, 0) / misses.length);
  return { e, n, rotation, misses, rms };
}

function fittedTurn(pairs: readonly TiePair[]): number | null {
  const [u, v] = meanOf(pairs.map(({ local }) => local));
  const [e, n] = meanOf(pairs.map(({ map }) => map));
  let along = 0;
  let across = 0;
  for (const { local, map } of pairs) {
    const [x, y, X, Y] = [local[0] - u, local[1] - v, map[0] - e, map[1] - n];
    along += x * X + y * Y;
    across += y * X - x * Y;
  }
  const settles = pairs.length > 1 && Math.hypot(along, across) > NO_SPREAD;
  return settles ? (Math.atan2(across, along) * 180) / Math.PI : null;
}

const meanOf = (points: readonly Feet[]): Feet => [
  points.reduce((sum, [e]) => sum + e, 0) / points.length,
  points.reduce((sum, [, n]) => sum + n, 0) / points.length,
];

/** Lots placed by hand, or by coordinates, stay where they are. */
export const isTied = ({ type, tie, placed_by }: MapLayer, { id }: MapLayer): boolean =>
  type === "lots" && isRecord(tie) && String(tie.sheet) === String(id) && placed_by !== "hand" && placed_by !== "crs";

const placedAt = ({ e, n, rotation, scale }: Record<string, unknown>): Placed => ({
  e: Number(e) || 0,
  n: Number(n) || 0,
  rotation: Number(rotation) || 0,
  scale: Number(scale) || 1,
});

function isSamePlace(tiedAt: unknown, now: Placed): boolean {
  if (!isRecord(tiedAt)) return false;
  const { e, n, rotation, scale } = placedAt(tiedAt);
  return (
    Math.abs(e - now.e) <= 0.01 &&
    Math.abs(n - now.n) <= 0.01 &&
    Math.abs(halfTurn(rotation - now.rotation)) <= 0.001 &&
    Math.abs(scale / now.scale - 1) <= 1e-6
  );
}

const givenTurn = ({ placement }: MapLayer, { rotation }: SheetTie): number =>
  Number.isFinite(rotation) ? rotation! : Number(placement?.rotation) || 0;

/** Those that have a point on the sheet and a monument that still stands. */
function usableCorners({ monuments }: MapLayer, { corners }: SheetTie) {
  const places = new Map(listed(monuments).map(({ id, at }) => [String(id), pointOf(at)]));
  return (Array.isArray(corners) ? corners : []).flatMap((corner) => {
    const { mon, at } = recordOf(corner);
    const on = pointOf(at);
    const local = places.get(String(mon));
    return on && local ? [{ corner, on, local }] : [];
  });
}

function pointOf(at: unknown): [number, number] | null {
  if (!Array.isArray(at) || at.length < 2) return null;
  const [a, b] = [numberOf(at[0]), numberOf(at[1])];
  return Number.isFinite(a) && Number.isFinite(b) ? [a, b] : null;
}

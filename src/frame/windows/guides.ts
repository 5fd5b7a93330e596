import { type Rect, SIDES, type Side, type WindowId } from "../layout";
import { EDGE_SHARE } from "./docking";

const EDGE_BAND = 96;
const RING_MIN = 90;
const RING_MAX = 170;
const RING_FRAC = 0.42;
const SWAP_R = 34;
const PAD_STEP = 56;
/** From a guide's centre to where a pointer still counts as on it: half its 44 px and 8 more. */
const REACH = 30;

/** A place where the moving window can dock. */
export interface Guide {
  kind: "root" | "edge" | "side" | "swap";
  side: Side | "center";
  /** The window it docks beside or swaps with. */
  target: WindowId | null;
  x: number;
  y: number;
  /** The room it will take. */
  preview: Rect;
  label: string;
}

export interface Guides {
  area: Rect;
  /** How deep the bands along the area's edges are. */
  band: { across: number; down: number };
  ring: { x: number; y: number; r: number } | null;
  /** In the order in which they are tried. */
  all: Guide[];
}

/** The first docked window under the point, besides the moving one. */
export function windowUnder(windows: ReadonlyMap<WindowId, Rect>, moving: WindowId, x: number, y: number) {
  for (const [id, rect] of windows) {
    const isInside = x >= rect.x && x <= rect.x + rect.w && y >= rect.y && y <= rect.y + rect.h;
    if (id !== moving && isInside) return id;
  }
  return null;
}

/** The guides while the pointer is over a window (or over none). */
export function guidesFor(
  area: Rect,
  windows: ReadonlyMap<WindowId, Rect>,
  moving: WindowId,
  over: { id: WindowId; title: string } | null,
): Guides {
  const band = { across: Math.min(EDGE_BAND, area.w / 5), down: Math.min(EDGE_BAND, area.h / 5) };
  const isAlone = ![...windows.keys()].some((id) => id !== moving);
  if (isAlone) {
    const ring = ringOf(area);
    const root: Guide = { kind: "root", side: "center", target: null, ...ring, preview: area, label: "Dock here" };
    return { area, band, ring, all: [root] };
  }

  const all = SIDES.map((side) => edgeGuide(area, band, side));
  const rect = over && windows.get(over.id);
  if (!over || !rect) return { area, band, ring: null, all };
  const ring = ringOf(rect);
  all.push(...SIDES.map((side) => sideGuide(rect, ring, over, side)), {
    kind: "swap",
    side: "center",
    target: over.id,
    ...ring,
    preview: rect,
    label: `Swap with ${over.title}`,
  });
  return { area, band, ring, all };
}

/** The guide a pointer means: the drawn ones, then the bands along the edges, then the compass around the middle. */
export function guideAt({ area, band, ring, all }: Guides, x: number, y: number): Guide | null {
  const drawn = all.find((guide) => Math.abs(x - guide.x) <= REACH && Math.abs(y - guide.y) <= REACH);
  if (drawn) return drawn;

  const root = all.find(({ kind }) => kind === "root");
  const depths = {
    left: (x - area.x) / band.across,
    right: (area.x + area.w - x) / band.across,
    top: (y - area.y) / band.down,
    bottom: (area.y + area.h - y) / band.down,
  };
  const nearest = SIDES.reduce((best, side) => (depths[side] < depths[best] ? side : best));
  if (depths[nearest] < 1) return root ?? all.find(({ kind, side }) => kind === "edge" && side === nearest)!;

  if (!ring) return null;
  const dx = x - ring.x;
  const dy = y - ring.y;
  const distance = Math.hypot(dx, dy);
  if (distance > ring.r) return null;
  if (root) return root;
  if (distance <= SWAP_R) return all.find(({ kind }) => kind === "swap")!;
  const across = dx < 0 ? "left" : "right";
  const down = dy < 0 ? "top" : "bottom";
  const way = Math.abs(dx) >= Math.abs(dy) ? across : down;
  return all.find(({ kind, side }) => kind === "side" && side === way)!;
}

function ringOf({ x, y, w, h }: Rect): { x: number; y: number; r: number } {
  const r = Math.min(Math.max(RING_FRAC * Math.min(w, h), RING_MIN), RING_MAX);
  return { x: x + w / 2, y: y + h / 2, r };
}

function edgeGuide(area: Rect, { across, down }: Guides["band"], side: Side): Guide {
  const middle = { x: area.x + area.w / 2, y: area.y + area.h / 2 };
  const point = {
    left: { ...middle, x: area.x + across / 2 },
    right: { ...middle, x: area.x + area.w - across / 2 },
    top: { ...middle, y: area.y + down / 2 },
    bottom: { ...middle, y: area.y + area.h - down / 2 },
  }[side];
  const name = { left: "left side", right: "right side", top: "top", bottom: "bottom" }[side];
  const preview = partAlong(area, side, EDGE_SHARE);
  return { kind: "edge", side, target: null, ...point, preview, label: `Dock along the ${name}` };
}

function sideGuide(
  rect: Rect,
  { x, y }: { x: number; y: number },
  over: { id: WindowId; title: string },
  side: Side,
): Guide {
  const dx = { left: -PAD_STEP, right: PAD_STEP, top: 0, bottom: 0 }[side];
  const dy = { left: 0, right: 0, top: -PAD_STEP, bottom: PAD_STEP }[side];
  const where = { left: "left of", right: "right of", top: "above", bottom: "below" }[side];
  return {
    kind: "side",
    side,
    target: over.id,
    x: x + dx,
    y: y + dy,
    preview: partAlong(rect, side, 0.5),
    label: `Dock ${where} ${over.title}`,
  };
}

function partAlong({ x, y, w, h }: Rect, side: Side, share: number): Rect {
  if (side === "left" || side === "right") return { x: side === "left" ? x : x + w * (1 - share), y, w: w * share, h };
  return { x, y: side === "top" ? y : y + h * (1 - share), w, h: h * share };
}

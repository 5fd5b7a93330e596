import { isRecord, recordOf } from "../../base";
import type { Rect } from "./rectangles";
import {
  clean,
  type HomePlace,
  type LayoutSplit,
  mirror,
  numberOf,
  SIDES,
  type Side,
  type Tree,
  type WindowId,
} from "./tree";

/** Every window's place, as it is kept from one start to the next. */
export interface Layout {
  tree: Tree | null;
  home: Record<WindowId, HomePlace>;
  closed: Record<WindowId, "docked">;
  /** Windows in windows of their own, each at its place on the screen. */
  popped: Record<WindowId, Rect>;
  /** Where each window's window of its own last was. */
  lastPop: Record<WindowId, Rect>;
  /** What Hide all set aside for Show all: a record from a file, read with care when it is used. */
  hidden?: { tree: unknown; home: Record<string, unknown>; float?: unknown };
  /** For a window that docked beside others, those whose room it took: they have it back when it goes. */
  _lenders?: Record<WindowId, WindowId[]>;
  /** Windows that an older layout had floating: they dock in their home places. */
  _floated?: WindowId[];
}

/** What the layout needs to know of a window. */
interface WindowPlan {
  id: WindowId;
  startClosed?: boolean;
}

/** The map as wide as the workspace is tall, the document and the Chain of Title stacked beside it. */
const defaultTree = (): LayoutSplit => ({
  dir: "row",
  kids: ["map", { dir: "col", kids: ["doc", "chain"], sizes: null }],
  sizes: null,
  square: true,
});

/** A layout from the settings or a preset, whatever it holds: what can't be used is dropped or replaced. */
export function read(saved: unknown, windows: readonly WindowPlan[], byDefault?: unknown): Layout {
  if (!isRecord(saved)) return freshLayout(windows, byDefault);
  const closed = recordOf(saved.closed);
  const popped = recordOf(saved.popped);
  const floating = recordOf(saved.float);
  const lastPop = recordOf(saved.lastPop);
  const slots = saved.tree === undefined && isRecord(saved.slots) ? saved.slots : null;
  const named = new Set([...namesIn(saved.tree), ...Object.values(slots ?? {})]);

  const layout: Layout = { tree: null, home: {}, closed: {}, popped: {}, lastPop: {}, _floated: [] };
  for (const { id, startClosed } of windows) {
    const isSettled = closed[id] !== undefined;
    // Windows in windows of their own come back closed: only a preset opens them there again.
    if (closed[id] === "docked" || closed[id] === "float" || id in popped) layout.closed[id] = "docked";

    const place = rectOf(popped[id]) ?? rectOf(lastPop[id]);
    if (place) layout.lastPop[id] = place;
    const isFloated = !isSettled && rectOf(floating[id]) !== null;
    if (isFloated) layout._floated!.push(id);
    const home = homePlaceOf(recordOf(saved.home)[id], windows);
    if (home) layout.home[id] = home;

    const isNewer = !isSettled && !isFloated && !home && !named.has(id);
    if (startClosed && isNewer) layout.closed[id] = "docked";
  }

  const usable = openIn(layout, windows);
  if (slots) layout.tree = classicTree(saved, slots, usable);
  else if (saved.tree !== undefined && saved.tree !== null)
    layout.tree = clean(saved.tree, usable) ?? clean(defaultTree(), usable);

  if (isRecord(saved.hidden)) {
    const { tree = null, home, float } = saved.hidden;
    layout.hidden = { tree, home: recordOf(home), ...(float === undefined ? {} : { float }) };
  }
  return layout;
}

/** The layout of a first start and of Reset layout. */
export function freshLayout(windows: readonly WindowPlan[], byDefault?: unknown): Layout {
  const given = recordOf(byDefault);
  const closed = recordOf(given.closed);
  const home = recordOf(given.home);
  const named = new Set(namesIn(given.tree));

  const layout: Layout = { tree: null, home: {}, closed: {}, popped: {}, lastPop: {} };
  for (const { id, startClosed } of windows) {
    if ((startClosed && !named.has(id)) || id in closed) layout.closed[id] = "docked";
    const place = homePlaceOf(home[id], windows);
    if (place) layout.home[id] = place;
  }
  const usable = openIn(layout, windows);
  layout.tree = clean(given.tree, usable) ?? clean(defaultTree(), usable);
  return layout;
}

/** A home place from a file, less the windows this copy doesn't have. */
export function homePlaceOf(saved: unknown, windows: readonly WindowPlan[]): HomePlace | null {
  if (!isRecord(saved) || !Array.isArray(saved.set)) return null;
  const { set, side, share } = saved;
  if (!SIDES.includes(side as Side) || typeof share !== "number" || !Number.isFinite(share)) return null;
  return {
    set: set.filter((id) => windows.some((window) => window.id === id)),
    side: side as Side,
    share: Math.min(Math.max(share, 0.05), 0.95),
  };
}

/** A rectangle in whole pixels, or null for anything else. */
export function rectOf(saved: unknown): Rect | null {
  if (!isRecord(saved)) return null;
  const [x, y, w, h] = [saved.x, saved.y, saved.w, saved.h].map((value) => Math.round(numberOf(value)));
  return [x, y, w, h].every(Number.isFinite) ? { x: x!, y: y!, w: w!, h: h! } : null;
}

/** A deep copy without the working values, whose keys begin with "_". */
export function plain<T>(value: T): T {
  if (Array.isArray(value)) return value.map(plain) as T;
  if (!isRecord(value)) return value;
  const kept = Object.entries(value).filter(([key]) => !key.startsWith("_"));
  return Object.fromEntries(kept.map(([key, inner]) => [key, plain(inner)])) as T;
}

const openIn = ({ closed }: Layout, windows: readonly WindowPlan[]): WindowId[] =>
  windows.map(({ id }) => id).filter((id) => !(id in closed));

/** Every text that stands where a window could. */
function namesIn(tree: unknown): unknown[] {
  if (isRecord(tree) && Array.isArray(tree.kids)) return tree.kids.flatMap(namesIn);
  return typeof tree === "string" ? [tree] : [];
}

/** The layout from before windows docked freely: one big window, two stacked beside it. */
function classicTree(saved: Record<string, unknown>, slots: Record<string, unknown>, usable: WindowId[]): Tree | null {
  const isClassic = (saved.dock ?? "classic") === "classic";
  const windows = isClassic
    ? [slots.big, slots.top, slots.bottom]
    : Object.values(slots).filter((id) => typeof id === "string");
  const sizes = recordOf(recordOf(saved.sizes).classic);

  function sizesOf(key: string, first: unknown, least: number): unknown {
    if (!isClassic) return null;
    if (Array.isArray(sizes[key])) return sizes[key];
    return typeof first === "number" && first > least && first < 1 - least ? [first, 1 - first] : null;
  }

  const columns = sizesOf("", saved.x, 0);
  const rows = sizesOf("/1", saved.y, 0.05);
  const tree = clean(
    {
      dir: "row",
      kids: [windows[0], { dir: "col", kids: [windows[1], windows[2]], sizes: rows }],
      sizes: columns,
      square: !columns,
    },
    usable,
  );
  return tree && saved.mirror ? mirror(tree) : tree;
}

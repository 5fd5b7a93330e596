import type { DesktopBridge, Display } from "../../../base/types";
import type { LayoutSnapshot, Rect, Tree, WindowId } from "../../../frame/types";

/** The screens there are now, as the desktop app says them. A browser knows none. */
export type Screens = Awaited<ReturnType<NonNullable<DesktopBridge["displays"]>>> | null;

export interface BuiltIn {
  key: "standard" | "two" | "mapdoc" | "research";
  name: string;
  hint: string;
}

export const BUILT_IN: readonly BuiltIn[] = [
  {
    key: "standard",
    name: "Standard",
    hint: "DeedMap tall on the left, the document and the Chain of Title stacked on the right",
  },
  {
    key: "two",
    name: "Two monitors",
    hint: "DeedMap fills this window, and the document, Title Flow and the Chain of Title share the other monitor (docked here when there's only one)",
  },
  { key: "mapdoc", name: "Map and document", hint: "DeedMap and the document side by side; the others closed" },
  {
    key: "research",
    name: "Title research",
    hint: "The document on the left, Title Flow and the Chain of Title stacked on the right; DeedMap closed",
  },
];

const column = (kids: Tree[], sizes: number[] | null = null): Tree => ({ dir: "col", kids, sizes });
const row = (kids: Tree[], sizes: number[]): Tree => ({ dir: "row", kids, sizes });
/** The first is as wide as the workspace is tall. */
const square = (kids: Tree[]): Tree => ({ dir: "row", kids, sizes: null, square: true });

type BuiltInLayout = Pick<LayoutSnapshot, "tree" | "closed"> & Partial<Pick<LayoutSnapshot, "popped">>;

/** `waiting` are the windows that somebody has to ask for: no layout opens them. `other` is a second monitor. */
export function builtInLayout(
  key: BuiltIn["key"],
  waiting: readonly WindowId[],
  other: Display | null = null,
): BuiltInLayout {
  const layout = (tree: Tree, ...closed: WindowId[]): BuiltInLayout => ({
    tree,
    closed: Object.fromEntries([...closed, ...waiting].map((id) => [id, "docked"])),
  });
  if (key === "standard") return layout(square(["map", column(["doc", "chain"])]), "flow");
  if (key === "mapdoc") return layout(row(["map", "doc"], [0.5, 0.5]), "chain", "flow");
  if (key === "research") return layout(row(["doc", column(["flow", "chain"], [0.6, 0.4])], [0.5, 0.5]), "map");
  if (!other) return layout(square(["map", column(["doc", "flow", "chain"])]));
  return { ...layout("map"), popped: sharing(other.workArea) };
}

/** The document on one half of the monitor, Title Flow over the Chain of Title on the other. */
function sharing({ x, y, width, height }: Display["workArea"]): Record<WindowId, Rect> {
  const half = Math.round(width / 2);
  const top = Math.round(height * 0.6);
  return {
    doc: { x, y, w: half, h: height },
    flow: { x: x + half, y, w: width - half, h: top },
    chain: { x: x + half, y: y + top, w: width - half, h: height - top },
  };
}

/** The first monitor that this window isn't on. */
export const otherScreen = (screens: Screens): Display | null =>
  screens?.displays.find(({ id }) => id !== screens.current) ?? null;

/** A window there could be taken hold of by its title bar. */
export const isInReach = (screens: Screens, { x, y, w }: Rect): boolean =>
  !screens ||
  screens.displays.some(({ workArea: area }) => {
    const isBeside = x < area.x + area.width - 60 && x + w > area.x + 60;
    return isBeside && y >= area.y - 20 && y < area.y + area.height - 40;
  });

import type { LayoutSplit, Tree, WindowId } from "./tree";
import { normalised } from "./tree";

const MIN_W = 220;
const MIN_H = 120;
/** The least width of a square first part, as room allows, and the room it leaves each part beside it. */
const SQUARE_MIN = 260;
const SIDE_MIN = 280;

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The room between two parts of a split, as it was laid out. */
export interface Gap {
  split: LayoutSplit;
  /** The part before it. */
  index: number;
  /** Between parts side by side. */
  isRow: boolean;
  /** Where it starts, along the split. */
  at: number;
  rect: Rect;
  sizes: number[];
  /** What the split's parts share: its length less its gaps. */
  room: number;
}

export interface Placed {
  windows: Map<WindowId, Rect>;
  gaps: Gap[];
}

/** Where every window and gap of the tree comes to lie. Each split notes its parts' pixels for later changes. */
export function layoutTree(tree: Tree | null, area: Rect, gap: number): Placed {
  const placed: Placed = { windows: new Map(), gaps: [] };

  function place(part: Tree, rect: Rect): void {
    if (typeof part === "string") {
      placed.windows.set(part, rect);
      return;
    }
    const isRow = part.dir === "row";
    const room = Math.max(0, (isRow ? rect.w : rect.h) - gap * (part.kids.length - 1));
    const sizes = partSizes(part, room, rect.h);
    part._px = sizes;
    let at = isRow ? rect.x : rect.y;
    part.kids.forEach((kid, index) => {
      const size = sizes[index]!;
      place(kid, isRow ? { ...rect, x: at, w: size } : { ...rect, y: at, h: size });
      at += size;
      if (index === part.kids.length - 1) return;
      placed.gaps.push({ split: part, index, isRow, at, rect, sizes: [...sizes], room });
      at += gap;
    });
  }

  if (tree !== null) place(tree, area);
  return placed;
}

/** The parts' whole pixels along a split, which sum to its room. `height` is the split's own, for the square rule. */
export function partSizes({ dir, kids, sizes, square }: LayoutSplit, room: number, height: number): number[] {
  const count = kids.length;
  const least = Math.min(dir === "row" ? MIN_W : MIN_H, room / count);

  if (sizes?.length !== count && square && dir === "row" && count > 1) {
    const first = Math.max(
      Math.min(SQUARE_MIN, room - least * (count - 1)),
      Math.min(height, room - SIDE_MIN * (count - 1)),
    );
    return wholePixels([first, ...Array<number>(count - 1).fill((room - first) / (count - 1))], room);
  }

  let parts = normalised(sizes?.length === count ? sizes : kids.map(() => 1)).map((size) => size * room);
  // Growing the small parts may take others below the minimum in their turn.
  for (let pass = 0; pass < 3; pass++) {
    const lacking = parts.reduce((sum, part) => sum + Math.max(0, least - part), 0);
    if (lacking <= 0.5) break;
    const spare = parts.reduce((sum, part) => sum + Math.max(0, part - least), 0);
    parts = parts.map((part) => (part < least ? least : part - (lacking * (part - least)) / Math.max(spare, 1)));
  }
  return wholePixels(parts, room);
}

/** The last part takes what rounding left over. */
function wholePixels(parts: readonly number[], room: number): number[] {
  const whole = parts.map(Math.round);
  const sum = whole.reduce((total, part) => total + part, 0);
  whole[whole.length - 1]! += Math.round(room) - sum;
  return whole;
}

/**
 * The split's sizes once a gap starts at a position: only the two parts beside it change. Null where the split has no
 * room to share.
 */
export function sizesWithGapAt(
  { index, isRow, rect, sizes, room }: Gap,
  position: number,
  gap: number,
): number[] | null {
  const start = sizes.slice(0, index).reduce((at, size) => at + size + gap, isRow ? rect.x : rect.y);
  const pair = sizes[index]! + sizes[index + 1]!;
  const least = Math.min(isRow ? MIN_W : MIN_H, pair / 2);
  const first = Math.min(Math.max(position - start, least), pair - least);
  const next = sizes.with(index, first).with(index + 1, pair - first);
  const shares = next.map((size) => Math.round((size / room) * 1e5) / 1e5);
  return shares.every((share) => share > 0 && Number.isFinite(share)) ? shares : null;
}

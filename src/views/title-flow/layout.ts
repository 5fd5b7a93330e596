/** Where each sheet lies: a bracket with the newest sheets at the top, every corner on a dot of the field. */
/** Between sheets side by side. */
export const GAP_X = 72;
/** Between a sheet and those above it: the joins run there. */
export const GAP_Y = 64;
export const MARGIN = 48;
/** The side of a square of the field's dots. */
export const GRID = 18;
const DOT = GRID / 2;

/** Sheets moved by hand, each by so many pixels from its place in the bracket. */
export type Offsets = ReadonlyMap<string, readonly [dx: number, dy: number]>;

export interface SheetBox {
  id: string;
  w: number;
  h: number;
  below: string | null;
  /** The lot that carries on first, then the lots split off. */
  above: readonly string[];
}

export interface Placed {
  x: number;
  y: number;
  /** Its place in the bracket, before it was moved by hand. */
  ax: number;
  ay: number;
}

export interface Bracket {
  places: Map<string, Placed>;
  shift: Point;
}

export interface Point {
  x: number;
  y: number;
}

/** The nearest dot; dots stand in the middle of their squares. */
export const snap = (v: number): number => DOT + GRID * Math.round((v - DOT) / GRID);

/** `boxes` come in tree order, each sheet before those above it: a long title would be too deep for recursion. */
export function bracket(boxes: readonly SheetBox[], moved: Offsets = new Map()): Bracket {
  const corners = cornersOf(boxes);
  const atHand = boxes.map(({ id }) => {
    const { x, y } = corners.get(id)!;
    const [dx, dy] = moved.get(id) ?? [0, 0];
    return { x: x + dx, y: y + dy };
  });
  // Whole squares, so that the dots under the sheets stay where they were.
  const shift = { x: squaresTo(atHand.map(({ x }) => x)), y: squaresTo(atHand.map(({ y }) => y)) };
  const places = new Map<string, Placed>();
  for (const { id } of boxes) {
    const corner = corners.get(id)!;
    const ax = snap(corner.x + shift.x);
    const ay = snap(corner.y + shift.y);
    const offset = moved.get(id);
    places.set(id, offset ? { ax, ay, x: snap(ax + offset[0]), y: snap(ay + offset[1]) } : { ax, ay, x: ax, y: ay });
  }
  return { places, shift };
}

function squaresTo(edges: readonly number[]): number {
  const least = edges.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  return GRID * Math.ceil((MARGIN - least) / GRID) + 0; // never -0
}

function cornersOf(boxes: readonly SheetBox[]): Map<string, Point> {
  const boxOf = new Map(boxes.map((box) => [box.id, box]));
  const aboveOf = (box: SheetBox) => box.above.flatMap((id) => boxOf.get(id) ?? []);
  const column = new Map<SheetBox, number>();
  const tree = new Map<SheetBox, number>();
  for (const box of boxes.toReversed()) {
    const above = aboveOf(box);
    const widths = above.reduce((sum, one) => sum + column.get(one)! + GAP_X, -GAP_X);
    const tallest = above.reduce((most, one) => Math.max(most, tree.get(one)!), 0);
    column.set(box, Math.max(box.w, widths));
    tree.set(box, box.h + (above.length > 0 ? GAP_Y + tallest : 0));
  }

  const corners = new Map<string, Point>();
  /** Sets sheets side by side on one bottom line. */
  const row = (sheets: readonly SheetBox[], left: number, bottom: number) => {
    let x = left;
    for (const sheet of sheets) {
      corners.set(sheet.id, { x, y: bottom - sheet.h });
      x += column.get(sheet)! + GAP_X;
    }
  };
  const roots = boxes.filter(({ below }) => below === null || !boxOf.has(below));
  row(
    roots,
    MARGIN,
    roots.reduce((most, root) => Math.max(most, tree.get(root)!), 0),
  );
  for (const box of boxes) {
    const { x, y } = corners.get(box.id)!;
    row(aboveOf(box), x, y - GAP_Y);
  }
  return corners;
}

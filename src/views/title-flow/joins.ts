/** The lines between sheets: where a lot carries on, splits, is held in shares or merges into another. */
import type { DrawnSheet } from "./context";
import { GAP_X, GAP_Y } from "./layout";

const TURN = 12;

export interface Join {
  kind: "carry" | "split" | "share" | "merge" | "share merge" | "dot";
  /** In straight pieces, where they may be dashed: of those alone a browser makes only the dashes in sight. */
  d: string[];
  isLit(inBranch: (sheet: DrawnSheet) => boolean): boolean;
}

/** A missing coordinate is the one of the point before. */
type Stop = readonly [x: number | null, y: number | null];

/** The whole pixel a sheet's spine stands on, so that a line from one sheet meets the next one's. */
export const spineIn = ({ graphW }: DrawnSheet): number => Math.round(graphW / 2);
export const spineX = (sheet: DrawnSheet): number => sheet.x + sheet.inset + sheet.graphLeft + spineIn(sheet);

export function joinsOf(sheets: readonly DrawnSheet[]): Join[] {
  const drawn = new Map(sheets.map((sheet) => [sheet.sh.id, sheet]));
  return sheets.flatMap((sheet) => {
    const { into } = sheet.sh;
    const taker = into && drawn.get(into.sheet);
    return [...joinsAbove(sheet), ...(taker ? [merge(sheet, taker, into.shares === true)] : [])];
  });
}

function joinsAbove(sheet: DrawnSheet): Join[] {
  const { above, y: top } = sheet;
  if (above.length === 0) return [];
  const sx = spineX(sheet);
  const bar = top - GAP_Y / 2;
  const trunk: Join = {
    kind: "carry",
    d: [`M${sx} ${bar}V${top}`],
    isLit: (inBranch) => inBranch(sheet) && above.some(inBranch),
  };
  const joins = above.map(
    (one): Join => ({
      kind: kindOf(sheet, one),
      d: joinPath(sheet, one, sx, bar),
      isLit: (inBranch) => inBranch(sheet) && inBranch(one),
    }),
  );
  const dot: Join = { kind: "dot", d: [circle(sx, bar, 4)], isLit: (inBranch) => inBranch(sheet) };
  return [trunk, ...joins, ...(above.length > 1 ? [dot] : [])];
}

function kindOf({ sh: { line } }: DrawnSheet, { sh }: DrawnSheet): Join["kind"] {
  if (sh.line !== line) return "split";
  return sh.share?.first ? "share" : "carry";
}

function joinPath(sheet: DrawnSheet, above: DrawnSheet, sx: number, bar: number): string[] {
  const cx = spineX(above);
  const foot = above.y + above.h;
  if (foot >= bar - 1) return [aroundBoth(sheet, above, sx, bar)];
  if (Math.abs(cx - sx) < 0.5) return [`M${cx} ${foot}V${sheet.y}`];
  const r = Math.min(TURN, Math.abs(cx - sx) / 2, bar - foot);
  const turned = cx + Math.sign(sx - cx) * r;
  return [`M${cx} ${foot}V${bar - r}`, `M${cx} ${bar - r}Q${cx} ${bar} ${turned} ${bar}`, `M${turned} ${bar}H${sx}`];
}

/** A sheet moved beside or below the one it joins: its line comes in over the top all the same. */
function aroundBoth(sheet: DrawnSheet, above: DrawnSheet, sx: number, bar: number): string {
  const cx = spineX(above);
  const lane =
    cx >= sx ? Math.max(sheet.x + sheet.w, above.x + above.w) + GAP_X / 2 : Math.min(sheet.x, above.x) - GAP_X / 2;
  return orthogonal([
    [cx, above.y + above.h],
    [null, above.y + above.h + GAP_Y / 3],
    [lane, null],
    [null, Math.min(bar, above.y - GAP_Y / 2)],
    [sx, null],
    [null, bar],
  ]);
}

function merge(sheet: DrawnSheet, taker: DrawnSheet, ofShares: boolean): Join {
  const [sx, tx] = [spineX(sheet), spineX(taker)];
  const lane = sx < tx ? taker.x - GAP_X / 2 : taker.x + taker.w + GAP_X / 2;
  const foot = taker.y + taker.h;
  const under = foot + GAP_Y / 6; // clear of the bar on which the taker joins the sheet below it
  const over = sheet.y - GAP_Y / 3;
  return {
    kind: ofShares ? "share merge" : "merge",
    d: [
      `M${sx} ${sheet.y}V${over}`,
      `M${sx} ${over}H${lane}`,
      `M${lane} ${over}V${under}`,
      `M${lane} ${under}H${tx}`,
      `M${tx} ${under}V${foot}`,
    ],
    isLit: (inBranch) => inBranch(sheet),
  };
}

const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0`;

/** A path along the axes with rounded corners. */
export function orthogonal(stops: readonly Stop[]): string {
  const points: [number, number][] = [];
  for (const [x, y] of stops) {
    const before = points.at(-1);
    points.push([x ?? before![0], y ?? before![1]]);
  }
  return points.reduce((path, b, at) => {
    const [a, c] = [points[at - 1], points[at + 1]];
    if (!a) return `M${b.join(" ")}`;
    if (!c) return `${path}L${b.join(" ")}`;
    const [in_, out] = [distance(a, b), distance(b, c)];
    const r = Math.min(TURN, in_ / 2, out / 2);
    if (r < 0.5) return `${path}L${b.join(" ")}`;
    return `${path}L${towards(b, a, r / in_)}Q${b.join(" ")} ${towards(b, c, r / out)}`;
  }, "");
}

const distance = (a: [number, number], b: [number, number]) => Math.hypot(b[0] - a[0], b[1] - a[1]);
const towards = (from: [number, number], to: [number, number], part: number) =>
  `${from[0] + (to[0] - from[0]) * part} ${from[1] + (to[1] - from[1]) * part}`;

/** The line down a sheet: its owners hang on it, its deeds are dots, and it breaks where a grantor's name does. */
import { svg } from "../../base";
import type { DrawnRow, DrawnSheet, Flow } from "./context";
import { spineIn } from "./joins";
import { gapHit } from "./note";
import { isNamed } from "./reading";
import type { DeedWords } from "./words";

/** The rule under an owner's name runs so far above the row's lower edge. */
const NAME_LINE = 4.5;

export function drawSpine(flow: Flow, sheet: DrawnSheet): void {
  const { sh, rows, graphLeft, graphW, inset, h, el } = sheet;
  const x = spineIn(sheet);
  const ends = spineEnds(sheet);
  const nodes: SVGElement[] = [];
  if (ends) {
    const cap = sh.ended ? `M${x - 5} ${ends.top}h10` : "";
    sheet.spine = svg("path", { class: "tf-spine", d: cap + spineLine(sheet, x, 0) });
    nodes.push(sheet.spine);
    for (const one of breaksOf(sheet)) nodes.push(...gap(flow, one, `M${x} ${one.from}V${one.to}`));
    for (const row of rows) if (row.words.type === "deed") nodes.push(...deedDot(flow, row, row.words, x));
  }
  sheet.svg = svg("svg", { class: "tf-graph", width: graphW, height: h - 2 * inset }, ...nodes);
  sheet.svg.style.left = `${graphLeft}px`;
  el.append(sheet.svg);
}

/** Null on a sheet without an owner. */
function spineEnds(sheet: DrawnSheet): { top: number; bottom: number } | null {
  const { sh, rows, headH, h, inset } = sheet;
  const first = rows.find(({ r }) => r.type === "owner");
  const last = rows.at(-1);
  if (!first || !last) return null;
  const end = last.r.type === "owner" ? nameLine(last) : middle(last);
  return {
    top: sheet.above.length > 0 || sh.into ? headH : nameLine(first),
    bottom: sheet.below || sh.merged.length > 0 ? h - inset : end,
  };
}

/** The line itself, from `y` on, open where a grantor's name breaks the chain. */
export function spineLine(sheet: DrawnSheet, x: number, y: number): string {
  const ends = spineEnds(sheet);
  if (!ends) return "";
  const breaks = breaksOf(sheet).map(({ from, to }) => `V${y + from}M${x} ${y + to}`);
  return `M${x} ${y + ends.top}${breaks.join("")}V${y + ends.bottom}`;
}

export interface Break {
  row: DrawnRow;
  isMild: boolean;
  from: number;
  to: number;
}

/** Where the deeds name a grantor otherwise than the owner before them. */
export function breaksOf({ rows }: DrawnSheet): Break[] {
  return rows.flatMap((row, at) => {
    const next = rows[at + 1];
    if (!next || !isNamed(row.r)) return [];
    return [{ row, isMild: row.r.level === "mild", from: nameLine(row), to: nameLine(next) }];
  });
}

const nameLine = ({ top, height }: DrawnRow) => top + height - NAME_LINE;
export const middle = ({ top, height }: DrawnRow): number => Math.floor(top + height / 2) + 0.5;

function gap(flow: Flow, { row, isMild }: Break, d: string): SVGElement[] {
  const hit = svg("path", { class: "tf-gap-hit", d });
  gapHit(flow, hit, row);
  return [svg("path", { class: isMild ? "tf-gap mild" : "tf-gap", d }), hit];
}

function deedDot(flow: Flow, row: DrawnRow, { status, hasDocument }: DeedWords, cx: number): SVGElement[] {
  const cy = middle(row);
  const look = ["verified", "missing", "questioned"].includes(status) ? status : "unreviewed";
  row.dot = svg("circle", {
    class: `tf-dot ${look}${hasDocument ? " documented" : ""}`,
    cx,
    cy,
    r: hasDocument ? 5.5 : 4.5,
  });
  return [
    ...arrival(flow, row, cx, cy),
    row.dot,
    ...(hasDocument ? [svg("circle", { class: "tf-dot-mark", cx, cy, r: 1.8 })] : []),
  ];
}

/** Around a deed that just arrived. Taken away in time, or its animation would play each time the window shows. */
function arrival({ arrived }: Flow, { r }: DrawnRow, cx: number, cy: number): SVGElement[] {
  const left = (arrived.get(r.event!) ?? 0) - Date.now();
  if (left <= 0) return [];
  const ring = svg("circle", { class: "tf-arrived", cx, cy, r: 9 });
  setTimeout(() => ring.remove(), left);
  return [ring];
}

/** The line down a sheet: its owners hang on it, its deeds are dots, and it breaks where a grantor's name does. */
import { svg } from "../../base";
import type { DrawnRow, DrawnSheet, Flow } from "./context";
import { spineIn } from "./joins";
import { gapHit } from "./note";
import type { DeedWords } from "./words";

/** The rule under an owner's name runs so far above the row's lower edge. */
const NAME_LINE = 4.5;

export function drawSpine(flow: Flow, sheet: DrawnSheet): void {
  const { sh, rows, graphLeft, graphW, inset, h, el } = sheet;
  const x = spineIn(sheet);
  const ends = spineEnds(sheet);
  const nodes: SVGElement[] = [];
  let spine = "";
  if (ends) {
    spine = sh.ended ? `M${x - 5} ${ends.top}h10M${x} ${ends.top}` : `M${x} ${ends.top}`;
    rows.forEach((row, at) => {
      const next = rows[at + 1];
      if (row.words.type === "deed") nodes.push(...deedDot(flow, row, row.words, x));
      else if (row.words.isNamed && next) {
        spine += `V${nameLine(row)}M${x} ${nameLine(next)}`;
        nodes.push(...gap(flow, row, `M${x} ${nameLine(row)}V${nameLine(next)}`));
      }
    });
    sheet.spine = svg("path", { class: "tf-spine", d: `${spine}V${ends.bottom}` });
    nodes.unshift(sheet.spine);
  }
  sheet.svg = svg("svg", { class: "tf-graph", width: graphW, height: h - 2 * inset }, ...nodes);
  sheet.svg.style.left = `${graphLeft}px`;
  el.append(sheet.svg);
}

/** Null on a sheet without an owner. */
export function spineEnds(sheet: DrawnSheet): { top: number; bottom: number } | null {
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

const nameLine = ({ top, height }: DrawnRow) => top + height - NAME_LINE;
export const middle = ({ top, height }: DrawnRow): number => Math.floor(top + height / 2) + 0.5;

/** Where the deed names its grantor otherwise than the owner before it. */
function gap(flow: Flow, row: DrawnRow, d: string): SVGElement[] {
  const isMild = "mild" in row.r && row.r.mild;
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
  const isNew = (flow.arrived.get(row.r.event!) ?? 0) > Date.now();
  return [
    ...(isNew ? [svg("circle", { class: "tf-arrived", cx, cy, r: 9 })] : []),
    row.dot,
    ...(hasDocument ? [svg("circle", { class: "tf-dot-mark", cx, cy, r: 1.8 })] : []),
  ];
}

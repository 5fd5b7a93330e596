/**
 * Sheets too small for words: hundreds are in sight then, so a few drawings show every spine with its breaks, and the
 * date, the open deed and who or what is lit on all of them.
 */
import { svg } from "../../base";
import type { OwnerNode } from "../../chain/types";
import type { DrawnRow, DrawnSheet, Flow } from "./context";
import { cutAt, edgeOf } from "./date-line";
import { spineX } from "./joins";
import { breaksOf, middle, spineLine } from "./spine";

/** What stays while the sheets do. */
export function farSpines(sheets: readonly DrawnSheet[]): SVGElement[] {
  return [
    svg("path", { class: "tf-far-spines", d: sheets.map(spine).join("") }),
    svg("path", { class: "tf-far-deeds", d: sheets.map(deeds).join("") }),
    svg("path", { class: "tf-far-breaks mild", d: sheets.map((sheet) => breaks(sheet, true)).join("") }),
    svg("path", { class: "tf-far-breaks", d: sheets.map((sheet) => breaks(sheet, false)).join("") }),
  ];
}

const spine = (sheet: DrawnSheet) => spineLine(sheet, spineX(sheet), sheet.y);

function breaks(sheet: DrawnSheet, mild: boolean): string {
  const found = breaksOf(sheet).filter(({ isMild }) => isMild === mild);
  return found.map(({ from, to }) => `M${spineX(sheet)} ${sheet.y + from}V${sheet.y + to}`).join("");
}

/** Strokes without a length, of which the round ends show. */
const deeds = (sheet: DrawnSheet): string =>
  sheet.rows.map((row) => (row.r.type === "deed" ? `M${spineX(sheet)} ${sheet.y + middle(row)}h0` : "")).join("");

export function newOverview(): SVGSVGElement {
  const kinds = ["tf-veils", "tf-date-lines", "tf-far-hover", "tf-far-pin", "tf-far-lit", "tf-far-open"];
  const layers = kinds.map((kind) => svg("path", { class: kind }));
  return svg("svg", { class: "tf-joins tf-overview", "aria-hidden": "true" }, ...layers);
}

export function paintOverview(flow: Flow, date: number | null): void {
  const { drawn, rows, selected, nodeHover, nodePin } = flow;
  let [dimmed, line] = ["", ""];
  for (const sheet of date === null ? [] : drawn) {
    const { x, y, w, headH } = sheet;
    const edge = edgeOf(sheet, cutAt(sheet, date!));
    dimmed += `M${x} ${y + headH}h${w}V${y + edge}h${-w}z`;
    line += `M${x} ${y + edge}h${w}`;
  }
  const lit = drawn.map((sheet) => (sheet.lit ? spine(sheet) : "")).join("");
  const open = selected === null ? null : rows.find(({ r }) => r.type === "deed" && r.event === selected);
  const mark = open ? `M${spineX(open.sheet)} ${open.sheet.y + middle(open)}h0` : "";
  [dimmed, line, owner(rows, nodeHover), owner(rows, nodePin), lit, mark].forEach((d, at) => {
    const layer = flow.parts.overview.children[at]!;
    if (layer.getAttribute("d") !== d) layer.setAttribute("d", d);
  });
}

/** An owner's every line, across its sheet. */
function owner(rows: readonly DrawnRow[], node: OwnerNode | null): string {
  if (node === null) return "";
  const lines = rows.filter(({ r }) => r.type === "owner" && r.node === node);
  return lines.map((row) => `M${row.sheet.x} ${row.sheet.y + middle(row)}h${row.sheet.w}`).join("");
}

/**
 * Sheets too small for words: hundreds are in sight then, so a few drawings show every spine, and the date, the open
 * deed and what is lit on all of them.
 */
import { svg } from "../../base";
import type { DrawnSheet, Flow } from "./context";
import { spineX } from "./joins";
import { cutAt, edgeOf } from "./paint";
import { middle, spineEnds } from "./spine";

/** What stays while the sheets do. */
export function farSpines(sheets: readonly DrawnSheet[]): SVGElement[] {
  return [
    svg("path", { class: "tf-far-spines", d: sheets.map(spine).join("") }),
    svg("path", { class: "tf-far-deeds", d: sheets.map(deeds).join("") }),
  ];
}

function spine(sheet: DrawnSheet): string {
  const ends = spineEnds(sheet);
  return ends ? `M${spineX(sheet)} ${sheet.y + ends.top}V${sheet.y + ends.bottom}` : "";
}

/** Strokes without a length, of which the round ends show. */
const deeds = (sheet: DrawnSheet): string =>
  sheet.rows.map((row) => (row.r.type === "deed" ? `M${spineX(sheet)} ${sheet.y + middle(row)}h0` : "")).join("");

export function newOverview(): SVGSVGElement {
  const layers = ["tf-veils", "tf-date-lines", "tf-far-lit", "tf-far-open"].map((kind) => svg("path", { class: kind }));
  return svg("svg", { class: "tf-joins tf-overview", "aria-hidden": "true" }, ...layers);
}

export function paintOverview({ parts: { overview }, drawn, rows, selected }: Flow, date: number | null): void {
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
  [dimmed, line, lit, mark].forEach((d, at) => {
    const layer = overview.children[at]!;
    if (layer.getAttribute("d") !== d) layer.setAttribute("d", d);
  });
}

/** Measures and places the sheets, and draws each one's spine and the joins between them. */
import type { EventNode } from "../../chain/types";
import { svg } from "../../frame";
import type { DrawnRow, DrawnSheet, Flow } from "./context";
import { openView, setView, showRow } from "./field";
import { joinsOf, spineIn } from "./joins";
import { bracket, MARGIN } from "./layout";
import { gapHit } from "./note";
import { paint, unpaint } from "./paint";
import { isNamed } from "./reading";

/** The rule under an owner's name runs so far above the row's lower edge. */
const NAME_LINE = 4.5;

export function layout(flow: Flow): void {
  const { drawn, parts } = flow;
  if (!flow.chain || drawn.length === 0) return;
  // The first question lays the page out, so what is to be measured must be ready by then.
  if (!flow.measured) prepareMeasuring(flow);
  flow.size = { w: parts.field.clientWidth, h: parts.field.clientHeight };
  if (flow.size.w === 0) return;
  if (flow.measured && gaugeSize(flow) !== flow.measured) prepareMeasuring(flow);
  if (!flow.measured) measureSheets(flow);
  const boxes = drawn.map(({ sh, w, h }) => ({ id: sh.id, below: sh.below, above: sh.above, w, h }));
  const { places, shift } = bracket(boxes, flow.moved);
  for (const sheet of drawn) placeAt(Object.assign(sheet, places.get(sheet.sh.id)!));

  const before = flow.laidOut ? flow.shift : null;
  flow.shift = shift;
  parts.arrange.hidden = !drawn.some(({ sh }) => flow.moved.has(sh.id));
  const edge = (far: (sheet: DrawnSheet) => number) =>
    MARGIN + drawn.reduce((most, sheet) => Math.max(most, far(sheet)), 0);
  flow.world = { w: edge(({ x, w }) => x + w), h: edge(({ y, h }) => y + h) };
  for (const layer of [parts.world, parts.merges, parts.links]) {
    layer.style.width = `${flow.world.w}px`;
    layer.style.height = `${flow.world.h}px`;
  }
  draw(flow);

  if (flow.laidOut) {
    // What was under the pointer stays there, whatever room the field needed at its edge.
    const { tx, ty, k } = flow.view;
    const [dx, dy] = before ? [before.x - shift.x, before.y - shift.y] : [0, 0];
    setView(flow, { tx: tx + dx * k, ty: ty + dy * k, k }, false);
  } else {
    flow.laidOut = true;
    openView(flow);
  }
  const { wanted } = flow;
  flow.wanted = null;
  if (wanted) showRow(flow, wanted.row, wanted.how);
}

/**
 * Every sheet is laid out once, in sight or not; then it keeps its size, and the browser need not look inside those out
 * of sight.
 */
function prepareMeasuring(flow: Flow): void {
  const { drawn, parts } = flow;
  flow.measured = "";
  parts.world.classList.add("tf-measuring");
  parts.field.classList.remove("tf-far"); // the next view puts it back
  for (const { el } of drawn) el.style.height = "";
}

function measureSheets(flow: Flow): void {
  const { drawn, parts } = flow;
  for (const sheet of drawn) measure(sheet);
  for (const { el, h, headH } of drawn) {
    el.style.height = `${h}px`;
    el.style.setProperty("--head-end", `${headH}px`);
  }
  parts.world.classList.remove("tf-measuring");
  flow.measured = gaugeSize(flow);
}

export const gaugeSize = ({ parts: { gauge } }: Flow): string => `${gauge.offsetWidth} ${gauge.offsetHeight}`;

function measure(sheet: DrawnSheet): void {
  const { el, colhead, rows } = sheet;
  const spine = colhead.children[2] as HTMLElement;
  sheet.w = el.offsetWidth;
  sheet.h = el.offsetHeight;
  sheet.inset = el.clientLeft;
  sheet.graphLeft = spine.offsetLeft;
  sheet.graphW = spine.offsetWidth;
  sheet.headH = colhead.offsetTop + colhead.offsetHeight;
  for (const row of rows) {
    row.top = row.el.offsetTop;
    row.height = row.el.offsetHeight;
  }
}

export function placeAt({ el, x, y }: DrawnSheet): void {
  el.style.left = `${x}px`;
  el.style.top = `${y}px`;
}

/** Draws what a new layout moves; a new date only repaints it. */
export function draw(flow: Flow): void {
  const byId = new Map(flow.drawn.map((sheet) => [sheet.sh.id, sheet]));
  for (const sheet of flow.drawn) {
    sheet.below = byId.get(sheet.sh.below ?? "") ?? null;
    sheet.above = sheet.sh.above.flatMap((id) => byId.get(id) ?? []);
  }
  for (const sheet of flow.drawn) drawSheet(flow, sheet);
  drawJoins(flow);
  paint(flow);
}

function drawSheet(flow: Flow, sheet: DrawnSheet): void {
  const { rows, graphLeft, graphW, inset, h } = sheet;
  unpaint(sheet);
  const x = spineIn(sheet);
  const nodes: SVGElement[] = [];
  const [top, bottom] = spineEnds(sheet);
  let spine = sheet.sh.ended ? `M${x - 5} ${top}h10M${x} ${top}` : `M${x} ${top}`;
  rows.forEach((row, at) => {
    const next = rows[at + 1];
    if (row.r.type === "deed") nodes.push(...deedDot(flow, row, x));
    else if (isNamed(row.r) && next) {
      spine += `V${nameLine(row)}M${x} ${nameLine(next)}`;
      nodes.push(...gap(flow, row, `M${x} ${nameLine(row)}V${nameLine(next)}`));
    }
  });
  sheet.spine = rows.length > 0 ? svg("path", { class: "tf-spine", d: `${spine}V${bottom}` }) : null;
  if (sheet.spine) nodes.unshift(sheet.spine);
  const drawing = svg("svg", { class: "tf-graph", width: graphW, height: h - 2 * inset }, ...nodes);
  drawing.style.left = `${graphLeft}px`;
  if (sheet.svg) sheet.svg.replaceWith(drawing);
  else sheet.el.append(drawing);
  sheet.svg = drawing;
  sheet.cut = -1;
}

function spineEnds({ sh, rows, above, below, headH, h, inset }: DrawnSheet): [top: number, bottom: number] {
  const first = rows.find(({ r }) => r.type === "owner");
  const last = rows.at(-1);
  if (!first || !last) return [0, 0];
  const top = above.length > 0 || sh.into ? headH : nameLine(first);
  const end = last.r.type === "owner" ? nameLine(last) : middle(last);
  return [top, below || sh.merged.length > 0 ? h - inset : end];
}

const nameLine = ({ top, height }: DrawnRow) => top + height - NAME_LINE;
const middle = ({ top, height }: DrawnRow) => Math.floor(top + height / 2) + 0.5;

/** Where the deed names its grantor otherwise than the owner before it, the spine is broken. */
function gap(flow: Flow, row: DrawnRow, d: string): SVGElement[] {
  const isMild = isNamed(row.r) && row.r.mild;
  const hit = svg("path", { class: "tf-gap-hit", d });
  gapHit(flow, hit, row);
  return [svg("path", { class: "tf-gap-blank", d }), svg("path", { class: isMild ? "tf-gap mild" : "tf-gap", d }), hit];
}

function deedDot(flow: Flow, row: DrawnRow, cx: number): SVGElement[] {
  const event = flow.chain!.graph.events.get((row.r as { event: string }).event);
  if (!event) return [];
  const cy = middle(row);
  const hasDocument = (event.src.documents?.length ?? 0) > 0;
  const dot = svg("circle", { class: `tf-dot ${statusOf(event)}`, cx, cy, r: hasDocument ? 5.5 : 4.5 });
  if (hasDocument) dot.classList.add("documented");
  row.dot = dot;
  const isNew = (flow.arrived.get(event.id) ?? 0) > Date.now();
  return [
    ...(isNew ? [svg("circle", { class: "tf-arrived", cx, cy, r: 9 })] : []),
    dot,
    ...(hasDocument ? [svg("circle", { class: "tf-dot-mark", cx, cy, r: 1.8 })] : []),
  ];
}

const statusOf = ({ src }: EventNode) =>
  ["verified", "missing", "questioned"].includes(src.status ?? "") ? src.status : "unreviewed";

/** The joins alone, as while a sheet is dragged. */
export function drawJoins(flow: Flow): void {
  const { merges, links } = flow.parts;
  merges.replaceChildren();
  links.replaceChildren();
  flow.joins = joinsOf(flow.drawn).map(({ kind, d, isLit }) => {
    const el = svg("path", { class: `tf-join ${kind}`, d });
    (kind.endsWith("merge") ? merges : links).append(el);
    return { el, isLit };
  });
}

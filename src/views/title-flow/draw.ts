/** Places the sheets and the joins between them, and draws the sheets: first those in sight, then the others. */
import { svg } from "../../base";
import { type DrawnSheet, type Flow, isClosed, windowOf } from "./context";
import { boxOf, openView, setView, showRow } from "./field";
import { joinsOf } from "./joins";
import { bracket, MARGIN } from "./layout";
import { gaugeSize, measureFirst, prepareMeasuring } from "./measuring";
import { farSpines } from "./overview";
import { paint } from "./paint";
import { drawSheet } from "./sheet";
import type { FlowView } from "./types";
import { fitted, isFitted, narrowed } from "./view";

export function layout(flow: Flow): void {
  const { drawn, parts } = flow;
  if (!flow.chain || drawn.length === 0) return;
  const unmeasured = drawn.filter(({ h }) => h === 0);
  // A closed window's sheets are laid out as it opens.
  const waits = isClosed(flow) || (!flow.laidOut && measureFirst(flow, unmeasured, () => layout(flow)));
  parts.world.hidden = waits && !flow.laidOut; // until they have their places, they cost the page's own layout nothing
  if (waits) {
    flow.size = { w: 0, h: 0 };
    return;
  }
  const measure = unmeasured.length > 0 ? prepareMeasuring(flow, unmeasured) : null;
  const { size, world } = flow;
  const wasFitted = flow.laidOut && size.w > 0 && world !== null && isFitted(flow.view, size, world);
  flow.size = { w: parts.field.clientWidth, h: parts.field.clientHeight };
  if (flow.size.w === 0) return;
  flow.measured ||= gaugeSize(flow);
  measure?.();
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
  drawJoins(flow);

  if (flow.laidOut) {
    // What was under the pointer stays there, whatever room the field needed at its edge.
    const [dx, dy] = before ? [before.x - shift.x, before.y - shift.y] : [0, 0];
    const shifted = ({ tx, ty, k }: FlowView) => ({ tx: tx + dx * k, ty: ty + dy * k, k });
    const isResized = flow.size.w !== size.w || flow.size.h !== size.h;
    // Who sees every sheet sees them all in a field of another size too.
    if (isResized && wasFitted) setView(flow, fitted(flow.size, flow.world));
    else {
      const chosen = { ...flow.chosen, view: shifted(flow.chosen.view) };
      const deeds = flow.rows.filter(({ r }) => r.type === "deed" && r.event === flow.selected).map(boxOf);
      const view = isResized ? narrowed(chosen.view, chosen.size, flow.size, drawn, deeds) : shifted(flow.view);
      setView(flow, view, false);
      flow.chosen = chosen; // a field that gets its room back shows the sheets where they were
    }
  } else {
    flow.laidOut = true;
    flow.isOpening = true;
    openView(flow);
    windowOf(flow).requestAnimationFrame(() => {
      flow.isOpening = false;
      paint(flow);
      drawRest(flow);
    });
  }
  paint(flow);
  drawRest(flow);
  const { wanted } = flow;
  flow.wanted = null;
  if (wanted) showRow(flow, wanted.row, wanted.how, true);
}

export function placeAt({ el, x, y }: DrawnSheet): void {
  el.style.left = `${x}px`;
  el.style.top = `${y}px`;
}

const TURN_MS = 8;
const PAUSE_MS = 25;

/** Thousands of rows at once would hold up the page, but its search and the Tab key must find every one. */
function drawRest(flow: Flow): void {
  clearTimeout(flow.drawingRest);
  if (flow.isOpening) return;
  const rest = flow.drawn.filter(({ svg }) => !svg);
  const turn = () => {
    const end = performance.now() + TURN_MS;
    for (let next = rest.shift(); next; next = performance.now() < end ? rest.shift() : undefined)
      drawSheet(flow, next);
    if (rest.length > 0) flow.drawingRest = setTimeout(turn, PAUSE_MS);
  };
  if (rest.length > 0) flow.drawingRest = setTimeout(turn, PAUSE_MS);
}

/** The joins alone, as while a sheet is dragged. */
export function drawJoins(flow: Flow): void {
  const { merges, links } = flow.parts;
  merges.replaceChildren();
  links.replaceChildren(...farSpines(flow.drawn));
  flow.joins = joinsOf(flow.drawn).map(({ kind, d, isLit }) => {
    const el = svg("g", { class: `tf-join ${kind}` }, ...d.map((piece) => svg("path", { d: piece })));
    (kind.endsWith("merge") ? merges : links).append(el);
    return { el, isLit };
  });
}

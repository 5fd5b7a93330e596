/**
 * What changes with the date, the open deed and what is lit. A drag of the timeline asks for it at every step, so it
 * touches only what looks different from before.
 */
import { svg } from "../../base";
import { Chain } from "../../chain";
import { format } from "../timeline-scale";
import type { CurrentOwners, DrawnRow, DrawnSheet, Flow } from "./context";
import { isFar } from "./context";
import { cutAt, edgeOf } from "./date-line";
import { paintOverview } from "./overview";
import { ownerRow, ownersOn } from "./owners";
import { isFoot } from "./reading";
import { drawSheet } from "./sheet";

const STATES = ["tf-current", "tf-selected", "tf-lit", "tf-name-hover", "tf-name-pin"] as const;
const [CURRENT, SELECTED, LIT, HOVER, PIN] = [1, 2, 4, 8, 16] as const;
const NOBODY: CurrentOwners = { lots: new Map(), shares: new Map() };
const NO_EVENTS: ReadonlySet<string> = new Set();

export function paint(flow: Flow): void {
  if (!flow.chain || !flow.drawn[0]?.h || flow.isOpening) return;
  const { ready, value } = flow.options.timeline;
  const date = ready && value !== null ? value : null;
  const at = date ?? Number.POSITIVE_INFINITY;
  const events = branchAt(flow, at);
  for (const sheet of flow.drawn) {
    sheet.lit = events.size > 0 && sheet.rows.some(({ r }) => r.event !== null && !isFoot(r) && events.has(r.event));
    sheet.stale = true;
    setLit(sheet.el, sheet.lit);
  }
  paintJoins(flow);
  if (isFar(flow)) {
    paintOverview(flow, date);
    return;
  }

  const owners = date === null ? NOBODY : ownersAt(flow, date);
  const chip = date === null ? "" : format(date);
  for (const sheet of flow.drawn) {
    if (!isInSight(flow, sheet)) continue;
    drawSheet(flow, sheet);
    paintDate(sheet, at, chip);
    const current = ownerRow(flow.chain, sheet, owners, at);
    for (const row of sheet.rows) paintRow(row, stateOf(flow, row, events) | (row === current ? CURRENT : 0));
    if (sheet.spine) setLit(sheet.spine, sheet.lit);
    sheet.stale = false;
  }
}

/** Whether the view shows sheets that were out of sight when they were last painted. */
export const needsPaint = (flow: Flow): boolean =>
  !isFar(flow) && flow.drawn.some((sheet) => sheet.stale && isInSight(flow, sheet));

function paintJoins({ joins }: Flow): void {
  const changed = joins.filter(({ el, isLit }) => setLit(el, isLit(wasLit)));
  if (changed.length === 0) return;
  // Joins share their way to the sheet below: what is lit there must lie on top, and the dots over all.
  for (const { el } of joins)
    if (el.classList.contains("lit") && !el.classList.contains("dot")) el.parentNode?.append(el);
  for (const { el } of joins) if (el.classList.contains("dot")) el.parentNode?.append(el);
}

const wasLit = (sheet: DrawnSheet) => sheet.lit;

/** Whether that changed anything. */
function setLit(el: Element, on: boolean): boolean {
  if (el.classList.contains("lit") === on) return false;
  el.classList.toggle("lit");
  return true;
}

/** The date under a sheet's last row hangs a little below it. */
function isInSight({ view: { tx, ty, k }, size }: Flow, { x, y, w, h }: DrawnSheet): boolean {
  const [left, top] = [tx + x * k, ty + y * k];
  return left < size.w && top < size.h && left + w * k > 0 && top + (h + 16) * k > 0;
}

function ownersAt(flow: Flow, date: number): CurrentOwners {
  if (flow.painted?.date !== date) flow.painted = { date, owners: ownersOn(flow.chain!.graph, date) };
  return flow.painted.owners;
}

function branchAt(flow: Flow, date: number): ReadonlySet<string> {
  const { branchLine: line, branch } = flow;
  const { graph } = flow.chain!;
  if (line === null || !graph.lines.has(line)) return NO_EVENTS;
  if (branch?.line === line && branch.date === date) return branch.events;
  const { events } = Chain.branch(graph, line, date);
  flow.branch = { line, date, events };
  return events;
}

function stateOf(
  { selected, nodeHover, nodePin }: Flow,
  { r, foreign }: DrawnRow,
  branch: ReadonlySet<string>,
): number {
  const isLit = !foreign && r.event !== null && branch.has(r.event);
  if (r.type === "deed") return (r.event === selected ? SELECTED : 0) | (isLit ? LIT : 0);
  return (isLit ? LIT : 0) | (r.node === nodeHover ? HOVER : 0) | (r.node === nodePin ? PIN : 0);
}

function paintRow(row: DrawnRow, state: number): void {
  const changed = row.state ^ state;
  if (!changed) return;
  row.state = state;
  STATES.forEach((name, at) => {
    if (changed & (1 << at)) row.el!.classList.toggle(name);
  });
  if (!row.dot) return;
  if (changed & LIT) row.dot.classList.toggle("lit");
  if (!(changed & SELECTED)) return;
  if (state & SELECTED) {
    const [cx, cy] = [row.dot.getAttribute("cx"), row.dot.getAttribute("cy")];
    row.dot.before(svg("circle", { class: "tf-ring", cx, cy, r: 9 }));
  } else row.dot.previousElementSibling?.remove();
}

/** The line stands over the newest row that the date has reached. */
function paintDate(sheet: DrawnSheet, date: number, chip: string): void {
  const { rows, veil, dateChip, el } = sheet;
  if (sheet.chip !== chip) {
    sheet.chip = chip;
    dateChip.textContent = chip;
    veil.hidden = chip === "";
  }
  const cut = cutAt(sheet, date);
  if (sheet.cut === cut) return;
  sheet.cut = cut;
  veil.style.setProperty("--date-line", `${edgeOf(sheet, cut)}px`);
  el.classList.toggle("tf-future", cut === rows.length);
}

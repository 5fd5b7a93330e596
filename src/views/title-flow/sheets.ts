/** Shows a chain as sheets, or says why there are none. */
import { h, inTurns, nextTurn } from "../../base";
import { Chain } from "../../chain";
import type { ChainDoc, ChainGraph } from "../../chain/types";
import { type Reading, startReading } from "./ahead";
import { closeCard, openCard } from "./card";
import { readMoved } from "./carrying";
import { type DrawnRow, type DrawnSheet, drawnRow, type Flow, type SheetReading } from "./context";
import { layout } from "./draw";
import { setView } from "./field";
import { unhover } from "./hover";
import { hideNote } from "./note";
import { usedCodes } from "./reading";
import { drawSheet, newSheet } from "./sheet";

/** A deed that just arrived is marked so long. */
const MARKED_FOR = 2500;

export function setChain(flow: Flow, doc: unknown, path: string, graph = Chain.build(doc as ChainDoc)): void {
  if (hasErrors(graph)) {
    showEmpty(flow, "The chain of title has errors, so Title Flow can't draw it.");
    return;
  }
  const isSame = path === flow.path && flow.laidOut;
  if (path !== flow.path) flow.wanted = null;
  markArrivals(flow, graph, path);
  flow.path = path; // also of a chain with nothing to show: its deeds' statuses are the ones just kept
  const { chain, sheets } = takeReading(flow, graph).whole();
  if (chain.sheets.length === 0) {
    const next = flow.options.onVerify
      ? "Add a lot and its first instrument (Edit\u00a0›\u00a0New\u00a0lot), and its owners show here."
      : "Its owners show here once it has an instrument.";
    showEmpty(flow, next, "No instruments yet");
    showTitle(flow, graph.doc);
    return;
  }

  flow.chain = chain;
  flow.painted = flow.branch = null;
  if (flow.selected && !graph.events.has(flow.selected)) flow.selected = null;
  if (flow.nodePin && !chain.model.index.has(flow.nodePin)) flow.nodePin = null;
  if (!isSame) {
    flow.glide.stop();
    readMoved(flow);
    flow.shift = null;
    flow.laidOut = false;
  }
  showTitle(flow, graph.doc);
  setShown(flow, true);
  render(flow, sheets);
  if (flow.cardEvent && isSame) openCard(flow, flow.cardEvent);
  else if (!isSame) closeCard(flow);
}

/** What `setChain` needs of a chain, read in turns: it then has only to show it. */
export async function readAhead(flow: Flow, graph: ChainGraph): Promise<void> {
  if (hasErrors(graph)) return;
  const reading = startReading(graph);
  flow.ahead = reading;
  await nextTurn(); // the other windows show it by then
  await inTurns(() => flow.ahead !== reading || reading.step());
}

const hasErrors = ({ issues }: ChainGraph) => issues.some(({ level }) => level === "error");

function takeReading(flow: Flow, graph: ChainGraph): Reading {
  const { ahead } = flow;
  flow.ahead = null;
  return ahead?.graph === graph ? ahead : startReading(graph);
}

/** Deeds that are new to this chain, or found at last, are marked for a moment. */
function markArrivals(flow: Flow, graph: ChainGraph, path: string): void {
  const statuses = new Map([...graph.events.values()].map(({ id, src }) => [id, src.status || "unreviewed"]));
  const before = path === flow.path ? flow.statusWas : null;
  for (const [id, status] of before ? statuses : []) {
    const was = before?.get(id);
    if (was === undefined || (was === "missing" && status !== "missing")) flow.arrived.set(id, Date.now() + MARKED_FOR);
  }
  flow.statusWas = statuses;
}

function showTitle({ parts: { title }, path }: Flow, doc: ChainDoc): void {
  const name = doc.title || path;
  title.textContent = name;
  title.title = `${name}${doc.example ? " (example data)" : ""}${path ? `\n${path}` : ""}`;
}

function setShown({ parts }: Flow, isShown: boolean): void {
  for (const part of [parts.field, parts.key, parts.zoomBar]) part.hidden = !isShown;
  parts.blank.hidden = isShown;
}

export function showEmpty(flow: Flow, message?: string, heading?: string): void {
  const { parts, options } = flow;
  flow.glide.stop();
  clear(flow);
  flow.chain = flow.painted = flow.branch = flow.wanted = null;
  flow.laidOut = false;
  parts.key.replaceChildren();
  parts.title.textContent = parts.title.title = "";
  closeCard(flow);
  setShown(flow, false);
  const usual =
    options.merro === false
      ? "A project's owners show here: each one chained to the next by the deed between them."
      : "Merro builds the chain of title for a job as it researches its deeds; its owners show here.";
  parts.blank.replaceChildren(
    h("strong", { text: heading || "No chain of title yet" }),
    h("p", { text: message || usual }),
  );
}

function letGo(flow: Flow): void {
  flow.dropSheet?.();
  unhover(flow);
  hideNote(flow, true);
  clearTimeout(flow.drawingRest);
  flow.measuring = null;
}

function clear(flow: Flow): void {
  letGo(flow);
  for (const { el } of flow.drawn) el.remove();
  flow.parts.merges.replaceChildren();
  flow.parts.links.replaceChildren();
  flow.drawn = [];
  flow.rows = [];
  flow.joins = [];
}

/** Sheets that look the same as before stay as they are drawn. */
function render(flow: Flow, sheets: readonly SheetReading[]): void {
  letGo(flow);
  const { parts } = flow;
  const focused = parts.world.contains(parts.world.ownerDocument.activeElement)
    ? parts.world.ownerDocument.activeElement
    : null;
  const before = new Map(flow.drawn.map((sheet) => [sheet.sh.id, sheet]));
  flow.drawn = sheets.map((sheet) => {
    const was = before.get(sheet.sh.id);
    if (was?.look !== sheet.look) return newSheet(sheet);
    before.delete(sheet.sh.id);
    return refresh(was, sheet);
  });
  for (const { el } of before.values()) el.remove();
  const byId = new Map(flow.drawn.map((sheet) => [sheet.sh.id, sheet]));
  for (const sheet of flow.drawn) {
    sheet.below = byId.get(sheet.sh.below ?? "") ?? null;
    sheet.above = sheet.sh.above.flatMap((id) => byId.get(id) ?? []);
  }
  let last: Element = parts.merges;
  for (const { el } of flow.drawn) {
    if (last.nextElementSibling !== el) last.after(el);
    last = el;
  }
  flow.rows = flow.drawn.flatMap(({ rows }) => rows);
  if (flow.wanted) flow.wanted = again(flow, flow.wanted);
  renderKey(flow);
  layout(flow);
  if (focused && !focused.isConnected) refocus(flow, focused);
}

function refresh(sheet: DrawnSheet, { rows, ...record }: SheetReading): DrawnSheet {
  for (const [at, row] of sheet.rows.entries()) Object.assign(row, rows[at]);
  return Object.assign(sheet, record);
}

/** Marking a deed draws its sheet anew, under the hands of whoever goes from box to box with the keyboard. */
function refocus(flow: Flow, focused: Element): void {
  const was = drawnRow(flow, focused);
  const row = was && sameRow(flow, was);
  if (row) drawSheet(flow, row.sheet);
  const box = row?.el?.querySelector<HTMLElement>("button.tf-veri") ?? flow.parts.field;
  box.focus({ preventScroll: true });
}

/** After the text's size changed: everything is measured again, and what was being read stays where it was. */
export function renderAfresh(flow: Flow): void {
  if (!flow.chain) return;
  const read = middleRow(flow);
  const [x, y] = read ? onField(flow, read) : [0, 0];
  clear(flow);
  flow.heights.clear();
  flow.measured = "";
  render(flow, startReading(flow.chain.graph).whole().sheets);
  const now = read && sameRow(flow, read);
  if (!now || !flow.laidOut) return;
  const [newX, newY] = onField(flow, now);
  const { tx, ty, k } = flow.view;
  setView(flow, { tx: tx + x - newX, ty: ty + y - newY, k });
}

/** The row that stands nearest the field's middle. */
function middleRow(flow: Flow): DrawnRow | undefined {
  const { w, h } = flow.size;
  let [nearest, least] = [flow.rows[0], Number.POSITIVE_INFINITY];
  for (const row of flow.rows) {
    const [x, y] = onField(flow, row);
    const away = Math.hypot(x + (row.sheet.w * flow.view.k) / 2 - w / 2, y - h / 2);
    if (away < least) [nearest, least] = [row, away];
  }
  return nearest;
}

const onField = ({ view }: Flow, { sheet, top }: DrawnRow): [x: number, y: number] => [
  view.tx + sheet.x * view.k,
  view.ty + (sheet.y + sheet.inset + top) * view.k,
];

/** A row asked for while the window was hidden, as it is drawn now. */
function again(flow: Flow, { row, how }: NonNullable<Flow["wanted"]>): Flow["wanted"] {
  const now = sameRow(flow, row);
  return now ? { row: now, how } : null;
}

function sameRow({ rows }: Flow, row: DrawnRow): DrawnRow | undefined {
  const nameOf = ({ sheet, r }: DrawnRow) => `${sheet.sh.id} ${r.type === "deed" ? r.event : r.node}`;
  return rows.find((one) => nameOf(one) === nameOf(row));
}

function renderKey({ chain, parts: { key } }: Flow): void {
  const codes = chain ? usedCodes(chain.model) : [];
  key.hidden = codes.length === 0;
  key.replaceChildren(
    h("strong", { text: "Instrument key" }),
    ...codes.map(({ code, label }) => {
      // No line ends between a code and what it means.
      const [first = "", ...more] = label.split(/(?= )/);
      return h("span", {}, h("span", { class: "tf-code-start" }, h("b", { text: code }), ` ${first}`), ...more);
    }),
  );
}

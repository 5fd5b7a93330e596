/** Title Flow: every lot's owners on sheets, each owner chained to the next by the deed between them. */
import { h, svg } from "../../base";
import type { DeedRow, OwnerNode } from "../../chain/types";
import { CorvaneKeys, icon } from "../../frame";
import type { KeyId } from "../../frame/types";
import { flash } from "../flash";
import { cancelFrame, createGlide } from "../glide";
import { closeCard, fetchCardWords, openCard } from "./card";
import { arrange, movedSheets } from "./carrying";
import { chooseDeed, watchClicks } from "./clicks";
import { type DrawnRow, type Flow, type FlowParts, windowOf } from "./context";
import { layout } from "./draw";
import { fitSheets, showRow, zoom } from "./field";
import { attachGestures } from "./gestures";
import { watchHover } from "./hover";
import { gaugeSize } from "./measuring";
import { hideNote, watchPresses } from "./note";
import { newOverview } from "./overview";
import { paint } from "./paint";
import { isFoot, isNamed } from "./reading";
import { drawSheet, offerMark } from "./sheet";
import { readAhead, renderAfresh, setChain, showEmpty } from "./sheets";
import type { HighlightOptions, TitleFlowOptions, TitleFlowWindow } from "./types";

const STEP = 1.25;
const GLIDE = 220;

function attach(options: TitleFlowOptions): TitleFlowWindow {
  const flow = newFlow(options, build(options.el));
  const { parts } = flow;
  fillZoomBar(flow);
  attachGestures(flow);
  watchHover(flow);
  watchClicks(flow);
  watchPresses(flow);
  parts.field.addEventListener("keydown", (event) => {
    if (runKey(flow, event)) event.preventDefault();
  });
  // Told the same words again, a screen reader says nothing: who comes back to a deed hears it anew.
  parts.field.addEventListener("blur", () => {
    parts.said.textContent = "";
  });
  parts.card.addEventListener("keydown", (event) => {
    if (!CorvaneKeys.is(event, "flow.cancel")) return;
    event.preventDefault();
    closeCard(flow);
    parts.field.focus();
  });
  options.timeline.on((_, source) => {
    if (source !== "clear") paint(flow);
  });
  watchSizes(flow);
  showEmpty(flow);

  return {
    readAhead: (graph) => readAhead(flow, graph),
    setChain: (doc, path, graph) => setChain(flow, doc, path, graph),
    empty: (message, heading) => showEmpty(flow, message, heading),
    select(event, { scroll = true } = {}) {
      const isOther = event !== flow.selected;
      flow.selected = event !== null && flow.chain?.graph.events.has(event) ? event : null;
      if (isOther && flow.cardEvent) closeCard(flow); // the user went on, elsewhere
      paint(flow);
      if (!flow.selected || !scroll) return;
      showRow(
        flow,
        flow.rows.find(({ r }) => r.type === "deed" && r.event === event),
        scroll === true ? "nearest" : scroll,
        isOther && (flow.arrived.get(flow.selected) ?? 0) > Date.now(), // who clicked it here has seen it
      );
    },
    highlightNode: (node, how) => highlightNode(flow, node, how),
    highlightBranch: (line) => highlightBranch(flow, line ?? null),
    showLot: (line) => showLot(flow, line),
    mentions: (node) => [...(flow.chain?.mentions.get(node) ?? [])],
    fit: () => fitSheets(flow),
    zoom: (factor) => zoom(flow, factor),
    arrange: () => arrange(flow),
    setEditable: (on) => setEditable(flow, on),
    get moved() {
      return movedSheets(flow);
    },
    get model() {
      return flow.chain?.model ?? null;
    },
    get sheets() {
      return flow.chain?.sheets ?? [];
    },
    get graph() {
      return flow.chain?.graph ?? null;
    },
    get selected() {
      return flow.selected;
    },
    get pinned() {
      return flow.nodePin;
    },
    get view() {
      return { ...flow.view };
    },
  };
}

export const TitleFlow = { attach };

function build(el: HTMLElement): FlowParts {
  const title = h("span", { class: "pane-subject" });
  const zoomLabel = h("button", { type: "button", class: "tf-percent", title: "Back to 100%", text: "100%" });
  const zoomBar = h("div", { class: "tf-zoom" });
  const arrange = button(picture(SHEETS), "Put every sheet back in its place");
  arrange.hidden = true;
  const merges = svg("svg", { class: "tf-joins", "aria-hidden": "true" });
  const links = svg("svg", { class: "tf-joins", "aria-hidden": "true" });
  const overview = newOverview();
  const world = h("div", { class: "tf-world" }, merges, links, overview);
  const id = `tf-tip-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
  const note = h("div", { class: "tf-note", id, role: "tooltip", hidden: true });
  const gauge = h(
    "div",
    { class: "tf-gauge", "aria-hidden": "true" },
    h("span", { class: "tf-lot", text: "Map 1 Lot 2" }),
    h("span", { class: "tf-name", text: "Ebenezer Howe" }),
  );
  const ruler = h("div", { class: "tf-ruler", "aria-hidden": "true" });
  const field = h(
    "div",
    {
      class: "tf-field",
      tabindex: 0,
      role: "region",
      "aria-label":
        "Title Flow: a sheet for each lot, each owner chained to the next by the deed between them, newest first. Drag to move around; scroll, or plus and minus, to zoom; 0 fits every sheet. Up and down arrows step from deed to deed.",
    },
    gauge,
    ruler,
    world,
    note,
  );
  const key = h("div", { class: "tf-key", role: "region", "aria-label": "Instrument key", tabindex: 0 });
  const said = h("p", { class: "tf-said", role: "status" });
  const blank = h("div", { class: "tf-blank" });
  const card = h("div", { class: "tf-card", role: "dialog", hidden: true });
  const head = h(
    "div",
    { class: "pane-head tf-head" },
    picture(OWNERS, "icon tf-icon"),
    h("h2", { class: "pane-title", text: "Title Flow" }),
    title,
    zoomBar,
  );
  el.classList.add("tf");
  el.replaceChildren(head, field, key, blank, card, said);
  return {
    title,
    zoomBar,
    zoomLabel,
    arrange,
    field,
    gauge,
    ruler,
    world,
    merges,
    links,
    overview,
    note,
    key,
    blank,
    card,
    said,
  };
}

/** Three owners' lines run into a spine; two deeds leave it. */
const OWNERS =
  "M1.5 3H8M1.5 8H8M1.5 13H8M8 3v10M9.25 5.5a1.25 1.25 0 1 1-2.5 0 1.25 1.25 0 0 1 2.5 0M9.25 5.5h5.25M9.25 10.5a1.25 1.25 0 1 1-2.5 0 1.25 1.25 0 0 1 2.5 0M9.25 10.5h5.25";
const CORNERS = "M2.5 6V2.5H6M10 2.5h3.5V6M13.5 10v3.5H10M6 13.5H2.5V10";
/** Three sheets, two above one. */
const SHEETS = "M1.5 2h5.5v4.5H1.5zM9 2h5.5v4.5H9zM5.25 10h5.5v4.5h-5.5zM4.25 6.5v1.75h7.5V6.5M8 8.25V10";

/** Drawn like the frame's icons, for what only this window has. */
function picture(d: string, className = "icon"): SVGSVGElement {
  const drawn = icon("flow", className);
  drawn.querySelector("path")!.setAttribute("d", d);
  return drawn;
}

function newFlow(options: TitleFlowOptions, parts: FlowParts): Flow {
  const flow: Flow = {
    options,
    parts,
    show: (row, how) => showRow(flow, row, how),
    isEditable: true,
    chain: null,
    ahead: null,
    path: "",
    selected: null,
    nodeHover: null,
    nodePin: null,
    branchLine: null,
    drawn: [],
    rows: [],
    rowOf: new WeakMap(),
    joins: [],
    laidOut: false,
    isOpening: false,
    wanted: null,
    measured: "",
    heights: new Map(),
    measuring: null,
    drawingRest: undefined,
    moved: new Map(),
    shift: null,
    world: null,
    size: { w: 0, h: 0 },
    view: { tx: 0, ty: 0, k: 1 },
    chosen: { view: { tx: 0, ty: 0, k: 1 }, size: { w: 0, h: 0 } },
    glide: createGlide(GLIDE),
    saving: null,
    statusWas: null,
    arrived: new Map(),
    cardWords: fetchCardWords(),
    cardEvent: null,
    cardTimer: undefined,
    note: null,
    justPanned: false,
    hovered: null,
    painted: null,
    branch: null,
    dropSheet: null,
  };
  return flow;
}

/** Lays out again when the field's size changes, or the size of the sheets' text. */
function watchSizes(flow: Flow): void {
  const { field, gauge } = flow.parts;
  let pending: { page: Window; frame: number } | null = null;
  const watcher = new ResizeObserver(() => {
    if (pending) cancelFrame(pending.page, pending.frame);
    const page = windowOf(flow);
    const frame = page.requestAnimationFrame(() => {
      const isShown = field.clientWidth > 0;
      // Showing the field for its first chain is a change too, but that one is laid out already.
      if (isShown && flow.measured && gaugeSize(flow) !== flow.measured) renderAfresh(flow);
      else if (field.clientWidth !== flow.size.w || field.clientHeight !== flow.size.h) layout(flow);
    });
    pending = { page, frame };
  });
  watcher.observe(field);
  watcher.observe(gauge);
}

const button = (picture: SVGSVGElement, name: string, run?: () => void) =>
  h("button", { type: "button", class: "icon-btn", title: name, "aria-label": name, onclick: run }, picture);

function fillZoomBar(flow: Flow): void {
  const { zoomBar, zoomLabel, arrange: back } = flow.parts;
  zoomLabel.addEventListener("click", () => zoom(flow, 1 / (flow.glide.to ?? flow.view).k));
  back.addEventListener("click", () => arrange(flow));
  zoomBar.append(
    button(icon("zoomOut"), "Zoom out (−)", () => zoom(flow, 1 / STEP)),
    zoomLabel,
    button(icon("zoomIn"), "Zoom in (+)", () => zoom(flow, STEP)),
    button(picture(CORNERS), "Fit every sheet (0)", () => fitSheets(flow)),
    back,
  );
}

/** Whether the press was one of Title Flow's keys. */
function runKey(flow: Flow, event: KeyboardEvent): boolean {
  if (CorvaneKeys.is(event, "flow.cancel")) return letGo(flow);
  if (!flow.chain) return false;
  const runs: [id: KeyId, run: () => void][] = [
    ["flow.zoomIn", () => zoom(flow, STEP)],
    ["flow.zoomOut", () => zoom(flow, 1 / STEP)],
    ["flow.fit", () => fitSheets(flow)],
    ["flow.next", () => stepDeed(flow, 1)],
    ["flow.prev", () => stepDeed(flow, -1)],
  ];
  const found = runs.find(([id]) => CorvaneKeys.is(event, id));
  found?.[1]();
  return found !== undefined;
}

/** One thing at each press. */
function letGo(flow: Flow): boolean {
  if (flow.note) hideNote(flow, true);
  else if (flow.cardEvent) closeCard(flow);
  else if (flow.nodePin) flow.options.onOwnerClick?.(null);
  else return false;
  return true;
}

function stepDeed(flow: Flow, by: 1 | -1): void {
  const deeds = flow.chain!.model.rows.filter((row): row is DeedRow => row.type === "deed");
  if (deeds.length === 0) return;
  const at = deeds.findIndex(({ event }) => event === flow.selected);
  const place = at < 0 ? (by > 0 ? 0 : deeds.length - 1) : Math.max(0, Math.min(deeds.length - 1, at + by));
  const { event } = deeds[place]!;
  // Selecting the open deed again would open its document at its first page.
  if (event !== flow.selected) {
    chooseDeed(flow, event);
    const row = flow.rows.find(({ r }) => r.type === "deed" && r.event === event);
    // Every lot's deeds come together, by their dates: each is told with its own.
    flow.parts.said.textContent = row ? `${row.sheet.words.title}: ${row.words.label}` : "";
  }
  if (flow.cardEvent) openCard(flow, event);
}

function highlightNode(flow: Flow, node: OwnerNode | null, options: HighlightOptions = {}): boolean {
  const { pin, toggle, scroll, flash: flashes } = options;
  if (!pin) flow.nodeHover = node;
  else if (node !== flow.nodePin || toggle === false) flow.nodePin = node;
  else flow.nodePin = null;
  paint(flow);
  const rows = node === null ? [] : flow.rows.filter(({ r }) => r.type === "owner" && r.node === node);
  if (rows.length === 0) return false;
  const isOwn = ({ r }: DrawnRow) => !isFoot(r) && !isNamed(r);
  if (scroll) showRow(flow, rows.find(isOwn) ?? rows[0], scroll);
  if (flashes) {
    for (const { sheet } of rows) drawSheet(flow, sheet);
    flash(
      rows.map(({ el }) => el!),
      "tf-flash",
      1400,
    );
  }
  return true;
}

function highlightBranch(flow: Flow, line: string | null): void {
  if (line === flow.branchLine) return;
  flow.branchLine = line;
  paint(flow);
}

function setEditable(flow: Flow, on: boolean): void {
  flow.isEditable = on;
  for (const { el, words } of flow.rows) {
    const box = el?.querySelector<HTMLButtonElement>("button.tf-veri");
    if (box && words.type === "owner") offerMark(box, words.veri, on);
  }
}

function showLot(flow: Flow, line: string): boolean {
  const newest = flow.drawn.filter(({ sh }) => sh.line === line).sort((a, b) => b.sh.n - a.sh.n)[0];
  if (!newest) return false;
  highlightBranch(flow, line);
  showRow(flow, newest.rows[0], "center");
  flash([newest.el], "tf-flash", 1200);
  return true;
}

/** What is painted over the lots: the timeline's date, the marked date, the lit branch and the selected instrument. */
import { svg } from "../../base";
import { Chain } from "../../chain";
import type { Branch, ChainGraph } from "../../chain/types";
import type { Timeline } from "../timeline";
import { format } from "../timeline-scale";
import { markTip } from "../timeline-strip";
import { type Layers, type Painted, tenths } from "./draw";
import type { Picture } from "./layout";
import { selWords } from "./words";

export interface Lights {
  selected: string | null;
  branchLine: string | null;
  citing: ReadonlySet<string>;
}

export function paintNow(
  layers: Layers,
  picture: Picture,
  painted: Painted,
  graph: ChainGraph,
  timeline: Timeline,
  lights: Lights,
): void {
  const date = timeline.value!;
  paintDim(layers, picture, date);
  paintMark(layers, picture, timeline);
  paintBranch(layers, picture, graph, lights.branchLine, date, painted, lights.citing);
  paintRing(layers, painted, lights.selected);
  paintDate(layers, picture, date);
  tell(layers.el, timeline, graph, lights.selected);
}

/** Everything newer than the date, with the lines' round ends and the guides' beginnings at the present. */
function paintDim({ dim }: Layers, { edge: present, height, margins, xOf, nearer }: Picture, date: number): void {
  const at = xOf(date);
  const edge = nearer(present - 7, present + 7);
  put(dim, {
    display: null,
    x: tenths(Math.min(edge, at)),
    width: tenths(Math.abs(at - edge)),
    y: margins.top - 12,
    height: Math.max(0, height - margins.bottom + 8 - (margins.top - 12)),
  });
}

function paintMark({ mark }: Layers, { height, margins, xOf }: Picture, timeline: Timeline): void {
  const { mark: marked, min, max, atMark } = timeline;
  if (!marked || marked.key < min! || marked.key > max!) {
    mark.replaceChildren();
    return;
  }
  const x = tenths(xOf(marked.key));
  const [top, foot] = [margins.top, height - margins.bottom + 3];
  mark.classList.toggle("on", atMark);
  mark.replaceChildren(
    svg("path", { class: "ct-mark-line", d: `M${x} ${top - 8}V${foot}` }),
    svg("path", { class: "ct-mark-flag", d: `M${x} ${top - 17}l5 5l-5 5l-5 -5z` }),
    svg(
      "rect",
      { class: "ct-mark-hit", x: x - 6, width: 12, y: top - 18, height: Math.max(0, foot - top + 18) },
      svg("title", { text: markTip(marked) }),
    ),
  );
}

function paintBranch(
  { el, band }: Layers,
  picture: Picture,
  graph: ChainGraph,
  line: string | null,
  date: number,
  painted: Painted,
  citing: ReadonlySet<string>,
): void {
  const branch = line && graph.lines.has(line) ? branchOf(graph, line, date) : null;
  el.closest(".ct")?.classList.toggle("ct-lit", branch !== null);
  put(band, { display: branch ? null : "none", d: branch ? bandOf(picture, branch) : null });
  lightDots(painted, "on-branch", branch?.events ?? NONE);
  lightDots(painted, "citing", citing);
}

const NONE: ReadonlySet<string> = new Set();

/** Touches only the dots that change: a chain has thousands. */
function lightDots({ dots, lit }: Painted, className: string, ids: ReadonlySet<string>): void {
  const before = lit.get(className) ?? NONE;
  for (const id of before) if (!ids.has(id)) dots.get(id)?.el.classList.remove(className);
  for (const id of ids) if (!before.has(id)) dots.get(id)?.el.classList.add(className);
  lit.set(className, new Set(ids));
}

/**
 * A lot with those it split from, each up to the split, and those merged into any of them. One that is reached by two
 * ways counts once, up to the later date.
 */
export function branchOf(graph: ChainGraph, line: string, until: number): Branch {
  const { segs, events } = Chain.branch(graph, line, until);
  const last = new Map(segs.map((seg) => [`${"split" in seg} ${seg.line}`, seg] as const));
  return { segs: [...last.values()], events };
}

/** One path for all: where its pieces overlap a see-through band would be darker. */
export function bandOf({ lots, xOf, nearer, farther }: Picture, { segs }: Branch): string {
  const pieces = segs.map((seg) => {
    const drawn = lots.get(seg.line);
    if (!drawn || drawn.empty) return "";
    const { lot, y, foot, start, split, joins, end } = drawn;
    const at = (x: number, height: number) => `${tenths(x)} ${tenths(height)}`;
    if ("split" in seg) return split ? `M${at(foot, y)}L${at(start.x, start.y)}` : "";
    // No further than its line, and no further back than where its own row begins.
    const near = nearer(farther(xOf(seg.until), end), foot);
    const merges = joins && lot.end!.key <= seg.until;
    return `M${merges ? `${at(joins.x, joins.y)}L` : ""}${at(near, y)}H${tenths(foot)}`;
  });
  return pieces.join("");
}

function paintRing({ ring }: Layers, { dots }: Painted, selected: string | null): void {
  const dot = selected === null ? undefined : dots.get(selected)?.dot;
  put(ring, dot ? { display: null, cx: tenths(dot.cx), cy: tenths(dot.cy) } : { display: "none" });
}

const PILL = { height: 17, radius: 8.5, top: 2, letter: 6.6, pad: 12 };

function paintDate({ now }: Layers, picture: Picture, date: number): void {
  const { width, height, margins, zoomed, xOf, shows } = picture;
  const x = xOf(date);
  const offLeft = zoomed && x < margins.left - 0.5;
  const offRight = zoomed && x > width - margins.right + 0.5;
  const words = `${offLeft ? "‹ " : ""}${format(date)}${offRight ? " ›" : ""}`;
  const half = (words.length * PILL.letter + PILL.pad) / 2;
  const middle = offLeft ? Math.max(half + 2, margins.left + half) : Math.max(half + 2, Math.min(x, width - half - 2));
  const line = `M${tenths(x)} ${margins.top - 14}V${height - margins.bottom + 3}`;
  const pill = { x: tenths(middle - half), y: PILL.top, width: tenths(2 * half), height: PILL.height, rx: PILL.radius };
  now.replaceChildren(
    ...(shows(x) ? [svg("path", { class: "ct-now-line", d: line })] : []),
    svg("rect", { class: "ct-now-pill", ...pill }),
    svg("text", { class: "ct-now-date", x: tenths(middle), y: 14.5, text: words }),
  );
}

/** For who hears the drawing. */
function tell(el: SVGSVGElement, { value, min, max }: Timeline, graph: ChainGraph, selected: string | null): void {
  const event = selected === null ? undefined : graph.events.get(selected);
  put(el, {
    "aria-valuenow": value!.toFixed(2),
    "aria-valuemin": min!.toFixed(2),
    "aria-valuemax": max!.toFixed(2),
    "aria-valuetext": format(value) + (event ? `. Selected: ${selWords(event)}` : ""),
  });
}

function put(el: Element, attributes: Record<string, string | number | null>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null) el.removeAttribute(name);
    else el.setAttribute(name, `${value}`);
  }
}

import { h, svg } from "../base";
import type { Timeline } from "./timeline";
import { drag, keys } from "./timeline-input";
import { clamp, format, ticks } from "./timeline-scale";

/** Kept free at both ends of the track, so that a date at the very end still has its line. */
const PAD = 14;
const YEAR_GAP = 52;
const DEED_YEAR_GAP = 40;

export interface TimelineStrip {
  el: HTMLElement;
  render(): void;
}

/** A tick, with its year where there is room for one. */
export interface Tick {
  x: number;
  year?: number;
}

/** The slider over the top of the map. */
export function strip({ stage, timeline }: { stage: HTMLElement; timeline: Timeline }): TimelineStrip {
  const track = svg("svg", { class: "tl-track", "aria-hidden": "true" });
  const mark = h(
    "div",
    { class: "tl-mark" },
    svg("svg", null, svg("line", { x1: 5, x2: 5, y2: "100%" }), svg("path", { d: "M5 0l5 5l-5 5l-5-5z" })),
  );
  const thumb = h("div", { class: "tl-thumb" });
  const label = h("div", { class: "tl-label" });
  const el = h(
    "div",
    {
      class: "tl-strip dm-paper",
      role: "slider",
      tabindex: 0,
      "aria-label": "Timeline (moves with the Chain of Title)",
      title: "Timeline: drag to choose a date. The lots on the map, and the Chain of Title, show that date.",
    },
    mark,
    thumb,
    track,
    label,
  );
  stage.append(el);
  drag(
    el,
    timeline,
    "deedmap",
    () => PAD,
    () => PAD,
  );
  keys(el, timeline);

  /** None until the strip was first laid out. Reading it at any other time would lay the whole page out again. */
  let width = 0;

  function render(): void {
    const { ready, min, max, value } = timeline;
    el.hidden = !ready;
    stage.classList.toggle("tl-on", ready);
    if (!ready) return;
    thumb.style.translate = `${xOf(value!)}px`;
    label.textContent = format(value);
    // A percentage here is of the label's own width: it stays whole at the strip's ends without being measured.
    label.style.translate = `clamp(2px, ${xOf(value!)}px - 50%, ${width}px - 100% - 2px)`;
    showMark();
    el.setAttribute("aria-valuetext", format(value));
    el.setAttribute("aria-valuenow", value!.toFixed(2));
    el.setAttribute("aria-valuemin", min!.toFixed(2));
    el.setAttribute("aria-valuemax", max!.toFixed(2));
  }

  const xOf = (date: number) => PAD + timeline.frac(date) * (width - 2 * PAD);

  function drawTicks(): void {
    if (!timeline.ready || !width) return;
    track.replaceChildren(
      svg("line", { class: "tl-base", x1: PAD, x2: Math.max(PAD, width - PAD), y1: "50%", y2: "50%" }),
      ...ticksOf(timeline, width - 2 * PAD)
        .flatMap(({ x, year }) => [
          svg("line", {
            class: year === undefined ? "tl-deed" : "tl-year",
            x1: PAD + x,
            x2: PAD + x,
            y1: "50%",
            y2: "62%",
          }),
          year !== undefined && svg("text", { x: clamp(PAD + x, 18, width - 18), y: "92%", text: year }),
        ])
        .filter((part) => part !== false),
    );
  }

  function showMark(): void {
    const { mark: marked, min, max } = timeline;
    mark.hidden = !marked || marked.key < min! || marked.key > max!;
    if (!marked || mark.hidden) return;
    mark.style.translate = `${xOf(marked.key)}px`;
    mark.classList.toggle("on", timeline.atMark);
    mark.title = markTip(marked);
  }

  function renderAfresh(): void {
    drawTicks();
    render();
  }

  timeline.on((_, source) => (["range", "clear", "scale"].includes(source) ? renderAfresh() : render()));
  new ResizeObserver(() => {
    width = el.clientWidth;
    renderAfresh();
  }).observe(el);
  render();
  return { el, render };
}

export function markTip({ title, label }: { title?: string; label?: string }): string {
  return `${title || label || ""}\nDrag the timeline near it, or press M, to snap to it.`;
}

/** Years, or with the adaptive scale the deeds, each with its year where that is a new one and has room. */
export function ticksOf(timeline: Timeline, width: number): Tick[] {
  const { knots, min, max } = timeline;
  if (!knots) return ticks(min!, max!, width, YEAR_GAP).map((year) => ({ x: timeline.frac(year) * width, year }));
  const fromLeft = knots
    .slice(1, -1)
    .map((date) => ({ x: timeline.frac(date) * width, year: Math.floor(date) }))
    .sort((a, b) => a.x - b.x);
  let last = { x: Number.NEGATIVE_INFINITY, year: Number.NaN };
  return fromLeft.map((tick) => {
    if (tick.year === last.year || tick.x < last.x + DEED_YEAR_GAP) return { x: tick.x };
    last = tick;
    return tick;
  });
}

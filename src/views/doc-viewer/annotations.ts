import { h } from "../../base";
import type { Annotation } from "../../chain/types";
import { onNextPress } from "../../frame";
import { flash } from "../flash";
import { showBox, type ViewerPage } from "./draw";
import { KIND_WORD, legendOf } from "./kinds";
import type { Pages } from "./pages";
import { createTip, type Spot } from "./tip";
import type { PageRect, ShownAnnotation, Viewer, ViewerOptions } from "./types";

/** A shown annotation, and its highlights once its words are found. */
interface PlacedAnnotation {
  annotation: Annotation;
  rects: PageRect[];
  marks: HTMLElement[];
}

export interface Annotations
  extends Pick<Viewer, "highlightTarget" | "scrollToTarget" | "scrollToAnnotation" | "annotations"> {
  legend: HTMLElement;
  tip: HTMLElement;
  /** Highlights these instead of the ones before. Ends early when a newer list overtakes it. */
  place(list: readonly Annotation[] | null | undefined): Promise<void>;
  /** Takes every highlight away. */
  drop(): void;
}

export interface AnnotationsOptions extends ViewerOptions {
  pages: Pages;
  /** The open document's place in its entry. */
  document(): number;
  /** Shows how many there are, and hides or shows them. */
  toggle: HTMLElement;
  /** A highlight was clicked: true when that was for editing, and nothing is pinned. */
  onPick(annotation: Annotation, event: MouseEvent): boolean;
  onMenu(annotation: Annotation, event: MouseEvent): void;
}

const DRAG_PX = 4;

/** The words of the open document that name something, highlighted and tied to the other windows. */
export function createAnnotations(options: AnnotationsOptions): Annotations {
  const { pages, toggle } = options;
  const legend = h("div", { class: "doc-legend" });
  const tip = createTip(options.el, options.describe);
  let placed: PlacedAnnotation[] = [];
  let isPlacing = false;
  let areShown = true;
  let lit: { kind: string; ids: string[] } | null = null;
  let pinned: PlacedAnnotation | null = null;
  let hovered: PlacedAnnotation | null = null;
  let pressedAt = 0;
  let isFinger = false;

  toggle.addEventListener("click", () => {
    areShown = !areShown;
    pages.area.classList.toggle("doc-unmarked", !areShown);
    drawLegend();
  });

  async function place(list: readonly Annotation[] | null | undefined): Promise<void> {
    drop();
    const mine = shownOf(list).map((annotation) => ({ annotation, rects: [], marks: [] }) as PlacedAnnotation);
    placed = mine;
    isPlacing = true;
    drawLegend();
    for (const [n, group] of byPage(mine)) {
      const page = pages.list.find((page) => page.n === n);
      if (!page) continue; // past the end, or a scan's page that isn't shown
      await findWords(page, group);
      if (placed !== mine) return; // these may even be deleted by now
      highlight(page, group);
    }
    isPlacing = false;
    drawLegend();
    paint();
  }

  async function findWords(page: ViewerPage, group: PlacedAnnotation[]): Promise<void> {
    const { pdf } = pages;
    const { locateQuotes, usableRects } = await import("./quotes");
    if (!pdf) {
      for (const one of group) one.rects = usableRects(one.annotation);
      return;
    }
    try {
      const words = group.map(({ annotation }) => annotation);
      const found = await locateQuotes(await pdf.getPage(page.n), words);
      for (const one of group) one.rects = found.get(one.annotation.id) ?? [];
    } catch {
      // A page that can't be read has no words to highlight; the legend counts them.
    }
  }

  function highlight(page: ViewerPage, group: PlacedAnnotation[]): void {
    const layer = h("div", { class: "doc-marks" });
    for (const one of [...group].sort(inReadingOrder)) {
      one.marks = one.rects.map((rect, line) => markOf(one, rect, line === 0));
      layer.append(...one.marks);
    }
    // The small ones on top, so that a monument named within a lot's description can be pointed at.
    const bySize = [...group].sort((a, b) => areaOf(b.rects) - areaOf(a.rects));
    for (const [height, { marks }] of bySize.entries()) for (const { style } of marks) style.zIndex = String(height);
    page.box.append(layer);
  }

  /** Words over several lines are one button, on their first. */
  function markOf(one: PlacedAnnotation, rect: PageRect, isFirst: boolean): HTMLElement {
    const { annotation } = one;
    const button = {
      type: "button",
      "aria-label": `${KIND_WORD.get(annotation.target.kind)}: ${annotation.quote || ""}`,
    };
    const mark = h(isFirst ? "button" : "div", {
      ...(isFirst && button),
      class: "doc-mark",
      "data-kind": annotation.target.kind,
      "data-certainty": annotation.certainty || "direct",
      "data-annotation": annotation.id,
      onpointerenter: (event: PointerEvent) => hover(one, event),
      onpointermove: (event: PointerEvent) => tip.move(event),
      onpointerleave: () => hover(null),
      onfocus: () => {
        if (!mark.matches(":focus-visible")) return; // the pointer has told already
        const { left, top, width } = mark.getBoundingClientRect();
        hover(one, { clientX: left + width / 2, clientY: top });
        mark.setAttribute("aria-describedby", tip.el.id);
      },
      onblur: () => {
        mark.removeAttribute("aria-describedby");
        if (hovered === one) hover(null);
      },
      onpointerdown: ({ clientX, pointerType }: PointerEvent) => {
        pressedAt = clientX;
        isFinger = pointerType !== "mouse";
      },
      onclick: (event: MouseEvent) => {
        event.stopPropagation();
        // Who drags over words to copy them asks for no map.
        const isDrag = event.detail > 0 && Math.abs(event.clientX - pressedAt) > DRAG_PX;
        if (options.onPick(annotation, event) || isDrag) return;
        pin(one);
        if (!isFinger) return;
        hover(one, event);
        onNextPress(() => hovered === one && hover(null));
      },
      oncontextmenu: (event: MouseEvent) => options.onMenu(annotation, event),
    });
    showBox(mark, rect);
    return mark;
  }

  function hover(one: PlacedAnnotation | null, event?: Spot): void {
    for (const mark of hovered?.marks ?? []) mark.classList.remove("hover");
    hovered = one;
    for (const mark of one?.marks ?? []) mark.classList.add("hover");
    if (one && event) tip.show(one.annotation, event);
    else tip.hide();
    options.onAnnotationHover?.(one?.annotation ?? null, options.document());
  }

  function pin(one: PlacedAnnotation): void {
    pinned = pinned === one ? null : one;
    const stays = options.onAnnotationClick?.(pinned?.annotation ?? null, options.document());
    if (stays === true) pinned = one;
    paint();
  }

  function drop(): void {
    if (hovered) hover(null); // an element that is taken away never says that the pointer left it
    // Whoever had come to a highlight by keyboard stays in the pages.
    if (pages.area.querySelector(".doc-mark:focus")) pages.area.focus({ preventScroll: true });
    for (const { box } of pages.list) box.querySelector(".doc-marks")?.remove();
    placed = [];
    pinned = null;
    drawLegend();
  }

  function drawLegend(): void {
    const missing = isPlacing ? 0 : placed.filter(({ rects }) => !rects.length).length;
    const kinds = new Set(placed.map(({ annotation }) => annotation.target.kind));
    legend.replaceChildren(...legendOf(kinds, missing));
    legend.hidden = !placed.length || !areShown;
    toggle.hidden = !placed.length;
    toggle.setAttribute("aria-pressed", String(areShown));
    toggle.dataset.count = placed.length ? String(placed.length) : "";
  }

  const ownerOf = ({ target }: Annotation): string | null =>
    target.kind === "name" ? (options.nameKey?.(target) ?? null) : null;

  function names(annotation: Annotation, kind: string, ids: readonly string[]): boolean {
    if (annotation.target.kind !== kind) return false;
    const owner = ownerOf(annotation);
    return kind === "name" ? !!owner && ids.includes(owner) : annotation.target.ids.some((id) => ids.includes(id));
  }

  const isLit = ({ annotation, rects }: PlacedAnnotation): boolean =>
    !!lit && rects.length > 0 && names(annotation, lit.kind, lit.ids);

  function paint(): boolean {
    let any = false;
    for (const one of placed) {
      const on = isLit(one);
      any ||= on;
      for (const mark of one.marks) {
        mark.classList.toggle("lit", on);
        mark.classList.toggle("pinned", one === pinned);
      }
    }
    return any;
  }

  function scrollTo(wanted: (annotation: Annotation) => boolean): boolean {
    const one = placed.find(({ annotation, rects }) => rects.length && wanted(annotation));
    const page = pages.list.find(({ n }) => n === one?.annotation.page);
    if (!one || !page) return false;
    pages.bring(page, one.rects[0]![1]);
    flash(one.marks, "flash", 1400);
    return true;
  }

  return {
    legend,
    tip: tip.el,
    place,
    drop,
    highlightTarget: (kind, ids) => {
      lit = kind && ids?.length ? { kind, ids: [...ids] } : null;
      return paint();
    },
    scrollToTarget: (kind, id) => scrollTo((annotation) => names(annotation, kind, [id])),
    scrollToAnnotation: (id) => scrollTo((annotation) => annotation.id === id),
    get annotations(): ShownAnnotation[] {
      return placed.map((one) => {
        const { id, target, certainty, page, quote } = one.annotation;
        const { kind, ids, role } = target;
        const about = { owner: ownerOf(one.annotation), certainty: certainty || "direct", quote: quote || "" };
        return { id, kind, ids: [...ids], role, ...about, placed: one.rects.length > 0, page, lit: isLit(one) };
      });
    },
  };
}

/** Those this version knows. A chain's file can hold anything, also where a list should be. */
function shownOf(list: unknown): Annotation[] {
  const isShown = (entry: Partial<Annotation> | null) =>
    KIND_WORD.has(entry?.target?.kind ?? "") && Number.isInteger(entry!.page) && Array.isArray(entry!.target!.ids);
  return Array.isArray(list) ? list.filter(isShown) : [];
}

function byPage(placed: PlacedAnnotation[]): Map<number, PlacedAnnotation[]> {
  const groups = new Map<number, PlacedAnnotation[]>();
  for (const one of placed) {
    const { page } = one.annotation;
    groups.set(page, [...(groups.get(page) ?? []), one]);
  }
  return groups;
}

function inReadingOrder({ rects: [one] }: PlacedAnnotation, { rects: [other] }: PlacedAnnotation): number {
  return one && other ? one[1] - other[1] || one[0] - other[0] : 0;
}

const areaOf = (rects: PageRect[]): number => rects.reduce((area, [x0, y0, x1, y1]) => area + (x1 - x0) * (y1 - y0), 0);

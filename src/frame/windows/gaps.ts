import { h } from "../../base";
import { followPointer } from "../follow-pointer";
import { type Gap, sizesWithGapAt } from "../layout";
import type { Desk } from "./desk";
import { setPlace } from "./rects";
import { save } from "./save";

const KEY_STEP = 16;

/**
 * One bar for each gap of the last layout, used again from pass to pass so that a drag or the focus stays on it.
 * `layOut` shows what a bar changed.
 */
export function placeGaps(desk: Desk, layOut: () => void): void {
  const { gapBars, placed, gap, workspace } = desk;
  while (gapBars.length < placed.gaps.length) {
    const bar = gapBar(desk, gapBars.length, layOut);
    gapBars.push(bar);
    workspace.append(bar);
  }
  gapBars.forEach((bar, index) => {
    const between = placed.gaps[index];
    bar.hidden = !between;
    if (between) showGap(bar, between, gap);
  });
}

/** Sets a gap's start, as far as the windows beside it allow. The next layout shows it. */
export function setGap(desk: Desk, gap: Gap, position: number): void {
  gap.split.sizes = sizesWithGapAt(gap, position, desk.gap) ?? gap.split.sizes;
}

function showGap(bar: HTMLElement, { isRow, at, rect, sizes, index }: Gap, gap: number): void {
  setPlace(bar, isRow ? { ...rect, x: at, w: gap } : { ...rect, y: at, h: gap });
  const way = isRow ? "side by side" : "above and below";
  const pair = sizes[index]! + sizes[index + 1]!;
  const attributes = {
    "aria-orientation": isRow ? "vertical" : "horizontal",
    "aria-label": `Resize the windows ${way}`,
    "aria-valuenow": String(pair ? Math.round((100 * sizes[index]!) / pair) : 50),
    title: `Drag to resize the windows ${way}. Double-click to reset.`,
  };
  for (const [name, value] of Object.entries(attributes)) bar.setAttribute(name, value);
}

function gapBar(desk: Desk, index: number, layOut: () => void): HTMLElement {
  const bar = h("div", { class: "wm-gap", role: "separator", tabindex: 0, "aria-valuemin": 0, "aria-valuemax": 100 });
  const gap = () => desk.placed.gaps[index];

  function moveTo(position: number): void {
    const between = gap();
    if (!between) return;
    setGap(desk, between, position);
    layOut();
  }

  function reset(): void {
    const between = gap();
    if (!between) return;
    between.split.sizes = null;
    layOut();
    save(desk);
  }

  bar.addEventListener("pointerdown", async (press) => {
    if (press.button !== 0) return;
    bar.classList.add("wm-dragging");
    document.body.classList.add("wm-resizing");
    await followPointer(bar, press, (event) => {
      const { left, top } = desk.workspace.getBoundingClientRect();
      const { clientLeft, clientTop } = desk.workspace;
      const along = gap()?.isRow ? event.clientX - left - clientLeft : event.clientY - top - clientTop;
      moveTo(along - desk.gap / 2);
    });
    bar.classList.remove("wm-dragging");
    document.body.classList.remove("wm-resizing");
    save(desk);
  });

  bar.addEventListener("dblclick", reset);

  bar.addEventListener("keydown", (event) => {
    const between = gap();
    if (!between || event.ctrlKey || event.altKey || event.metaKey) return;
    const [back, on] = between.isRow ? ["ArrowLeft", "ArrowRight"] : ["ArrowUp", "ArrowDown"];
    if (event.key === "Enter") reset();
    else {
      const steps = new Map([
        [back, -KEY_STEP],
        [on, KEY_STEP],
        ["Home", -between.room],
        ["End", between.room],
      ]);
      const step = steps.get(event.key);
      if (step === undefined) return;
      moveTo(between.at + step);
      save(desk);
    }
    event.preventDefault();
  });

  return bar;
}

import { asksForMenu, CorvaneKeys, followPointer } from "../frame";
import type { KeyId } from "../frame/types";
import type { Timeline } from "./timeline";
import { clamp } from "./timeline-scale";

/** A drag this near the marked date lands on it. */
const SNAP_PX = 8;
/** How much further sideways than up or down a finger goes that drags the date. */
const SIDEWAYS_PX = 4;

/** The part of the scale that an element shows, from its left edge to its right. */
export interface Shown {
  f0: number;
  f1: number;
}

/** Lets the element's key presses move the date. */
export function keys(el: HTMLElement | SVGElement, timeline: Timeline): void {
  el.addEventListener("keydown", (event) => {
    // With these held a press is the system's: Alt+Left goes back a page.
    const press = event as KeyboardEvent;
    if (!timeline.ready || press.altKey || press.ctrlKey || press.metaKey) return;
    if (move(press, timeline)) press.preventDefault();
  });
}

/** False where the press is none of the timeline's. */
function move(press: KeyboardEvent, timeline: Timeline): boolean {
  const is = (id: KeyId, loose = false) => CorvaneKeys.is(press, id, { loose });
  const go = (screenDir: number, isFar = press.shiftKey) =>
    timeline.step(screenDir, isFar ? 5 : 1) || timeline.nudge(screenDir, isFar ? 10 : 1);
  const later = timeline.presentOnLeft ? -1 : 1;
  if (is("time.back", true)) go(-1);
  else if (is("time.forward", true)) go(1);
  else if (is("time.start")) timeline.set(timeline.fromFrac(0), "key");
  else if (is("time.end")) timeline.set(timeline.fromFrac(1), "key");
  else if (timeline.mark && is("time.snap", true)) timeline.snapToMark();
  // The other keys that move any slider: up is more, and a page is far.
  else if (press.key === "ArrowUp") go(later);
  else if (press.key === "ArrowDown") go(-later);
  else if (press.key === "PageUp") go(later, true);
  else if (press.key === "PageDown") go(-later, true);
  else return false;
  return true;
}

/**
 * Lets a drag across the element set the date. The insets are the pixels at its sides that hold no dates, asked at every
 * move because names may need more room meanwhile.
 */
export function drag(
  el: HTMLElement | SVGSVGElement,
  timeline: Timeline,
  source: string,
  insetLeft: () => number = () => 0,
  insetRight: () => number = () => 0,
  view: () => Shown = () => ({ f0: 0, f1: 1 }),
): void {
  function follow(event: PointerEvent): void {
    const box = el.getBoundingClientRect();
    const left = insetLeft();
    const width = Math.max(1, (el.clientWidth || box.width) - left - insetRight());
    timeline.set(dateAt(event.clientX - box.left - el.clientLeft - left, width, timeline, view()), source);
  }

  (el as HTMLElement).addEventListener("pointerdown", (event) => {
    if (event.button !== 0 || asksForMenu(event) || !timeline.ready) return;
    // A finger may scroll what it touches: it sets the date once it goes sideways, or by a tap.
    let drags = event.pointerType === "mouse";
    void followPointer(el, event, (to) => {
      drags ||= Math.abs(to.clientX - event.clientX) - Math.abs(to.clientY - event.clientY) > SIDEWAYS_PX;
      if (drags) follow(to);
    }).then((end) => !drags && end.type === "pointerup" && follow(end));
    event.preventDefault();
    focusQuietly(el);
    if (drags) follow(event);
  });
}

/** The date `x` pixels along a track, or the marked date when that is near. */
export function dateAt(x: number, width: number, timeline: Timeline, { f0, f1 }: Shown): number {
  const { mark, min, max } = timeline;
  if (mark && min! <= mark.key && mark.key <= max!) {
    const at = ((timeline.frac(mark.key) - f0) / (f1 - f0)) * width;
    if (Math.abs(x - at) <= SNAP_PX) return mark.key;
  }
  return timeline.fromFrac(f0 + clamp(x / width, 0, 1) * (f1 - f0));
}

/** The keyboard goes on from where the pointer is, without a ring for whoever uses no keyboard. */
export function focusQuietly(el: HTMLElement | SVGElement): void {
  el.focus({ preventScroll: true, focusVisible: false } as FocusOptions);
}

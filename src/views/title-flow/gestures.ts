/** The pointer on the field: it pans, zooms, and carries sheets by their headings. */
import { wheelMove, wheelZoom } from "../wheel";
import { carrySheet } from "./carrying";
import { CLICK_REACH, type Flow, isPanning } from "./context";
import { setView, zoomAt } from "./field";
import { unhover } from "./hover";
import { type RightPan, watchMenus } from "./right-button";
import type { FlowView } from "./types";
import { clampZoom, zoomed } from "./view";

type Spot = readonly [x: number, y: number];
interface Pan {
  id: number;
  start: Spot;
  view: FlowView;
  moved: boolean;
  right: RightPan | null;
}
interface Pinch {
  distance: number;
  middle: Spot;
  view: FlowView;
}

export function attachGestures(flow: Flow): void {
  const { field, note } = flow.parts;
  const pointers = new Map<number, Spot>();
  const menus = watchMenus(field);
  let pan: Pan | null = null;
  let pinch: Pinch | null = null;

  const spotOf = ({ clientX, clientY }: MouseEvent): Spot => {
    const { left, top } = field.getBoundingClientRect();
    return [clientX - left - field.clientLeft, clientY - top - field.clientTop];
  };
  const setPanning = (on: boolean) => {
    if (on === isPanning(flow)) return;
    field.classList.toggle("tf-panning", on);
    if (on) unhover(flow);
  };

  // Wherever it lands, a new press ends what the last drag left behind: a right-button drag and a pinch send no click.
  field.addEventListener(
    "pointerdown",
    () => {
      flow.justPanned = false;
    },
    true,
  );

  field.addEventListener("pointerdown", (event) => {
    const target = event.target as Element;
    const isButtonUsed = event.pointerType !== "mouse" || event.button === 0 || event.button === 2;
    if (!isButtonUsed || flow.dropSheet || note.contains(target) || target.closest("button, a, input")) return;
    // The first finger or the mouse is down anew, so whatever is still counted was lost outside the page.
    if (event.isPrimary) {
      pointers.clear();
      pan?.right?.end(false, false);
      pan = pinch = null;
    }
    const heading = target.closest<HTMLElement>(".tf-heading");
    if (heading && event.button === 0 && pointers.size === 0) return carrySheet(flow, heading, event);
    flow.glide.stop();
    pointers.set(event.pointerId, spotOf(event));
    if (pointers.size === 1) {
      const right = event.pointerType === "mouse" && event.button === 2 ? menus.startPan() : null;
      pan = { id: event.pointerId, start: spotOf(event), view: flow.view, moved: false, right };
    } else if (pointers.size === 2) {
      if (pan?.moved) flow.justPanned = true;
      pan = null;
      pinch = { ...gripOf(pointers), view: flow.view };
      setPanning(true);
    }
  });

  field.addEventListener("pointermove", (event) => {
    if (!pointers.has(event.pointerId)) return;
    // The button came up where the field couldn't hear it.
    if (event.pointerType === "mouse" && event.buttons === 0) return release(event);
    const at = spotOf(event);
    pointers.set(event.pointerId, at);
    if (pinch && pointers.size === 2) {
      const { distance, middle } = gripOf(pointers);
      const k = clampZoom((pinch.view.k * distance) / pinch.distance, flow.size, flow.world);
      setView(flow, zoomed(pinch.view, k, pinch.middle, middle));
    } else if (pan?.id === event.pointerId) {
      const [dx, dy] = [at[0] - pan.start[0], at[1] - pan.start[1]];
      if (!pan.moved) {
        if (Math.hypot(dx, dy) < CLICK_REACH) return;
        pan.moved = true;
        field.setPointerCapture(event.pointerId);
        setPanning(true);
      }
      setView(flow, { ...pan.view, tx: pan.view.tx + dx, ty: pan.view.ty + dy });
    }
  });

  function release(event: PointerEvent): void {
    if (!pointers.delete(event.pointerId)) return;
    const ended = pan?.id === event.pointerId ? pan : null;
    if (ended?.moved) flow.justPanned = true;
    if (pointers.size < 2) pinch = null;
    if (ended) pan = null;
    if (pointers.size === 0) setPanning(false);
    ended?.right?.end(ended.moved, event.type !== "pointercancel");
  }
  field.addEventListener("pointerup", release);
  field.addEventListener("pointercancel", release);

  field.addEventListener(
    "click",
    (event) => {
      if (!flow.justPanned) return;
      flow.justPanned = false;
      event.stopPropagation();
      event.preventDefault();
    },
    true,
  );

  field.addEventListener(
    "wheel",
    (event) => {
      if (!flow.laidOut) return;
      event.preventDefault();
      if (flow.dropSheet) return; // it would slip from under the pointer
      flow.glide.stop();
      const [dx, dy] = wheelMove(event, flow.size.h);
      const zooms = event.ctrlKey || event.metaKey;
      if (!zooms && (event.shiftKey || Math.abs(dx) > Math.abs(dy)))
        setView(flow, { ...flow.view, tx: flow.view.tx - (dx || dy) });
      else if (dy) zoomAt(flow, ...spotOf(event), wheelZoom(dy), false);
    },
    { passive: false },
  );

  // The view is its only motion: a browser would scroll to whatever takes the focus.
  field.addEventListener("scroll", () => field.scrollTo(0, 0));
}

function gripOf(pointers: ReadonlyMap<number, Spot>): { distance: number; middle: Spot } {
  const [a, b] = [...pointers.values()] as [Spot, Spot];
  return { distance: Math.hypot(b[0] - a[0], b[1] - a[1]) || 1, middle: [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2] };
}

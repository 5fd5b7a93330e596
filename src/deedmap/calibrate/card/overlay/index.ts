import { svg } from "../../../../base";
import type { Card } from "../card";
import { draggable, sheetDrags, toolDrags } from "./dragging";
import { arrowMarks, barMarks, pointMarks, sheetMarks } from "./marks";
import * as views from "./views";

/** The tools drawn over the map, with their handles. Only these take the pointer. */
export interface Overlay extends views.Views {
  /** Throws all away and draws it again: the map has moved. */
  paint(): void;
  pointerAt(event: MouseEvent): [x: number, y: number];
}

export function create(card: Card): Overlay {
  const { st, stage, deedmap } = card;
  const surface = svg("svg", { class: "sheet-tools dm-paper", "aria-hidden": "true" });
  stage.append(surface);
  const drags = { ...sheetDrags(card), ...toolDrags(card) };

  function paint(): void {
    const size = st.open && st.L && card.onMap() && deedmap.writable ? deedmap.sheetSize(st.L.id) : null;
    surface.classList.toggle("picking", !!st.picking);
    surface.replaceChildren(...(size ? marks(size) : []));
    card.showLive();
  }

  function marks(size: { w: number; h: number }): Element[] {
    const base = card.basePl();
    const view = { card, size, onScreen: (spot: [number, number]) => card.onScreen(spot, base), drags, draggable };
    const { size: sizeUsed, rot: turnUsed } = st.shown;
    const isRough = { size: sizeUsed && st.size === "rough", turn: turnUsed && st.rotation === "rough" };
    const isManual = sizeUsed && st.size === "manual";
    return [
      ...((isManual && st.manual === "handles") || isRough.size || isRough.turn ? sheetMarks(view) : []),
      ...(isManual && st.manual === "points" ? pointMarks(view) : []),
      ...(sizeUsed && st.size === "bar" && st.bar ? barMarks(view, st.bar) : []),
      ...(turnUsed && st.rotation === "arrow" && st.arrow?.len ? arrowMarks(view, st.arrow) : []),
    ];
  }

  function pointerAt({ clientX, clientY }: MouseEvent): [number, number] {
    const { left, top } = stage.getBoundingClientRect();
    return [clientX - left, clientY - top];
  }

  // The map zooms under a handle as it does anywhere else.
  surface.addEventListener(
    "wheel",
    (event) => {
      event.preventDefault();
      const { deltaX, deltaY, deltaMode, clientX, clientY, ctrlKey, shiftKey } = event;
      const same = { deltaX, deltaY, deltaMode, clientX, clientY, ctrlKey, shiftKey };
      stage
        .querySelector("canvas")
        ?.dispatchEvent(new WheelEvent("wheel", { ...same, bubbles: true, cancelable: true }));
    },
    { passive: false },
  );

  return { paint, pointerAt, ...views.create(card) };
}

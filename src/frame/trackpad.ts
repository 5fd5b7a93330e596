import { CorvaneRealms } from "./realms";

/** Two fingers on a trackpad, as Safari tells of them: how far they are spread, beside where they began. */
interface GestureEvent extends UIEvent {
  scale: number;
  clientX: number;
  clientY: number;
}

declare global {
  interface DocumentEventMap {
    gesturestart: GestureEvent;
    gesturechange: GestureEvent;
  }
}

/** How many pixels the wheel turns as they spread to e times the distance: at twice, a deed is about twice as large. */
const TURN_PX = 200;

/**
 * Two fingers that spread on a trackpad turn the wheel with Ctrl held. Safari has events of their own for them, and
 * would magnify every window at once. Here they turn the wheel there too.
 */
export function turnWheelByTrackpad(): void {
  if ("ontouchstart" in window) return; // there they are fingers on the screen itself, heard of one by one
  let before = 1;

  function turn(event: GestureEvent): void {
    const { type, target, scale, clientX, clientY } = event;
    const deltaY = type === "gesturestart" ? 0 : -TURN_PX * Math.log(scale / before);
    before = scale;
    const wheel = { deltaY, clientX, clientY, ctrlKey: true, bubbles: true, cancelable: true };
    if (!target!.dispatchEvent(new WheelEvent("wheel", wheel))) event.preventDefault();
  }

  CorvaneRealms.on("gesturestart", turn);
  CorvaneRealms.on("gesturechange", turn);
}

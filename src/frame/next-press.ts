import { CorvaneRealms } from "./realms";

/** A finger that taps is gone at once. What it pointed at is left by the next press, wherever that is. */
export function onNextPress(leave: (press: PointerEvent) => void): void {
  const off = CorvaneRealms.on(
    "pointerdown",
    (press) => {
      off();
      leave(press);
    },
    true,
  );
}

import { CorvaneRealms } from "../../../frame";
import type { ConsoleHost } from "../types";

const LASTS_MS = 6000;

/** Eased in and out; both from 0 to 1. */
const eased = (part: number): number => (part < 0.5 ? 2 * part ** 2 : 1 - (2 - 2 * part) ** 2 / 2);

/** The map drawn through time, from the oldest deed to today. A touch of anything stops it where it is. */
export function createReplay({
  chainView,
  timeline,
  manager,
}: Pick<ConsoleHost, "chainView" | "timeline" | "manager">) {
  let stop = () => {};

  return (): void => {
    const range = chainView.range();
    if (!range) return;
    const { min, max } = range;
    stop();
    manager.open("map");
    if (matchMedia("(prefers-reduced-motion: reduce)").matches) {
      timeline.set(max, "replay");
      return;
    }

    let frame = 0;
    const ends = (["pointerdown", "keydown", "wheel"] as const).map((type) =>
      CorvaneRealms.on(type, () => stop(), { capture: true, passive: true }),
    );
    stop = () => {
      cancelAnimationFrame(frame);
      for (const end of ends) end();
      stop = () => {};
    };

    const begun = performance.now();
    const draw = (now: number) => {
      const part = Math.min(1, Math.max(0, now - begun) / LASTS_MS);
      timeline.set(min + (max - min) * eased(part), "replay");
      if (part < 1) frame = requestAnimationFrame(draw);
      else stop();
    };
    timeline.set(min, "replay");
    frame = requestAnimationFrame(draw);
  };
}

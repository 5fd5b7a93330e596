import { cdp } from "vitest/browser";
import { pause } from "../base";

export interface Point {
  x: number;
  y: number;
}

/** A real mouse, which the page can't tell from a hand's. */
export async function drag(from: Point, ...way: Point[]): Promise<void> {
  await press(from, ...way);
  await mouse("mouseReleased", way.at(-1)!, 0);
}

export async function press(from: Point, ...way: Point[]): Promise<void> {
  await mouse("mouseMoved", from, 0);
  await mouse("mousePressed", from, 1);
  for (const point of way) await mouse("mouseMoved", point, 1);
}

/** `time`: when the hand did it, by the page's clock. What is asked of two presses then holds on a busy machine too. */
export async function mouse(
  type: "mouseMoved" | "mousePressed" | "mouseReleased",
  point: Point,
  buttons: number,
  time = performance.now(),
) {
  const at = shown(point);
  const button = type === "mouseMoved" && !buttons ? "none" : "left";
  const timestamp = (performance.timeOrigin + time) / 1000;
  await cdp().send("Input.dispatchMouseEvent", { type, ...at, button, buttons, clickCount: 1, timestamp });
}

/** Real fingers, each step with where they all are. They scroll what lies under them where the page lets them. */
export async function touch(...way: Point[][]): Promise<void> {
  const send = (type: "touchStart" | "touchMove" | "touchEnd", fingers: Point[]) =>
    cdp().send("Input.dispatchTouchEvent", { type, touchPoints: fingers.map((at, id) => ({ ...shown(at), id })) });
  for (const [step, fingers] of way.entries()) await send(step ? "touchMove" : "touchStart", fingers);
  await pause(100); // lifted at once, they would throw what they scroll, which then goes on by itself
  await send("touchEnd", []);
}

/** The page under test may be shown smaller than it is. */
function shown({ x, y }: Point): Point {
  const { left, top, width } = window.frameElement!.getBoundingClientRect();
  const scale = width / innerWidth;
  return { x: left + x * scale, y: top + y * scale };
}

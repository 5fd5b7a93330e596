import type { Core } from "./core";
import type { Inputs } from "./inputs";
import { isUsable } from "./sessions";

const DRAG_PX = 4;
const MOVE_MS = 60;
const WHEEL_MS = 80;
const BUTTONS = ["left", "middle", "right"];
/** Where the wheel turns while no picture is drawn. */
const SOMEWHERE = { x: 640, y: 400 };

interface Point {
  x: number;
  y: number;
}

/** The owner's mouse and wheel on the picture of the page. */
export function listenToMouse(core: Core, inputs: Inputs, isOnScreen: () => boolean, askTake: () => void): void {
  const { ui } = core;
  const { img, area, page } = ui;
  let press: { id: string; at: Point; from: Point; button: string; dragging: boolean } | null = null;
  let isSecond = false;
  let dragged = false;
  let moved = 0;
  let next: Point | null = null;
  let moving: ReturnType<typeof setTimeout> | undefined;
  let wheel: (Point & { dx: number; dy: number }) | null = null;

  const isOwners = () => isUsable(core.front()) && !!core.front()?.yours;

  /** In the page's own pixels. */
  function pointOf({ clientX, clientY }: MouseEvent): Point | null {
    const { left, top, width, height } = img.getBoundingClientRect();
    if (!width || !height || !img.naturalWidth) return null;
    return {
      x: Math.round(((clientX - left) * img.naturalWidth) / width),
      y: Math.round(((clientY - top) * img.naturalHeight) / height),
    };
  }

  function move(to: Point): void {
    next = to;
    const left = moved + MOVE_MS - performance.now();
    if (left <= 0) sendMove();
    else moving ??= setTimeout(sendMove, left);
  }

  function sendMove(): void {
    clearTimeout(moving);
    moving = undefined;
    if (next && isOwners()) {
      moved = performance.now();
      inputs.send({ kind: "move", ...next });
    }
    next = null;
  }

  img.addEventListener("pointerdown", (event) => {
    const at = pointOf(event);
    if (!at || event.button === 1 || !isUsable(core.front())) return;
    dragged = false;
    page.focus({ preventScroll: true });
    if (!isOwners()) {
      askTake();
      return;
    }
    inputs.flush();
    const from = { x: event.clientX, y: event.clientY };
    press = { id: core.state.cur, at, from, button: BUTTONS[event.button] ?? "left", dragging: false };
    img.setPointerCapture(event.pointerId);
  });
  // Only this event tells which of several presses it is; and it would take the focus, or drag the picture away.
  img.addEventListener("mousedown", (event) => {
    isSecond = event.button === 0 && event.detail > 0 && event.detail % 2 === 0;
    if (event.button !== 1 && isUsable(core.front())) event.preventDefault();
  });

  img.addEventListener("pointermove", (event) => {
    const at = pointOf(event);
    if (!at || !isOwners()) return;
    if (press && !press.dragging) {
      if (Math.hypot(event.clientX - press.from.x, event.clientY - press.from.y) <= DRAG_PX) return;
      press.dragging = true;
      inputs.send({ kind: "down", ...press.at, button: press.button });
    }
    move(at);
  });

  function release(event: PointerEvent): void {
    const ended = press;
    press = null;
    // Another browser may have come to the front meanwhile: it wasn't the one pressed.
    if (!ended || ended.id !== core.state.cur || !isOwners()) return;
    const { at, button, dragging } = ended;
    dragged = dragging;
    if (dragging) {
      next = null;
      inputs.send({ kind: "up", ...((event.type === "pointerup" && pointOf(event)) || at), button });
    } else if (event.type === "pointerup" && !isSecond) inputs.send({ kind: "click", ...at, button });
  }
  img.addEventListener("pointerup", release);
  // Without its end, the page would go on dragging.
  img.addEventListener("pointercancel", release);

  img.addEventListener("dblclick", (event) => {
    const at = pointOf(event);
    if (at && !dragged && isOwners()) inputs.send({ kind: "click", ...at, double: true });
  });
  page.addEventListener("contextmenu", (event) => {
    if (isUsable(core.front())) event.preventDefault();
  });

  area.addEventListener(
    "wheel",
    (event) => {
      const browser = core.front();
      if (!isUsable(browser) || event.ctrlKey || ui.select.contains(event.target as Node)) return;
      if (!browser.yours) {
        if (core.state.zoom !== "fit") return; // it scrolls the picture
        if (!isOnScreen()) event.preventDefault();
        askTake();
        return;
      }
      if (isOnScreen()) return;
      event.preventDefault();
      if (!wheel) {
        wheel = { ...(pointOf(event) ?? SOMEWHERE), dx: 0, dy: 0 };
        setTimeout(sendWheel, WHEEL_MS);
      }
      wheel.dx += event.deltaX;
      wheel.dy += event.deltaY;
    },
    { passive: false },
  );

  function sendWheel(): void {
    const { x, y, dx, dy } = wheel!;
    wheel = null;
    if (isOwners()) inputs.send({ kind: "scroll", x, y, dx: Math.round(dx), dy: Math.round(dy) });
  }
}

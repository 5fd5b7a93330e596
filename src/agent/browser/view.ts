import type { Core } from "./core";
import { isLive } from "./sessions";
import { fitting, stepFrom, type Zoom } from "./zoom";

/** Where the page is drawn in the page element, and at what scale. */
export interface Drawn {
  k: number;
  x: number;
  y: number;
  w: number;
  h: number;
}

const PAD = 16;
const SMALLEST = 50;
const SETTLED_MS = 250;

/** How large the page is drawn, and what lies over it. */
export function createView(core: Core, isOnScreen: () => boolean, resize: (w: number, h: number) => void) {
  const { ui, state } = core;
  let settling: ReturnType<typeof setTimeout> | undefined;
  let asked = "";
  let wanted = "";

  const isFilling = () => {
    const browser = core.front();
    return isLive(browser) && !!browser.yours && state.zoom === "fit";
  };

  function box(): Drawn | null {
    const drawn = isOnScreen() ? ui.screen.querySelector("canvas") : ui.img;
    const own = drawn && ("naturalWidth" in drawn ? drawn.naturalWidth : drawn.width);
    const at = drawn?.getBoundingClientRect();
    if (!own || !at?.width) return null;
    const from = ui.page.getBoundingClientRect();
    return { k: at.width / own, x: at.left - from.left, y: at.top - from.top, w: at.width, h: at.height };
  }

  function layOut(): void {
    const isFit = state.zoom === "fit";
    ui.area.classList.toggle("scaled", !isFit);
    ui.fit.setAttribute("aria-pressed", String(isFit));
    const { naturalWidth: width, naturalHeight: height } = ui.img;
    if (!isOnScreen()) {
      const area = { width: ui.area.clientWidth, height: ui.area.clientHeight };
      const scale = state.zoom === "fit" ? fitting(area, { width, height }, isFilling() ? 0 : PAD) : state.zoom;
      const hasPicture = !!state.shown && width > 0;
      if (hasPicture) ui.img.style.width = `${Math.round(width * scale)}px`;
      ui.scale.textContent = hasPicture ? `${Math.round(scale * 100)}%` : "";
    }
    place();
  }

  /** Where the agent points, and the frame round the remote screen. */
  function place(): void {
    const browser = core.front();
    const at = box();
    const { pointer } = browser ?? {};
    const points = !!at && !!pointer && !browser?.yours && isLive(browser) && !ui.area.hidden;
    ui.pointer.hidden = !points;
    if (points) {
      const [left, top] = [at.x + pointer.x * at.k, at.y + pointer.y * at.k].map(Math.round);
      Object.assign(ui.pointer.style, { left: `${left}px`, top: `${top}px` });
      ui.pointer.classList.toggle("rings", /click|drag|mouse_down/.test(pointer.kind ?? ""));
    }
    const framed = isOnScreen() && !!at;
    ui.frame.hidden = !framed;
    if (framed) {
      const edges = { left: at.x, top: at.y, width: at.w, height: at.h };
      for (const [name, px] of Object.entries(edges)) ui.frame.style.setProperty(name, `${px}px`);
    }
    placeList(at);
  }
  let placeList: (at: Drawn | null) => void = () => {};

  /** While the owner drives, the browser's own screen takes the room there is. */
  function fill(): void {
    const browser = core.front();
    const fills = isFilling();
    ui.area.classList.toggle("filled", fills);
    const [w, h] = [Math.round(ui.area.clientWidth), Math.round(ui.area.clientHeight)];
    const key = fills && w >= SMALLEST && h >= SMALLEST ? `${browser!.id} ${w} ${h}` : "";
    // The same size again doesn't start the wait afresh: the window is drawn at every change of the page.
    if (key === wanted) return;
    wanted = key;
    clearTimeout(settling);
    if (!key || key === asked) return;
    settling = setTimeout(() => {
      asked = key;
      resize(w, h);
    }, SETTLED_MS);
  }

  const scaleNow = () => (state.zoom === "fit" ? (box()?.k ?? 1) : state.zoom);

  return {
    box,
    layOut,
    fill,
    /** The list that stands open on the page is placed with the rest. */
    onPlace(then: (at: Drawn | null) => void): void {
      placeList = then;
    },
    zoomBy: (by: 1 | -1): Zoom => stepFrom(scaleNow(), by),
  };
}

export type View = ReturnType<typeof createView>;

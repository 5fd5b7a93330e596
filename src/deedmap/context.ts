import { createElements, type Elements } from "./elements";
import type { LotEditor } from "./lot-editor/types";
import type { Parts } from "./parts";
import { type MapState, newState } from "./state";
import type { DeedMapDeps, Feet, MapLayer, Placement } from "./types";
import { nextFrame } from "./view/frames";
import { createPictures, type Pictures } from "./view/pictures";
import { meet, type Sight } from "./view/sight";
import { layerMatrix, type Matrix } from "./view/transform";

/**
 * One map window: its state, its elements, and the functions that its files install for one another.
 *
 * A painter draws on `surface`, in display pixels from the canvas's top left, and skips what lies outside `sight()`.
 * Shapes are traced once, in their layer's own feet from a near origin, and drawn through `layerMatrix`: a canvas path
 * keeps only seven digits. Outlines wider than a pixel are fastest as one kept `Path2D` a lot, thinner ones as one
 * joined path. A layer of thousands of shapes is painted through `pictures`.
 */
export interface MapContext extends Parts {
  st: MapState;
  els: Elements;
  deps: DeedMapDeps;

  /** In editions that have one. */
  lotEditor: LotEditor | null;

  /** What is painted on now: the canvas, or a layer's kept picture. */
  surface: CanvasRenderingContext2D;
  pictures: Pictures;
  /** The canvas's displayed size, read once a frame: reading it lays the page out. */
  size(): { w: number; h: number };
  /** Device pixels for a display pixel, in the window that the map is in now. */
  ratio(): number;
  /** The part of the canvas worth painting, in its pixels: a kept picture reaches beyond its edges. */
  sight(): Sight;
  /** Whether something that lies there must be painted. Of a kept picture, only what changed may be. */
  isWanted(box: Sight): boolean;
  /** Draws a layer's own feet, north up and counted from `origin`. Line widths are then in feet: divide by the view's k. */
  layerMatrix(placement: Partial<Placement>, origin?: Feet): Matrix;
  toScreen(e: number, n: number): [x: number, y: number];
  toMap(x: number, y: number): [e: number, n: number];

  /** Asks for a frame. Many asks paint once. */
  draw(): void;
  /** The layer list, tray, details, empty card and map, drawn again. */
  renderAll(): void;
  setStatus(text?: string, kind?: "" | "saving" | "ok" | "err" | "ro"): void;
  layerById(id: string | null | undefined): MapLayer | null;
}

export function createContext(root: HTMLElement, deps: DeedMapDeps): MapContext {
  const st = newState();
  const els = createElements(root);
  let frame: { w: number; h: number } | null = null;
  let queued = false;

  /** None of a closed window's, without a question that would lay the page out. */
  const readSize = () =>
    root.closest("[hidden]") ? { w: 0, h: 0 } : { w: els.canvas.clientWidth, h: els.canvas.clientHeight };
  const size = () => frame ?? readSize();

  function draw(): void {
    if (queued) return;
    queued = true;
    // The map may have moved to a window of its own.
    nextFrame(root.ownerDocument.defaultView ?? window, () => {
      queued = false;
      frame = readSize();
      try {
        map.painting.paintFrame();
      } finally {
        frame = null;
      }
    });
  }

  const core: Omit<MapContext, keyof Parts> = {
    st,
    els,
    deps,
    lotEditor: null,
    surface: els.canvas.getContext("2d")!,
    pictures: undefined as unknown as Pictures,
    size,
    ratio: () => root.ownerDocument.defaultView?.devicePixelRatio || 1,
    sight: () => map.pictures.sight() ?? { x0: 0, y0: 0, x1: size().w, y1: size().h },
    isWanted: (box) => (map.pictures.sight() ? map.pictures.isWanted(box) : meet(map.sight(), box)),
    layerMatrix: (placement, origin) => layerMatrix(st.view, size(), placement, origin),
    toScreen(e, n) {
      const { w, h } = size();
      return [(e - st.view.e) * st.view.k + w / 2, h / 2 - (n - st.view.n) * st.view.k];
    },
    toMap(x, y) {
      const { w, h } = size();
      return [(x - w / 2) / st.view.k + st.view.e, st.view.n - (y - h / 2) / st.view.k];
    },
    draw,
    renderAll() {
      map.layerList.render();
      map.layerList.renderTray();
      map.inspector.render();
      map.layerList.renderEmpty();
      draw();
    },
    setStatus(text = "", kind = "") {
      els.status.textContent = text;
      els.status.dataset.kind = kind;
    },
    layerById: (id) => (id && st.doc?.layers.find((layer) => layer.id === id)) || null,
  };

  const map = core as MapContext; // the rest is installed before anything runs
  map.pictures = createPictures(map);
  return map;
}

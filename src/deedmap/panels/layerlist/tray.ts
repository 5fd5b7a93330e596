import { drawSmall, h } from "../../../base";
import type { MapContext } from "../../context";
import { frameOf } from "../../layers/frame";
import { nameOf, typeLabel } from "../../layers/layer";
import type { LoadEntry } from "../../state";
import type { MapLayer } from "../../types";

type Segment = [x0: number, y0: number, x1: number, y1: number];

const WIDTH = 112;
const HEIGHT = 72;

/** The layers that wait to be positioned, as cards on the map. */
export function trayCards(map: MapContext): HTMLElement[] {
  const { st } = map;
  const waiting = (st.doc?.layers ?? []).filter(
    (layer) => map.placing.isMovable(layer) && !layer.locked && layer.visible && layer.id !== st.place?.id,
  );
  if (!waiting.length) return [];
  return [
    h("h3", { class: "dm-tray-heading", text: "Unplaced · position unknown" }),
    h("div", { class: "dm-tray-cards" }, ...waiting.map((layer) => card(map, layer))),
  ];
}

function card(map: MapContext, layer: MapLayer): HTMLElement {
  const { st } = map;
  const entry = st.cache.get(layer.id);
  const name = nameOf(layer);
  const kind = entry?.status === "error" ? "Could not load" : typeLabel(layer.type);
  return h(
    "div",
    { class: "dm-tray-card", "data-layer": layer.id },
    thumbnail(layer, entry, map.ratio()),
    h("b", { title: name, text: name }),
    h("span", { class: "dm-kind", text: kind }),
    h("button", {
      type: "button",
      class: "btn small primary",
      "data-dm": "position",
      "aria-label": `Position ${name}`,
      disabled: !map.placing.canStart(layer),
      text: "Position",
    }),
  );
}

// The cards are made again at every change, and a drawing may have 200,000 vertices.
const drawn = new WeakMap<LoadEntry, { of: string; canvas: HTMLCanvasElement }>();

function thumbnail(layer: MapLayer, entry: LoadEntry | undefined, ratio: number): HTMLCanvasElement {
  const of = JSON.stringify([entry?.status, layer.color, layer.variation, ratio]);
  const kept = entry && drawn.get(entry);
  if (kept?.of === of) return kept.canvas;
  const canvas = h("canvas", { width: WIDTH * ratio, height: HEIGHT * ratio, "aria-hidden": "true" });
  canvas.getContext("2d")!.scale(ratio, ratio);
  drawThumb(canvas, layer, entry);
  if (entry) drawn.set(entry, { of, canvas });
  return canvas;
}

/** A layer's picture on white paper, whole and north up. */
function drawThumb(canvas: HTMLCanvasElement, layer: MapLayer, entry?: LoadEntry): void {
  const surface = canvas.getContext("2d")!;
  surface.fillStyle = "#f4f5f7";
  surface.fillRect(0, 0, WIDTH, HEIGHT);
  if (entry?.status !== "ready") return;
  if (entry.img && entry.w && entry.h) {
    const scale = Math.min(WIDTH / entry.w, HEIGHT / entry.h);
    const [w, high] = [entry.w * scale, entry.h * scale];
    drawSmall(surface, entry.img, [(WIDTH - w) / 2, (HEIGHT - high) / 2, w, high]);
    return;
  }
  const box = frameOf(layer, entry, { e: 0, n: 0, scale: 1 });
  if (!box) return;
  const [x0, y0, x1, y1] = box;
  const scale = Math.min((WIDTH - 12) / Math.max(1, x1 - x0), (HEIGHT - 12) / Math.max(1, y1 - y0));
  const x = (at: number) => WIDTH / 2 + (at - (x0 + x1) / 2) * scale;
  const y = (at: number) => HEIGHT / 2 - (at - (y0 + y1) / 2) * scale;
  surface.beginPath();
  for (const [ax, ay, bx, by] of segments(entry)) {
    surface.moveTo(x(ax), y(ay));
    surface.lineTo(x(bx), y(by));
  }
  surface.strokeStyle = layer.color || "#333";
  surface.lineWidth = 1.2;
  surface.stroke();
}

function* segments({ dd, dxf }: LoadEntry): Iterable<Segment> {
  for (const { placed, a, b } of dd?.lines ?? []) if (placed && a && b) yield [a.e, a.n, b.e, b.n];
  for (const entity of dxf?.entities ?? []) {
    if (entity.type !== "path") continue;
    for (let i = 1; i < entity.pts.length; i++) yield [...entity.pts[i - 1]!, ...entity.pts[i]!];
  }
}

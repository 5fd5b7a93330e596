import { CorvaneUnits } from "../../geometry";
import type { MapContext } from "../context";
import { deedPainter } from "../layers/drawings";
import { cornersOf, frameOf } from "../layers/frame";
import { isKnownType, type LayerType, layerColor } from "../layers/layer";
import { sheetPainter, sheetSharpener } from "../layers/raster";
import { creditNodes, type TileProvider, tilePainter, tileProvider } from "../layers/tiles";
import { lotsPainter } from "../lots/painter";
import { lotsReach } from "../lots/reach";
import { lotsTeller } from "../lots/told";
import type { Painter, Painting } from "../parts";
import type { MapColors } from "../state";
import type { Bounds, MapLayer } from "../types";
import { niceStep, scaleBar } from "./scalebar";
import { boundsOf } from "./transform";

/** One frame: everything on the canvas, painted whole. */
export function create(map: MapContext) {
  const { st, els, deps } = map;
  const { canvas } = els;
  const surface = map.surface;
  const drawTiles = tilePainter(map);
  const painters: Record<Exclude<LayerType, "tiles">, Painter> = {
    raster: sheetPainter(map),
    cad: (layer, placement, entry, color) => entry.paint?.(layer, placement, entry, color),
    descdraw: deedPainter(map),
    lots: lotsPainter(map),
  };
  const complained = new WeakSet<MapLayer>();
  const sharpen = sheetSharpener(map);
  const tellLots = lotsTeller(map);

  function paintFrame(): void {
    const { w, h } = map.size();
    if (!w || !h) return;
    const ratio = map.ratio();
    const width = Math.round(w * ratio);
    const height = Math.round(h * ratio);
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
    st.colors ??= readColors(canvas);

    surface.setTransform(ratio, 0, 0, ratio, 0, 0);
    surface.globalAlpha = 1;
    surface.fillStyle = st.colors.bg;
    surface.fillRect(0, 0, w, h);
    drawGrid(w, h, st.colors.grid);

    Object.assign(st, { lotScenes: [], lotScene: null, lotGroups: [] });
    const credits = new Map<string, TileProvider>();
    st.doc?.layers.forEach((layer, index) => {
      if (layer.visible && paintLayer(layer, index)) {
        const provider = tileProvider(layer);
        if (!credits.has(provider.attribution)) credits.set(provider.attribution, provider);
      }
    });
    if (st.place) map.placing.drawHandles();
    deps.onPaint?.();
    showCredits([...credits.values()]);
    showScale();
    tellLots();
    sharpen();
  }

  /** Whether a basemap was drawn, which must be credited. */
  function paintLayer(layer: MapLayer, index: number): boolean {
    const { type } = layer;
    if (!isKnownType(type)) return false;
    surface.save();
    surface.globalAlpha = Math.min(1, Math.max(0, layer.opacity ?? 1));
    try {
      if (type === "tiles") return drawTiles(layer);
      const placement = map.placing.placementOf(layer);
      const entry = st.cache.get(layer.id);
      if (placement && entry?.status === "ready") painters[type](layer, placement, entry, layerColor(layer, index));
    } catch (error) {
      // One damaged layer must not take the map with it.
      if (!complained.has(layer)) console.error(`Layer ${layer.id} could not be painted:`, error);
      complained.add(layer);
    } finally {
      surface.restore();
    }
    return false;
  }

  function drawGrid(w: number, h: number, color: string): void {
    const step = niceStep(80 / st.view.k);
    const [west, north] = map.toMap(0, 0);
    const [east, south] = map.toMap(w, h);
    surface.beginPath();
    for (const e of multiples(step, west, east)) {
      const x = Math.round(map.toScreen(e, 0)[0]) + 0.5;
      surface.moveTo(x, 0);
      surface.lineTo(x, h);
    }
    for (const n of multiples(step, south, north)) {
      const y = Math.round(map.toScreen(0, n)[1]) + 0.5;
      surface.moveTo(0, y);
      surface.lineTo(w, y);
    }
    surface.lineWidth = 1;
    surface.strokeStyle = color;
    surface.stroke();
  }

  /** The line is rebuilt only when it says something else: frames run on every step of a pan. */
  function showCredits(providers: TileProvider[]): void {
    const signature = providers.map(({ attribution }) => attribution).join("\0");
    if (signature === st.attribSig) return;
    st.attribSig = signature;
    els.credits.hidden = !providers.length;
    els.credits.replaceChildren();
    providers.forEach((provider, i) => {
      els.credits.append(i ? " · " : "Basemap: ", ...creditNodes(provider));
    });
  }

  function showScale(): void {
    const { unit } = CorvaneUnits.current();
    const name = unit === "m" || unit === "ch" ? unit : CorvaneUnits.label(unit);
    const { px, label } = scaleBar(st.view.k, name, CorvaneUnits.toUnit(1, unit));
    els.scale.style.width = `${px.toFixed(1)}px`;
    if (els.scale.textContent !== label) els.scale.textContent = label;
  }

  function layerBounds(layer: MapLayer): Bounds | null {
    const placement = map.placing.placementOf(layer);
    const entry = st.cache.get(layer.id);
    if (!placement || entry?.status !== "ready") return null;
    if (layer.type === "lots") return boundsOf(lotsReach(layer, !!map.lotEditor?.editing(layer)), placement);
    const frame = frameOf(layer, entry, placement);
    return frame && boundsOf(cornersOf(frame), placement);
  }

  return { paintFrame, layerBounds } satisfies Painting;
}

/** Counted first: among the coordinates of a damaged file, one step more can be no step at all. */
function multiples(step: number, from: number, to: number): number[] {
  const first = Math.ceil(from / step);
  return Array.from({ length: Math.floor(to / step) - first + 1 }, (_, i) => (first + i) * step);
}

const COLORS: Record<keyof MapColors, [variable: string, otherwise: string]> = {
  bg: ["--dm-bg", "#eef0f3"],
  grid: ["--dm-grid", "rgba(0,0,0,.06)"],
  text: ["--text", "#111"],
  muted: ["--muted", "#666"],
  halo: ["--dm-halo", "rgba(255,255,255,.85)"],
  sel: ["--dm-sel", "#f08c00"],
  conn: ["--dm-conn", "#868e96"],
  warn: ["--warn", "#b45309"],
  face: ["--font", "system-ui, sans-serif"],
  namesFace: ["--font-mono", "ui-monospace, monospace"],
};

function readColors(canvas: HTMLElement): MapColors {
  const style = getComputedStyle(canvas);
  const read = ([variable, otherwise]: [string, string]) => style.getPropertyValue(variable).trim() || otherwise;
  return Object.fromEntries(Object.entries(COLORS).map(([name, from]) => [name, read(from)])) as unknown as MapColors;
}

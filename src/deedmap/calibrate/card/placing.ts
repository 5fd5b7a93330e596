import { isRecord } from "../../../base";
import type { Feet, MapLayer, Placement } from "../../types";
import { sheetToMap } from "../../view/transform";
import type { SheetSize } from "../types";
import type { Card } from "./card";
import type { Spot } from "./state";

/** A whole placement: every method starts from one. */
export type Place = Required<Pick<Placement, "e" | "n" | "rotation" | "scale">> & Placement;

/** Which sheet it is, and where it lies or is tried. */
export interface Placing {
  targetLayer(): MapLayer | null;
  /** The card's sheet is on the open map, shown, and still the tax map. */
  onMap(): boolean;
  /** Its place is settled. */
  isPlaced(): boolean;
  isPdf(): boolean;
  basePl(): Place;
  tryPl(placement: Placement | null): void;
  /** A sheet that isn't placed yet is shown in the middle of the view, so the tools have something to draw on. */
  showSheet(): void;
  /** Brings the whole sheet in view where the methods in use need it. */
  ensureFramed(): void;
}

export function create(card: Card): Placing {
  const { st, stage, deedmap } = card;

  function targetLayer(): MapLayer | null {
    const layers = deedmap.doc?.layers ?? [];
    return layers.find(({ role }) => role === "taxmap") ?? layers.find(({ type }) => type === "raster") ?? null;
  }

  const onMap = () => !!st.L && !!st.L.visible && st.L === targetLayer();
  const isPlaced = () => !!st.L?.locked && isRecord(st.L.placement);

  function basePl(): Place {
    if (st.work) return { rotation: 0, scale: 1, ...st.work };
    if (isPlaced())
      return { rotation: 0, scale: 1, ...st.L!.placement!, e: st.L!.placement!.e ?? 0, n: st.L!.placement!.n ?? 0 };
    const { e, n, k } = deedmap.view;
    const width = st.L && deedmap.sheetSize(st.L.id)?.w;
    const scale = width && k ? Math.max(1e-6, (0.6 * stage.clientWidth) / k / width) : 1;
    return { e, n, rotation: 0, scale, ...st.L?.placement };
  }

  function tryPl(placement: Placement | null): void {
    st.work = placement && { ...placement };
    if (st.L) deedmap.preview(st.L.id, placement);
  }

  function showSheet(): void {
    if (st.open && !st.work && !isPlaced()) tryPl(basePl());
  }

  const needsFrame = () =>
    (st.size === "manual" && st.manual === "handles") ||
    st.size === "bar" ||
    st.size === "rough" ||
    st.rotation === "rough";

  function ensureFramed(): void {
    const size = st.L && deedmap.sheetSize(st.L.id);
    if (!st.open || card.el.hidden || !size || !stage.clientWidth || !needsFrame()) return;
    const { clientWidth: width, clientHeight: height } = stage;
    const side = card.el.offsetLeft + card.el.offsetWidth;
    const left = width - side > 240 ? side + 8 : 0;
    const pad = st.size === "rough" || st.rotation === "rough" ? 52 : 14; // the knob stands above the sheet
    const isFree = ([x, y]: Spot) => x >= left + pad && x <= width - pad && y >= pad && y <= height - pad;
    if (cornersOf(size).every((corner) => isFree(card.onScreen(corner)!))) return;
    deedmap.frameLayer(st.L!.id, { left, margin: pad + 6 });
  }

  return {
    targetLayer,
    onMap,
    isPlaced,
    isPdf: () => !!st.L && !!deedmap.layerSource(st.L.id)?.pdfPage,
    basePl,
    tryPl,
    showSheet,
    ensureFramed,
  };
}

/** From the top left, clockwise. */
export const cornersOf = ({ w, h }: SheetSize): Spot[] => [
  [0, 0],
  [w, 0],
  [w, h],
  [0, h],
];

/** The placement that puts a point of the sheet on a point of the map. */
export function pinned(size: SheetSize, [u, v]: Spot, [e, n]: Feet, scale: number, rotation = 0): Place {
  const [east, north] = sheetToMap({ e: 0, n: 0, rotation, scale }, size, u, v);
  return { e: e - east, n: n - north, rotation, scale };
}

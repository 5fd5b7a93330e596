import { parseCoord } from "./angles";
import * as changes from "./changes";
import { createContext, type MapContext } from "./context";
import * as coords from "./coords";
import * as drawings from "./drawings";
import * as dropping from "./dropping";
import * as gestures from "./gestures";
import * as hover from "./hover";
import * as inspector from "./inspector";
import { mapInternals } from "./internals";
import * as keys from "./keys";
import * as layerlist from "./layerlist";
import * as load from "./load";
import * as location from "./location";
import * as lots from "./lots";
import { recall, remember } from "./memory";
import * as opening from "./opening";
import * as paint from "./paint";
import * as picks from "./picks";
import * as placing from "./placing";
import * as pointer from "./pointer";
import * as points from "./points";
import * as popovers from "./popovers";
import * as raster from "./raster";
import * as reference from "./reference";
import * as saving from "./saving";
import { services } from "./services";
import { sheets } from "./sheets";
import * as tiles from "./tiles";
import type { DeedMapDeps, LotTarget, MapView, Placement } from "./types";
import * as viewing from "./viewing";
import * as watching from "./watching";

export type DeedMapInstance = ReturnType<typeof create>;

export const DeedMap = {
  create,
  parseCoord,
  PROVIDERS: tiles.PROVIDERS,
};

/** A map window in `root`, for as long as the page lives. */
export function create(root: HTMLElement, deps: DeedMapDeps) {
  const map = createContext(root, deps);
  const parts = [opening, saving, changes, coords, paint, viewing, load, tiles, raster, drawings, placing, lots];
  const panels = [reference, hover, layerlist, inspector, popovers, location, points];
  for (const part of [...parts, ...panels, pointer, picks, gestures, keys, dropping, watching]) part.install(map);
  if (!recall("side", true)) map.toggleSide(false);
  map.lotEditor = services.lotEditor?.attach(mapInternals(map)) ?? null;
  map.renderAll();
  return instance(map);
}

/** The map as the workspace and the tools drive it. */
function instance(map: MapContext) {
  const { st } = map;

  function preview(id: string, placement: Placement | null): void {
    st.preview = placement && { id, placement: { ...placement } };
    map.draw();
  }

  function setLotHighlight(target: LotTarget | null): void {
    st.lotHighlight = target?.ids?.length ? { kind: target.kind, ids: [...target.ids] } : null;
    map.draw();
  }

  async function setShown(shown: boolean): Promise<void> {
    st.shown = shown;
    if (!shown) return;
    map.draw();
    const last = !st.path && !st.opening && recall<string | null>("last", null);
    if (last && !(await map.open(last)) && !st.path && !st.opening) remember("last", null);
  }

  return {
    open: map.open,
    openUnits: map.openUnits,
    setUnits: map.setUnits,
    setMapFit: map.setMapFit,
    mapFits: map.mapFits,
    get lotEditor() {
      return map.lotEditor;
    },
    redraw: map.draw,
    get path() {
      return st.path;
    },
    get doc() {
      return st.doc;
    },
    get mtime() {
      return st.mtime;
    },
    get dirty() {
      return st.dirty;
    },
    get writable() {
      return st.writable;
    },
    get fileWritable() {
      return st.fileWritable;
    },
    setCrosshair: map.setCrosshair,
    get crosshair() {
      return map.crosshair();
    },
    setEditable: map.setEditable,
    updateLayer: map.updateLayer,
    fit: () => map.fit(),
    setTimeline: map.setTimeline,
    get lotGroups() {
      return [...st.lotGroups];
    },
    get lotScenes() {
      return [...st.lotScenes];
    },
    get lotScene() {
      return st.lotScene;
    },
    get lotHighlight() {
      return st.lotHighlight;
    },
    get lotHover() {
      return st.lotHover;
    },
    get lotCard() {
      return st.lotCard;
    },
    closeLotCard: map.closeLotCard,
    setLotHighlight,
    frameLayer: map.frameLayer,
    focusLot: map.focusLot,
    lotFeatures: map.lotFeatures,
    describeLot: map.describeLot,
    getState: () => (st.path ? { path: st.path, view: { ...st.view } } : null),
    toScreen: map.toScreen,
    toMap: map.toMap,
    ...sheets(map),
    preview,
    copyCoordinates: map.copyCoordinates,
    coordinateLines: map.coordinateLines,
    openLocation: map.openLocation,
    exportFeatures: map.exportFeatures,
    exportContext: map.exportContext,
    geoReady: map.geoReady,
    cadGridPlacement: map.cadGridPlacement,
    pickPoint: map.pickPoint,
    cancelPick: map.cancelPick,
    get picking() {
      return !!st.pick;
    },
    get loading() {
      return st.loadingMap;
    },
    /** A change that the store doesn't have yet: waiting, on its way, or refused. */
    get unsaved() {
      return st.dirty || st.saving;
    },
    get view() {
      return { ...st.view };
    },
    setState: ({ path, view }: { path?: string; view?: MapView } = {}) => map.open(path, { view }),
    setShown,
    refresh: () => map.open(st.path, { view: { ...st.view } }),
    addOrFocus: map.addOrFocus,
    flushSave: map.flushSave,
  };
}

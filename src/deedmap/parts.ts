import type { UnitCode } from "../geometry/types";
import type { LoadEntry, ParsedDxf, PointPick } from "./state";
import type {
  Bounds,
  ExportContext,
  ExportFeatures,
  Feet,
  FitClass,
  Insets,
  LotFit,
  LotHit,
  LotKind,
  LotTarget,
  MapLayer,
  MapListing,
  MapView,
  Pixel,
  Placement,
} from "./types";

// What each file's `create` gives the map's context, so that the files can call one another: a part that is missing, or
// short of a function, doesn't compile. What only one file needs stays in it.

/** Draws a loaded layer where it lies. One for each type of layer; view/paint.ts has the table. */
export type Painter = (layer: MapLayer, placement: Placement, entry: LoadEntry, color: string) => void;

/** document/opening.ts */
export interface Opening {
  open(path?: string | null, options?: { view?: MapView }): Promise<boolean | undefined>;
  /**
   * Reads the open map again at the present view, though nobody asked for it: a change that couldn't be saved stays on
   * screen, and a map being opened goes before. Then the answer is false.
   */
  reopen(): Promise<boolean | undefined>;
}

/** document/saving.ts */
export interface Saving {
  /** The one way any change of the document is recorded: saved in 600 ms, or now. Redraws everything. */
  changed(options?: { now?: boolean }): void;
  flushSave(): Promise<void>;
}

/** document/changes.ts */
export interface Changes {
  setEditable(on: boolean): void;
  setUnits(units: object): boolean;
  updateLayer(id: string, patch: Partial<MapLayer>): boolean;
  syncWritable(): void;
  listMaps(): Promise<MapListing[]>;
}

/** earth/coords.ts. The conversions themselves are its plain functions. */
export interface Coords {
  /** True once the map's coordinate system can be used; says so when it can't. */
  geoReady(): Promise<boolean>;
}

/** view/paint.ts */
export interface Painting {
  paintFrame(): void;
  layerBounds(layer: MapLayer): Bounds | null;
}

/** view/viewing.ts */
export interface Viewing {
  fit(onlyDrawings?: boolean): boolean;
  zoomTo(layer: MapLayer): void;
  zoomAt(factor: number, x: number, y: number): void;
  frameLayer(id: string, extra?: Partial<Insets> & { margin?: number }): boolean;
  focusLot(target: LotTarget): boolean;
  /** Has the view stored once it has rested. */
  saveView(): void;
}

/** input/gestures.ts */
export interface Gestures {
  /** Whether the lot editor has the pointer: it is on, and no picker outside the map waits for a feature. */
  editingLots(): boolean;
}

/** input/picks.ts */
export interface Picks {
  pickPoint(options?: { snap?: boolean }): Promise<PointPick | null>;
  cancelPick(): void;
  /** A click ends the waiting pick. */
  takePick(x: number, y: number): void;
}

/** input/pointer.ts */
export interface Pointer {
  showPointer(x: number, y: number, pointerType: string): void;
  hidePointer(): void;
  setCrosshair(on: boolean): void;
  crosshair(): boolean;
}

/** layers/load/index.ts */
export interface Loading {
  ensureLoaded(layer: MapLayer): Promise<void>;
  uploadFiles(files: Iterable<File>): Promise<void>;
  addBasemap(provider: string): void;
  addFromMerro(path: string, name: string): Promise<void>;
  addOrFocus(path: string, name?: string): Promise<void>;
}

/** layers/placing/index.ts */
export interface Placing {
  /** The placement in force: where the layer is drawn now, or null when it isn't. */
  place(layer: MapLayer): Placement | null;
  movable(layer: MapLayer): boolean;
  startPlacing(id: string): void;
  finishPlacing(lock: boolean): void;
  /** Forgets a locked layer's position, saves, and starts positioning it. */
  unlockLayer(id: string): void;
  renderPlacebar(): void;
  syncPlaceInputs(): void;
  placeUnit(): UnitCode;
  /** The draft takes what was typed into a field of the position bar. */
  typePlacing(key: "e" | "n" | "rotation" | "scale", text: string): void;
  footprint(layer: MapLayer, placement: Placement): Pixel[] | null;
  handles(footprint: readonly Pixel[], layer: MapLayer): { rot: Pixel; scale: Pixel | null; center: Pixel };
  drawPlaceHandles(): void;
  /** A press on the knob, the square or the footprint, or null when the press is the map's. */
  pressPlacing(x: number, y: number): PlacingGesture | null;
  dragPlacing(gesture: PlacingGesture, x: number, y: number, event: PointerEvent): void;
  /** Whether the wheel was taken to size a layer. */
  wheelSizesSheet(factor: number, x: number, y: number): boolean;
  /** The tax map under the deed drawing being positioned. */
  sheetUnderPlacing(): MapLayer | null;
  /** Lots tied to the sheet move with it, and the user is told: once it rests, where it moves in many small steps. */
  followTied(sheet: MapLayer, options?: { atRest?: boolean }): unknown;
}

export type PlacingGesture =
  | { type: "move"; x0: number; y0: number; pe: number; pn: number }
  | { type: "rotate"; c: Pixel; a0: number; r0: number }
  | { type: "scale"; c: Pixel; d0: number; s0: number; pe: number; pn: number; cm: Feet };

/** lots/lots.ts. The lot model itself is plain functions of lotmodel.ts. */
export interface Lots {
  lotHitTest(x: number, y: number): LotHit | null;
  setTimeline(graph: unknown, key?: number): void;
  lotFeatures(): {
    monuments: { id: string; name: string; kind: string; layer: string }[];
    lines: { id: string; name: string; from: string; to: string; layer: string }[];
    lots: { id: string; name: string; layer: string }[];
  };
  describeLot(kind: LotKind, id: string): { name: string; certainty?: string; why?: string } | null;
  /** In the first visible lots layer that has any of the target. */
  lotTargetBounds(target: LotTarget): Bounds | null;
}

/** The map's side of map fits; measuring and judging are mapfit/'s. */
export interface MapFitting {
  /** `ring` is the outline of a lot of one shape, in the layer's own feet. */
  fitOf(layer: MapLayer, placement: Placement, ring: readonly Feet[] | null, name: string | null): LotFit | null;
  /** With its layer, a rough tie is said in place of the fit. */
  fitWords(fit: LotFit | null | undefined, layer?: MapLayer): string;
  setMapFit(classes: FitClass[] | null): { ok: boolean; errors: string[] };
  mapFits(): DrawnFit[];
}

/** One lot drawn in the last frame. Numbers are null where there was nothing to measure. */
export interface DrawnFit {
  layer: string;
  line: string;
  label: string;
  class: string;
  rank: number;
  against: string | null;
  max_ft: number | null;
  size_pct: number | null;
}

/** lots/hover/index.ts */
export interface Hover {
  /** The pointer moved with no button down. */
  hover(x: number, y: number): void;
  setLotHover(hit: LotHit | null, x?: number, y?: number): void;
  showLotCard(hit: LotHit, x: number, y: number): void;
  closeLotCard(): void;
}

/** panels/layerlist/index.ts: the layer list, its ⋯ menu, the tray and the empty card */
export interface LayerList {
  renderLayers(): void;
  renderTray(): void;
  renderEmpty(): void;
  openLayerMenu(layer: MapLayer, focus?: "first" | "last"): void;
  closeLayerMenu(focus?: boolean): void;
  /** Scrolls the list, and only the list, until the layer's row is wholly in view. */
  revealLayer(id: string): void;
}

/** panels/inspector/index.ts */
export interface Inspector {
  renderInspector(): void;
}

/** panels/popovers/index.ts */
export interface Popovers {
  openPop(anchor: HTMLElement, content: HTMLElement, options?: PopOptions): void;
  closePop(): void;
  /** The panel stays beside its button, or goes beside the one that took its place. */
  placePop(anchor?: HTMLElement): void;
  openUnits(): boolean;
  toggleSide(on?: boolean): void;
}

export interface PopOptions {
  /** False when the opener places the focus itself. */
  focus?: boolean;
  /** Lines up right edges, and opens upwards where there is more room. */
  flip?: boolean;
  closed?(): void;
}

/** earth/location/index.ts */
export interface Location {
  openGeo(draft?: unknown): Promise<void>;
  openLocation(): void;
  clearGeo(): void;
  /** Saves the form of latitude and longitude. */
  submitGeo(form: HTMLFormElement): void;
  pasteGeo(event: ClipboardEvent): void;
}

/** earth/points/index.ts: point files, export and coordinates */
export interface Points {
  importPoints(file: File): Promise<void>;
  /** Locks a CAD layer at the map's own coordinates when its drawing is in them. */
  autoPlaceCad(layer: MapLayer, dxf: ParsedDxf): void;
  cadGridPlacement(dxf: ParsedDxf): Placement | null;
  exportFeatures(): ExportFeatures;
  exportContext(title?: string): ExportContext;
  coordinateLines(e: number, n: number): string[];
  copyCoordinates(): Promise<string[] | null>;
}

export type Parts = Opening &
  Saving &
  Changes &
  Coords &
  Painting &
  Viewing &
  Gestures &
  Picks &
  Pointer &
  Loading &
  Placing &
  Lots &
  MapFitting &
  Hover &
  LayerList &
  Inspector &
  Popovers &
  Location &
  Points;

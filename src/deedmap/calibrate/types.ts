import type { PdfDocument } from "../../frame/types";
import type { DeedMapDeps, Insets, MapDoc, MapLayer, MapView, Placement } from "../types";

/** Finding a sheet's scale and north, and keeping the lots tied to it in their place on it. */
export interface Calibrates {
  /** Moves the lots layers tied to a locked sheet to where their corners lie now. Changes the layers in place. */
  followSheet(
    layers: readonly MapLayer[],
    sheet: MapLayer,
    size: SheetSize,
    now?: string,
  ): { moved: { layer: string; rms: number }[]; missed: string[] };
}

/** In the sheet's own units: an image's pixels, or a PDF's points. */
export interface SheetSize {
  w: number;
  h: number;
}

/** A loaded sheet to be read. It has a page when it is a PDF, else a picture. */
export interface SheetSource extends SheetSize {
  pdfPage: Awaited<ReturnType<PdfDocument["getPage"]>> | null;
  img: CanvasImageSource | null;
}

/** The interface object of the Scale & Orientation card. */
export interface CalibratePanels {
  attach(deps: CalibratePanelDeps): Calibration;
}

export interface CalibratePanelDeps {
  deedmap: SheetMap;
  /** Lies over the map's canvas: the card and its handles go into it. */
  stage: HTMLElement;
  toast: DeedMapDeps["toast"];
  /** Whether the research agent can be reached from here. */
  merro: boolean;
  /** Hands the agent a task in the chat. */
  askMerro: ((task: string) => void) | null;
}

/** The card, as the workspace drives it. */
export interface Calibration {
  /** The map's layers have changed. */
  check(): void;
  /** The map has painted a frame. */
  paint(): void;
  onLayerReady(layer: MapLayer): void;
  /** False, after saying why, where there is no sheet to place. */
  open(): boolean;
  run(): void;
  readonly state: object;
}

/** What the card uses of the map. Points on a sheet are counted from its top left, downwards. */
export interface SheetMap {
  readonly doc: MapDoc | null;
  readonly path: string | null;
  readonly writable: boolean;
  readonly view: MapView;
  layerSource(id: string): SheetSource | null;
  sheetSize(id: string): SheetSize | null;
  sheetToMap(id: string, u: number, v: number, placement?: Placement | null): [e: number, n: number] | null;
  mapToSheet(id: string, e: number, n: number, placement?: Placement | null): [u: number, v: number] | null;
  toScreen(e: number, n: number): [x: number, y: number];
  toMap(x: number, y: number): [e: number, n: number];
  frameLayer(id: string, extra?: Partial<Insets> & { margin?: number }): boolean;
  /** Draws a layer elsewhere without saving it; null ends that. */
  preview(id: string, placement: Placement | null): void;
  updateLayer(id: string, patch: Partial<MapLayer>): boolean;
  /** The map's next click; null when the pick was cancelled. */
  pickPoint(options?: { snap?: boolean }): Promise<{ e: number; n: number } | null>;
  cancelPick(): void;
}

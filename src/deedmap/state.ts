import type { ChainGraph } from "../chain/types";
import type { SolvedDrawing, UnitCode } from "../geometry/types";
import type { FileInfo } from "../store/types";
import type { Part, Pixels } from "./layers/raster/pixels";
import type { Painter } from "./parts";
import type {
  Feature,
  LotGroup,
  LotHit,
  LotScene,
  LotTarget,
  MapDoc,
  MapFile,
  MapLayer,
  MapListing,
  MapView,
  Placement,
} from "./types";

/** What a layer was loaded into. Compared by identity: a later load of the same layer has another entry. */
export interface LoadEntry {
  key: string;
  status: "loading" | "ready" | "error" | "newer";
  error?: string;
  /** The map's `touches` when the load began. */
  touches?: number;
  /** Of a deed drawing: it solved, and what solves it anew as its layer and the units are now. */
  dd?: SolvedDrawing;
  solve?(layer: MapLayer): SolvedDrawing;
  /** Of a CAD drawing, with what paints it. */
  dxf?: ParsedDxf;
  paint?: Painter;
  img?: HTMLCanvasElement | ImageBitmap | null;
  /** An image's size in pixels, or in PDF points. */
  w?: number;
  h?: number;
  pages?: number;
  /** The PDF renderer's page. */
  pdfPage?: unknown;
  /** The picture's own pixels for one of those units, where it is smaller than the sheet, and what finer ones are drawn from. */
  baseRes?: number;
  pixels?: Pixels;
  sharp?: SharpPicture | null;
}

export interface SharpPicture extends Part {
  img: HTMLCanvasElement | ImageBitmap;
}

type Vertex = [x: number, y: number];

interface DxfRecord {
  layer: string;
  color?: number | null;
}

export type DxfEntity = DxfRecord &
  (
    | { type: "path"; pts: Vertex[]; closed: boolean }
    | { type: "point"; at: Vertex }
    | { type: "text"; at: Vertex; height: number; rotation: number; text: string }
    | { type: "insert"; name: string; at: Vertex; sx: number; sy: number; rotation: number }
  );

export interface ParsedDxf {
  entities: DxfEntity[];
  feetPerUnit: number | null;
  layers: string[];
  bounds: { x0: number; y0: number; x1: number; y1: number } | null;
  warnings: string[];
  /** What shows on the map and not in the drawing, in words. */
  hidden?: string;
}

/** The theme's colours, by what they ink, and the faces it writes in. */
export interface MapColors {
  bg: string;
  grid: string;
  text: string;
  muted: string;
  halo: string;
  sel: string;
  conn: string;
  warn: string;
  face: string;
  /** Of the lots' names. */
  namesFace: string;
}

export interface PointPick {
  e: number;
  n: number;
  snapped: { layer: string; kind: "monument"; id: string } | null;
}

export interface Positioned {
  id: string;
  draft: Placement;
  sheets: Map<string, Placement>;
  wasLocked: boolean;
  unit?: UnitCode;
  typed?: Partial<Placement>;
}

/** A map's file as it was just read. */
export const newFile = (base: unknown): MapFile => ({ base, held: null, sent: [] });

export type MapState = ReturnType<typeof newState>;

export const newState = () => ({
  path: null as string | null,
  doc: null as MapDoc | null,
  file: newFile(null) as MapFile,
  dir: null as string | null,
  /** Keyed by layer id, as is `cache`. */
  files: new Map<string, FileInfo | null>(),
  cache: new Map<string, LoadEntry>(),
  fileWritable: false,
  /** The app is in View mode. */
  viewOnly: false,
  get writable(): boolean {
    return this.fileWritable && !this.viewOnly;
  },

  view: { e: 0, n: 0, k: 1 } as MapView,
  sel: null as Feature | null,
  hover: null as Feature | null,
  /**
   * A layer being positioned by hand. Its draft is a copy, and so are those of the tax maps that the wheel sized under it;
   * `typed` are the east and north that were typed last.
   */
  place: null as Positioned | null,
  /** What Cancel puts back right after Unlock. */
  unlocked: null as { id: string; placement?: Placement; suggested?: Partial<Placement> } | null,
  /** A layer drawn at a trial placement. */
  preview: null as { id: string; placement: Placement } | null,
  pick: null as { resolve(point: PointPick | null): void; snap: boolean } | null,

  /** The save under way. */
  saving: null as Promise<unknown> | null,
  /** The user has been told that saves can't succeed here. */
  toldStuck: false,
  /** Files on their way to becoming layers: until they are recorded, the map must not be reloaded. */
  uploading: 0,
  loadingMap: false,
  /** Opens under way, those that still wait for a save among them. */
  opening: 0,
  /** Changes made since the window was created, and how many of them are stored. */
  edits: 0,
  savedEdits: 0,
  get unsaved(): boolean {
    return this.edits !== this.savedEdits;
  },
  shown: false,
  maps: [] as MapListing[],
  /** Layers as the file shows them: in View mode they are shown and hidden for the eye alone. */
  viewVis: null as { path: string; vis: Map<string, boolean | undefined> } | null,

  /** A fit that waits for the map, its layers or a canvas with a size. */
  fitPending: null as { onlyDrawings: boolean; showsSome?: boolean } | null,
  /** How often somebody has pressed something on the map, or looked elsewhere. */
  touches: 0,
  pendingDelete: null as string | null,
  pendingUnlock: null as string | null,
  colors: null as MapColors | null,
  attribSig: "",

  /** The chain of title and the date, as a fractional year, that lots are drawn at. */
  timeline: null as { graph: ChainGraph; key: number } | null,
  lotGroups: [] as LotGroup[],
  lotScene: null as LotScene | null,
  lotScenes: [] as LotScene[],
  lotHover: null as LotHit | null,
  lotHighlight: null as LotTarget | null,
  lotCard: null as LotHit | null,
});

import type { LoadEntry } from "../state";
import type { Feet, MapLayer, Placement } from "../types";
import { type FileLayerType, isFileType } from "./layer";

/** A loaded file's extent in its layer's own feet. */
export type LayerFrame = readonly [west: number, south: number, east: number, north: number];

type Framing = (entry: LoadEntry, placement: Placement) => LayerFrame | null;

const FRAMES: Record<FileLayerType, Framing> = {
  raster({ w = 0, h = 0 }, { scale }) {
    const half = (scale || 1) / 2;
    return [-w * half, -h * half, w * half, h * half];
  },
  cad({ dxf }, { scale }) {
    if (!dxf?.bounds) return null;
    const size = scale || dxf.feetPerUnit || 1;
    const { x0, y0, x1, y1 } = dxf.bounds;
    return [x0 * size, y0 * size, x1 * size, y1 * size];
  },
  descdraw: ({ dd }) => (dd?.bounds ? [dd.bounds.minE, dd.bounds.minN, dd.bounds.maxE, dd.bounds.maxN] : null),
};

export const frameOf = ({ type }: MapLayer, entry: LoadEntry, placement: Placement): LayerFrame | null =>
  isFileType(type) ? FRAMES[type](entry, placement) : null;

/** Top left, top right, bottom right, bottom left. */
export const cornersOf = ([west, south, east, north]: LayerFrame): Feet[] => [
  [west, north],
  [east, north],
  [east, south],
  [west, south],
];

// The grid of web map tiles: a spherical Mercator map of the world, cut into 2^zoom columns and as many rows.

/** Columns may lie beyond the world's edges: the same world comes again. */
export interface TileRange {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Metres in a pixel of the whole world as one tile, at the equator. */
const WORLD_PIXEL = 156543.03392;

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const degrees = (radians: number) => (radians * 180) / Math.PI;

/** The zoom whose tiles are about as fine as the screen. */
export function zoomFor(metresPerPixel: number, latitude: number, max: number): number {
  const zoom = Math.round(Math.log2((WORLD_PIXEL * Math.cos(radians(latitude))) / metresPerPixel));
  return Math.min(max, Math.max(0, zoom));
}

export const columnOf = (longitude: number, zoom: number) => ((longitude + 180) / 360) * 2 ** zoom;

export const longitudeOf = (column: number, zoom: number) => (column / 2 ** zoom) * 360 - 180;

export function rowOf(latitude: number, zoom: number): number {
  const phi = radians(latitude);
  return ((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2) * 2 ** zoom;
}

export const latitudeOf = (row: number, zoom: number) =>
  degrees(Math.atan(Math.sinh(Math.PI - (2 * Math.PI * row) / 2 ** zoom)));

export function tileAddress(template: string, zoom: number, column: number, row: number): string {
  const world = 2 ** zoom;
  const wrapped = ((column % world) + world) % world;
  return template.replace("{z}", String(zoom)).replace("{x}", String(wrapped)).replace("{y}", String(row));
}

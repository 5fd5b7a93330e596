import type { CoordinateSource, ExportContext, Pair } from "./types";

/** A file name's base that every file system takes. */
export function safeName(title: string | null | undefined): string {
  const name = (title || "map")
    .replace(/[\\/:*?"<>|\x00-\x1f]+/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  return firstCharacters(name, 80) || "map";
}

/** Cut by whole characters: half of a surrogate pair would be written as garbage. */
const firstCharacters = (text: string, count: number): string =>
  text.length <= count ? text : Array.from(text).slice(0, count).join("");

export function closeRing(ring: readonly Pair[]): Pair[] {
  const first = ring[0];
  const last = ring.at(-1);
  if (!first || !last || (first[0] === last[0] && first[1] === last[1])) return [...ring];
  return [...ring, first];
}

export interface Box {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export function boxOf(parts: readonly (readonly Pair[])[]): Box | null {
  let box: Box | null = null;
  for (const part of parts)
    for (const [x, y] of part) {
      box ??= { x0: x, y0: y, x1: x, y1: y };
      box.x0 = Math.min(box.x0, x);
      box.y0 = Math.min(box.y0, y);
      box.x1 = Math.max(box.x1, x);
      box.y1 = Math.max(box.y1, y);
    }
  return box;
}

export const rounded = (value: number, decimals: number): number => Math.round(value * 10 ** decimals) / 10 ** decimals;

export const fixed = (value: number, decimals: number): string => rounded(value, decimals).toFixed(decimals);

export const utf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/** The coordinates of CAD and point files: the placed system's grid, else the map's own feet. */
export function gridOf({ toGrid, geographic, system, unitName, units, mapFoot, crs }: ExportContext): CoordinateSource {
  if (toGrid && !geographic) return { at: toGrid, what: `${system}, ${unitName}`, units, crs };
  return {
    at: (e, n) => [e, n],
    what: "map feet (the map isn't placed in a projected coordinate system)",
    units: mapFoot ?? "ft",
  };
}

import { extensionOf } from "../../base";
import { CorvaneProject, SHOWN_TYPES } from "../../store";
import type { Manifest } from "../../store/types";

/** What kind of file a name's end tells. */
const FILE_KIND: readonly [kind: string, extensions: string][] = [
  ["Document", "pdf tif tiff"],
  ["Image", "png jpg jpeg gif webp"],
  ["Map data", "dxf kml kmz geojson shp dbf prj shx csv txt"],
];

export function kindOf(name: string): string {
  const extension = extensionOf(name);
  const found = extension && FILE_KIND.find(([, extensions]) => extensions.split(" ").includes(extension));
  return found ? found[0] : "File";
}

/** Nothing that a browser would run: a page or a drawing with a script in it is only ever saved. */
export const mimeOf = (name: string): string => SHOWN_TYPES[extensionOf(name)] ?? "application/octet-stream";

/** How many files a packed project names that lie outside it and the deed library. */
export const outsideCount = (manifest: Pick<Manifest, "missing"> | null | undefined): number =>
  new Set((manifest?.missing ?? []).filter(isOutside).map(({ path }) => path)).size;

export const isOutside = ({ reason }: { reason?: string }): boolean => reason === CorvaneProject.OUTSIDE;

export const outsideWords = (n: number): string =>
  n === 1
    ? "1 file the chain of title names is outside this project, so it was left out."
    : `${n} files the chain of title names are outside this project, so they were left out.`;

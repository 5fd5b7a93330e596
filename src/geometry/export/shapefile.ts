import { signedArea } from "../outline";
import { dbf } from "./dbf";
import { prjFor } from "./prj";
import { boxOf, closeRing, gridOf, safeName, utf8 } from "./shared";
import type { CleanFeatures, CoordinateSource, ExportContext, Pair, ZipFile } from "./types";

const POINT = 1;
const POLYLINE = 3;
const POLYGON = 5;

type ShapeType = typeof POINT | typeof POLYLINE | typeof POLYGON;

/** A shape's parts, each a list of positions. A point is one part of one position. */
export type Shape = Pair[][];

const FIELDS: [string, number][] = [
  ["ID", 24],
  ["NAME", 120],
  ["KIND", 40],
  ["CERTAINTY", 12],
  ["LAYER", 60],
];

/** The files of up to three shapefiles: a shapefile holds one kind of shape. */
export function writeShapefiles(features: CleanFeatures, ctx: ExportContext): { files: ZipFile[]; notes: string[] } {
  const source = sourceOf(ctx);
  const base = safeName(ctx.title).replace(/\s+/g, "_");
  const prj = source.crs && ctx.prj ? prjFor(ctx.prj(source.crs), source.units) : null;

  const files = membersOf(features, source).flatMap(({ name, type, shapes, rows }): ZipFile[] => {
    if (!shapes.length) return [];
    const { shp, shx } = shpFiles(type, shapes);
    const file = (ext: string, data: Uint8Array) => ({ name: `${base}_${name}.${ext}`, data });
    return [
      file("shp", shp),
      file("shx", shx),
      file("dbf", dbf(FIELDS, rows)),
      file("cpg", utf8("UTF-8")),
      ...(prj ? [file("prj", utf8(prj))] : []),
    ];
  });
  if (!files.length) throw new Error("There's nothing to export: the map has no monuments, lines or lots.");

  const notes = [`Coordinates: ${source.what}.`];
  if (!prj) notes.push("No .prj: the coordinates are the map's own (place the map in a coordinate system for one).");
  return { files, notes };
}

/** Unlike CAD drawings, shapefiles may be in longitude and latitude: their .prj says so. */
function sourceOf(ctx: ExportContext): CoordinateSource {
  if (!ctx.geographic || !ctx.toGrid) return gridOf(ctx);
  return { at: ctx.toGrid, what: `longitude and latitude, ${ctx.system}`, crs: ctx.crs };
}

function membersOf({ points, lines, lots }: CleanFeatures, { at }: CoordinateSource) {
  const place = ([e, n]: Pair) => at(e, n);
  return [
    {
      name: "monuments",
      type: POINT,
      shapes: points.map(({ e, n }): Shape => [[at(e, n)]]),
      rows: points.map(({ id, name, kind, certainty, layer }) => [id, name, kind, certainty, layer]),
    },
    {
      name: "lines",
      type: POLYLINE,
      shapes: lines.map(({ coords }): Shape => [coords.map(place)]),
      rows: lines.map(({ id, name, certainty, layer }) => [id, name, "line", certainty, layer]),
    },
    {
      name: "lots",
      type: POLYGON,
      shapes: lots.map(({ ring }): Shape => [clockwise(closeRing(ring).map(place))]),
      rows: lots.map(({ id, name, layer }) => [id, name, "lot", "", layer]),
    },
  ] as const;
}

/** A shapefile's outer rings run clockwise; the other way round they are holes. */
const clockwise = (ring: Pair[]) => (signedArea(ring) > 0 ? ring.reverse() : ring);

const HEADER_BYTES = 100;

/** The .shp and its index. Lengths and offsets are counted in 16-bit words and written big-endian, the rest little-endian. */
export function shpFiles(type: ShapeType, shapes: readonly Shape[]): { shp: Uint8Array; shx: Uint8Array } {
  const sizes = shapes.map((shape) => contentBytes(type, shape));
  const shp = new DataView(new ArrayBuffer(sizes.reduce((sum, size) => sum + 8 + size, HEADER_BYTES)));
  const shx = new DataView(new ArrayBuffer(HEADER_BYTES + 8 * shapes.length));
  writeHeader(shp, type, shapes);
  writeHeader(shx, type, shapes);

  let offset = HEADER_BYTES;
  shapes.forEach((shape, i) => {
    const words = sizes[i]! / 2;
    shx.setInt32(HEADER_BYTES + 8 * i, offset / 2);
    shx.setInt32(HEADER_BYTES + 8 * i + 4, words);
    shp.setInt32(offset, i + 1);
    shp.setInt32(offset + 4, words);
    writeShape(shp, offset + 8, type, shape);
    offset += 8 + sizes[i]!;
  });
  return { shp: new Uint8Array(shp.buffer), shx: new Uint8Array(shx.buffer) };
}

const contentBytes = (type: ShapeType, shape: Shape) =>
  type === POINT ? 20 : 44 + 4 * shape.length + 16 * shape.reduce((sum, part) => sum + part.length, 0);

function writeHeader(file: DataView, type: ShapeType, shapes: readonly Shape[]): void {
  file.setInt32(0, 9994);
  file.setInt32(24, file.byteLength / 2);
  file.setInt32(28, 1000, true);
  file.setInt32(32, type, true);
  writeBox(file, 36, shapes.flat());
}

function writeBox(file: DataView, at: number, parts: readonly Pair[][]): void {
  const box = boxOf(parts) ?? { x0: 0, y0: 0, x1: 0, y1: 0 };
  [box.x0, box.y0, box.x1, box.y1].forEach((value, i) => {
    file.setFloat64(at + 8 * i, value, true);
  });
}

function writeShape(file: DataView, start: number, type: ShapeType, shape: Shape): void {
  file.setInt32(start, type, true);
  let at = start + 4;
  if (type !== POINT) {
    writeBox(file, at, shape);
    file.setInt32(at + 32, shape.length, true);
    file.setInt32(at + 36, shape.flat().length, true);
    at += 40;
    let first = 0;
    for (const part of shape) {
      file.setInt32(at, first, true);
      first += part.length;
      at += 4;
    }
  }
  for (const [x, y] of shape.flat()) {
    file.setFloat64(at, x, true);
    file.setFloat64(at + 8, y, true);
    at += 16;
  }
}

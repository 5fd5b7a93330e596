import { writeDxf } from "./dxf";
import { writeGeoJson } from "./geojson";
import { writeKml } from "./kml";
import { writePointFile } from "./point-file";
import { writeShapefiles } from "./shapefile";
import { closeRing, gridOf, safeName, utf8 } from "./shared";
import type { CleanFeatures, ExportContext, ExportFeatures, ExportFormat, ExportFormatId, ExportResult } from "./types";

export const FORMATS: readonly ExportFormat[] = [
  { id: "dxf", label: "DXF drawing (CAD)", ext: "dxf" },
  { id: "kmz", label: "KMZ (Google Earth)", ext: "kmz", needs: "lonlat" },
  { id: "kml", label: "KML (Google Earth)", ext: "kml", needs: "lonlat" },
  { id: "geojson", label: "GeoJSON", ext: "geojson", needs: "lonlat" },
  { id: "shp", label: "Shapefile (.shp, .dbf, .prj in a .zip)", ext: "zip" },
  { id: "pnezd", label: "Point file, PNEZD (.csv: monuments for data collectors)", ext: "csv" },
];

/** Writes a map's features as one file. Throws with the sentence the user reads when it can't. */
export function build(id: string, features: ExportFeatures, ctx: ExportContext): ExportResult {
  const format = FORMATS.find((one) => one.id === id);
  if (!format) throw new Error(`Unknown export ${id}`);
  if (format.needs === "lonlat" && !ctx.toLonLat)
    throw new Error(`Place the map first (Location): ${format.label} needs latitude and longitude.`);
  return WRITERS[format.id](drawable(features), ctx, safeName(ctx.title));
}

function drawable({ points, lines, lots }: ExportFeatures): CleanFeatures {
  return {
    points: points ?? [],
    lines: (lines ?? []).filter(({ coords }) => coords?.length >= 2),
    lots: (lots ?? []).filter(({ ring }) => ring?.length >= 3 && closeRing(ring).length >= 4),
  };
}

type Writer = (features: CleanFeatures, ctx: ExportContext, base: string) => ExportResult;

const WRITERS: Record<ExportFormatId, Writer> = {
  dxf(features, ctx, base) {
    const source = gridOf(ctx);
    return {
      name: `${base}.dxf`,
      bytes: writeDxf(features, source),
      mime: "image/vnd.dxf",
      notes: [`Coordinates: ${source.what}.`],
    };
  },
  kml: (features, ctx, base) => ({
    name: `${base}.kml`,
    bytes: utf8(writeKml(features, ctx)),
    mime: "application/vnd.google-earth.kml+xml",
    notes: [wgs84Note("KML")],
  }),
  kmz: (features, ctx, base) => ({
    name: `${base}.kmz`,
    bytes: ctx.zip!([{ name: "doc.kml", data: utf8(writeKml(features, ctx)) }]),
    mime: "application/vnd.google-earth.kmz",
    notes: [wgs84Note("KML")],
  }),
  geojson: (features, ctx, base) => ({
    name: `${base}.geojson`,
    bytes: utf8(writeGeoJson(features, ctx)),
    mime: "application/geo+json",
    notes: [wgs84Note("GeoJSON")],
  }),
  shp(features, ctx, base) {
    const { files, notes } = writeShapefiles(features, ctx);
    return {
      name: `${base} (shapefile).zip`,
      bytes: ctx.zip!(files),
      mime: "application/zip",
      notes,
    };
  },
  pnezd(features, ctx, base) {
    const source = gridOf(ctx);
    return {
      name: `${base} points.csv`,
      bytes: utf8(writePointFile(features.points, source)),
      mime: "text/csv",
      notes: [
        `Point, northing, easting, elevation (0), description: ${source.what}. No header row, as data collectors expect.`,
      ],
    };
  },
};

const wgs84Note = (format: string) => `WGS84 longitude and latitude (${format}'s standard); NAD83 treated as the same.`;

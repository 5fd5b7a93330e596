import { signedArea } from "../outline";
import { closeRing, rounded } from "./shared";
import type { CleanFeatures, ExportContext, Pair } from "./types";

export function writeGeoJson({ lots, lines, points }: CleanFeatures, ctx: ExportContext): string {
  const toLonLat = ctx.toLonLat!;
  const position = ([e, n]: Pair): Pair => {
    const [lon, lat] = toLonLat(e, n);
    return [rounded(lon, 11), rounded(lat, 11)];
  };
  const features = [
    ...lots.map(({ id, name, layer, ring }) =>
      feature({ kind: "lot", id, name, layer }, "Polygon", [counterclockwise(closeRing(ring).map(position))]),
    ),
    ...lines.map(({ id, name, certainty, layer, coords }) =>
      feature({ kind: "line", id, name, certainty, layer }, "LineString", coords.map(position)),
    ),
    ...points.map(({ id, name, kind, certainty, layer, e, n }) =>
      feature({ kind: "monument", id, name, monument: kind, certainty, layer }, "Point", position([e, n])),
    ),
  ];
  return `${JSON.stringify({ type: "FeatureCollection", name: ctx.title, features }, null, 1)}\n`;
}

const feature = (properties: object, type: string, coordinates: unknown) => ({
  type: "Feature",
  properties,
  geometry: { type, coordinates },
});

const counterclockwise = (ring: Pair[]) => (signedArea(ring) < 0 ? ring.reverse() : ring);

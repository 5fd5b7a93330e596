import { closeRing, fixed } from "./shared";
import type { CleanFeatures, ExportContext, Pair } from "./types";

const ICON = "http://maps.google.com/mapfiles/kml/shapes/placemark_circle.png";

const STYLES = [
  '<Style id="certain"><LineStyle><color>ff1a1a1a</color><width>2.5</width></LineStyle></Style>',
  '<Style id="approximate"><LineStyle><color>ff00a5ff</color><width>2</width></LineStyle></Style>',
  '<Style id="uncertain"><LineStyle><color>ff0000ff</color><width>1.5</width></LineStyle></Style>',
  '<Style id="lot"><LineStyle><color>ff2e8b57</color><width>2</width></LineStyle><PolyStyle><color>332e8b57</color></PolyStyle></Style>',
  `<Style id="monument"><IconStyle><scale>0.7</scale><Icon><href>${ICON}</href></Icon></IconStyle></Style>`,
];

export function writeKml({ lots, lines, points }: CleanFeatures, ctx: ExportContext): string {
  const toLonLat = ctx.toLonLat!;
  const coordinates = (pairs: readonly Pair[]) => {
    const text = pairs.map(([e, n]) => {
      const [lon, lat] = toLonLat(e, n);
      return `${fixed(lon, 11)},${fixed(lat, 11)},0`;
    });
    return `<coordinates>${text.join(" ")}</coordinates>`;
  };
  const placed = ctx.system ? `Placed in ${ctx.system}. ` : "";
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<kml xmlns="http://www.opengis.net/kml/2.2">',
    "<Document>",
    `<name>${oneLineXml(ctx.title)}</name>`,
    `<description>${xml(`Made with Corvane. ${placed}NAD83 and WGS84 are treated as the same (about 1 to 2 m apart).`)}</description>`,
    ...STYLES,
    ...folder(
      "Lots",
      lots.map((lot) =>
        placemark(
          lot.name,
          describe(undefined, undefined, lot.layer),
          "lot",
          `<Polygon><outerBoundaryIs><LinearRing>${coordinates(closeRing(lot.ring))}</LinearRing></outerBoundaryIs></Polygon>`,
        ),
      ),
    ),
    ...folder(
      "Lines",
      lines.map((line) =>
        placemark(
          line.name,
          describe(undefined, line.certainty, line.layer),
          line.certainty === "uncertain" || line.certainty === "approximate" ? line.certainty : "certain",
          `<LineString><tessellate>1</tessellate>${coordinates(line.coords)}</LineString>`,
        ),
      ),
    ),
    ...folder(
      "Monuments",
      points.map((point) =>
        placemark(
          point.name,
          describe(point.kind, point.certainty, point.layer),
          "monument",
          `<Point>${coordinates([[point.e, point.n]])}</Point>`,
        ),
      ),
    ),
    "</Document>",
    "</kml>",
    "",
  ].join("\n");
}

type Text = string | null | undefined;

const folder = (name: string, placemarks: string[]) =>
  placemarks.length ? [`<Folder><name>${name}</name>`, ...placemarks, "</Folder>"] : [];

const placemark = (name: Text, description: string, style: string, geometry: string) =>
  `<Placemark><name>${oneLineXml(name)}</name><description>${xml(description)}</description><styleUrl>#${style}</styleUrl>${geometry}</Placemark>`;

const describe = (kind: Text, certainty: Text, layer: Text) =>
  [kind, certainty, layer && `layer ${layer}`].filter(Boolean).join(" · ");

const oneLineXml = (text: Text) =>
  xml(String(text ?? "").replace(/\s+/g, (blanks) => (/[\r\n]/.test(blanks) ? " " : blanks)));

const ENTITIES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/** Scanned text brings form feeds and the like, and one of them makes the whole file unreadable as XML. */
const xml = (text: string) =>
  text.replace(/[\x00-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, "").replace(/[&<>"]/g, (character) => ENTITIES[character]!);

import { h } from "../../../base";
import { BASEMAP_HOSTS } from "../../../geometry";
import type { MapContext } from "../../context";
import { geoToLocal, isOnItsWay, localToGeo } from "../../earth/coords";
import { landOf } from "../../earth/north";
import { ftM } from "../../format";
import { known } from "../../live";
import type { GeoRecord, MapLayer, Pixel } from "../../types";
import { columnOf, latitudeOf, longitudeOf, rowOf, type TileRange, tileAddress, zoomFor } from "./grid";

export interface TileProvider {
  url: string;
  max: number;
  attribution: string;
  link?: { text: string; href: string; title?: string };
}

const usgs = (name: string, service: string): TileProvider & { name: string } => ({
  name,
  url: `https://${BASEMAP_HOSTS.usgs}/arcgis/rest/services/${service}/MapServer/tile/{z}/{y}/{x}`,
  max: 16,
  attribution: "USGS The National Map",
});

/** In the order in which Add layer offers them. */
export const PROVIDERS: Readonly<Record<string, TileProvider & { name: string }>> = {
  "usgs-imagery": usgs("Satellite (USGS)", "USGSImageryOnly"),
  "usgs-topo": usgs("Topographic (USGS)", "USGSTopo"),
  "usgs-relief": usgs("Terrain (USGS shaded relief)", "USGSShadedReliefOnly"),
  osm: {
    name: "Streets (OpenStreetMap)",
    url: `https://${BASEMAP_HOSTS.osm}/{z}/{x}/{y}.png`,
    max: 19,
    attribution: "© OpenStreetMap contributors",
    link: {
      text: "OpenStreetMap",
      href: "https://www.openstreetmap.org/copyright",
      title: "OpenStreetMap data is available under the Open Database License (ODbL)",
    },
  },
  "esri-imagery": {
    name: "Satellite (Esri)",
    url: `https://${BASEMAP_HOSTS.imagery}/ArcGIS/rest/services/World_Imagery/MapServer/tile/{z}/{y}/{x}`,
    max: 19,
    attribution: "Esri, Maxar, Earthstar Geographics",
  },
};

const MOST_KEPT = 600;
const MOST_DRAWN = 400;

/** Basemaps: web map tiles, laid where the map's place on the earth puts them. Answers whether any was drawn. */
export function tilePainter(map: MapContext): (layer: MapLayer) => boolean {
  const { st } = map;
  /** By address; the one drawn last stands at the end. */
  const kept = new Map<string, HTMLImageElement>();
  let joined: CanvasRenderingContext2D | null = null;

  function tile(address: string): HTMLImageElement {
    const image = kept.get(address) ?? request(address);
    kept.delete(address);
    kept.set(address, image);
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
    return image;
  }

  /** A tile that can't be had stays a broken image, and isn't asked for again while it is kept. */
  function request(address: string): HTMLImageElement {
    const image = new Image();
    image.referrerPolicy = "strict-origin-when-cross-origin"; // OpenStreetMap's servers refuse requests without
    image.decoding = "async";
    image.addEventListener("load", map.draw);
    image.src = address;
    return image;
  }

  function drawTiles(layer: MapLayer): boolean {
    const geo = st.doc?.geo;
    const { url, max } = tileProvider(layer);
    if (!geo || !url || isOnItsWay(geo)) return false;
    const zoom = zoomFor(ftM() / st.view.k, landOf(geo).lat, max);
    const range = inSight(geo, zoom);
    const columns = range.right - range.left + 1;
    const rows = range.bottom - range.top + 1;
    if (!(columns * rows <= MOST_DRAWN)) return false; // also where the earth's projection has no answer

    // Neighbours share their corners.
    const corners = new Map<string, Pixel>();
    const corner = (column: number, row: number) =>
      known(corners, `${column},${row}`, () => {
        const { e, n } = geoToLocal(geo, latitudeOf(row, zoom), longitudeOf(column, zoom));
        return map.toScreen(e, n);
      });

    const { surface } = map;
    const faded = surface.globalAlpha < 1;
    const sheet = faded ? cleared() : surface;
    let drawn = false;
    for (let row = Math.max(0, range.top); row <= Math.min(range.bottom, 2 ** zoom - 1); row++)
      for (let column = range.left; column <= range.right; column++) {
        const image = tile(tileAddress(url, zoom, column, row));
        if (!image.complete || !image.naturalWidth) continue;
        drawTile(sheet, image, corner(column, row), corner(column + 1, row), corner(column, row + 1));
        drawn = true;
      }
    if (drawn && faded) surface.drawImage(sheet.canvas, 0, 0, map.size().w, map.size().h);
    return drawn;
  }

  /** Faded tiles are joined here first: where they overlap, they would show through one another. */
  function cleared(): CanvasRenderingContext2D {
    const { width, height } = map.surface.canvas;
    joined ??= document.createElement("canvas").getContext("2d")!;
    joined.canvas.width = width; // also clears it
    joined.canvas.height = height;
    joined.setTransform(map.surface.getTransform());
    return joined;
  }

  /** The tiles that the canvas's corners reach to. */
  function inSight(geo: GeoRecord, zoom: number): TileRange {
    const { w, h: height } = map.size();
    const corners = [map.toMap(0, 0), map.toMap(w, 0), map.toMap(w, height), map.toMap(0, height)];
    const places = corners.map(([e, n]) => localToGeo(geo, e, n));
    // Across the 180th meridian a place is near, not a whole turn away.
    const lons = places.map(({ lon }) => lon - 360 * Math.round((lon - geo.lon) / 360));
    const lats = places.map(({ lat }) => lat);
    return {
      left: Math.floor(columnOf(Math.min(...lons), zoom)),
      right: Math.floor(columnOf(Math.max(...lons), zoom)),
      top: Math.floor(rowOf(Math.max(...lats), zoom)),
      bottom: Math.floor(rowOf(Math.min(...lats), zoom)),
    };
  }

  return drawTiles;
}

/** A map turned in its coordinate system turns its basemap with it, so a tile is a parallelogram. */
function drawTile(surface: CanvasRenderingContext2D, image: HTMLImageElement, a: Pixel, b: Pixel, c: Pixel): void {
  const right = [b[0] - a[0], b[1] - a[1]] as const;
  const down = [c[0] - a[0], c[1] - a[1]] as const;
  const { naturalWidth: w, naturalHeight: h } = image;
  surface.save();
  surface.transform(right[0] / w, right[1] / w, down[0] / h, down[1] / h, a[0], a[1]);
  surface.drawImage(image, 0, 0, w * overlap(right), h * overlap(down));
  surface.restore();
}

/** Half a pixel over the next tile, so that no seam shows. */
const overlap = ([x, y]: readonly [number, number]) => 1 + 0.5 / Math.max(1, Math.hypot(x, y));

export function tileProvider({ provider = "", url, max_zoom, attribution }: MapLayer): TileProvider {
  if (Object.hasOwn(PROVIDERS, provider)) return PROVIDERS[provider]!;
  return { url: url || "", max: max_zoom || 19, attribution: attribution || "Custom basemap" };
}

/** The credit as text and links. */
export function creditNodes({ attribution, link }: TileProvider): (string | HTMLElement)[] {
  const at = link ? attribution.indexOf(link.text) : -1;
  if (!link || at < 0) return [attribution];
  const { text, href, title = href } = link;
  const element = h("a", { href, title, text, target: "_blank", rel: "noopener" });
  return [attribution.slice(0, at), element, attribution.slice(at + text.length)].filter((piece) => piece !== "");
}

import { type GeoPermissibleObjects, geoGraticule, geoOrthographic, geoPath } from "d3-geo";

/** The world's land as one GeoJSON shape; the build makes it. */
export const [MerroLand = null] = Object.values(
  import.meta.glob<GeoPermissibleObjects>("./generated/land.json", { eager: true, import: "default" }),
);

/** The Earth's outlines at each frame of a turn, as the data of paths on a square of 120. */
export interface Outlines {
  at(frame: number): { land: string; graticule: string };
  /** How many frames are worked out. */
  readonly kept: number;
}

/** Working out a coastline takes longer than drawing it: each frame is kept. Null without the land. */
export function createOutlines(frames: number): Outlines | null {
  if (!MerroLand) return null;
  const land = MerroLand;
  const projection = geoOrthographic().scale(46).translate([60, 60]).clipAngle(90).precision(0.5);
  const path = geoPath(projection).digits(1);
  const graticule = geoGraticule().step([30, 30]).precision(6)();
  const kept = new Map<number, { land: string; graticule: string }>();

  function at(frame: number) {
    let outline = kept.get(frame);
    if (!outline) {
      projection.rotate([100 + (frame / frames) * 360, -18, 16]); // its north leans towards us, and to the side
      outline = { land: path(land) ?? "", graticule: path(graticule) ?? "" };
      kept.set(frame, outline);
    }
    return outline;
  }

  return {
    at,
    get kept() {
      return kept.size;
    },
  };
}

/*
 * Decides how a layer is marked in the list, as plain data that the row builder turns into
 * elements. `statusBadge` runs through the possible states from most to least pressing and stops
 * at the first that holds, so the order of its checks is its ranking. `markerOf` gives the colour,
 * and for lots it follows the lanes of the timeline where there is one.
 */
import { counted } from "../../../base";
import { LOT_COLORS, layerColor } from "../../layers/layer";
import { isReference, listed } from "../../lots/lotmodel";
import type { LoadEntry, MapState } from "../../state";
import type { MapLayer } from "../../types";

export interface Badge {
  text: string;
  kind?: "warn" | "err";
  title?: string;
}

/** The one thing most worth knowing about a layer's state. */
export function statusBadge(layer: MapLayer, entry: LoadEntry | undefined, hasLocation: boolean): Badge | null {
  const { type, calibration } = layer;
  // Tiles are settled before the load entry is looked at; without one they would read "Loading…".
  if (type === "tiles") return hasLocation ? null : { text: "Needs location", kind: "warn" };
  if (!entry || entry.status === "loading") return { text: "Loading…" };
  if (entry.status === "error") return { text: "Error", kind: "err", title: entry.error };
  if (entry.status === "newer")
    return {
      text: "Version Mismatch",
      title: `A "${type}" layer, made by a newer version of Corvane. It isn't drawn here, and is kept exactly as it is.`,
    };
  // The layer has loaded from here on. Being unplaced outranks the doubts below about how well it
  // is placed.
  if (!layer.locked) return { text: "Unplaced", kind: "warn" };
  if (type === "raster" && calibration?.ambiguous) {
    const why = calibration.ambiguous_note;
    // The note is added only if it really is text with something in it.
    const note = typeof why === "string" && why ? ` (${why})` : "";
    const title = `Sized and turned roughly: its scale and orientation can't be determined precisely${note}`;
    return { text: "Approximate", kind: "warn", title };
  }
  if (entry.dxf?.warnings.length) return { text: "In part", kind: "warn", title: entry.dxf.warnings.join(" ") };
  return type === "descdraw" ? drawingBadge(entry) : null;
}

function drawingBadge({ dd }: LoadEntry): Badge | null {
  // Errors outrank provisional points, and a missing drawing counts as having none of either.
  const errors = dd?.issues.filter(({ level }) => level === "error").length ?? 0;
  if (errors) return { text: counted(errors, "error"), kind: "err" };
  return dd?.points.some(({ provisional }) => provisional) ? { text: "Provisional", kind: "warn" } : null;
}

export interface Marker {
  kind: "color" | "lots" | "reference";
  /** A CSS background. */
  bg: string;
}

/** The colour that a layer has on the map, where it has one. `index` is its place in the document. */
export function markerOf(layer: MapLayer, index: number, timeline: MapState["timeline"]): Marker | null {
  if (layer.type === "descdraw" || layer.type === "cad") return { kind: "color", bg: layerColor(layer, index) };
  if (layer.type !== "lots") return null;
  // Reference layers, and lots of which none names a line, end up with the muted mark.
  const colors = isReference(layer) ? [] : lotColors(layer, timeline);
  return colors.length ? { kind: "lots", bg: sectors(colors) } : { kind: "reference", bg: "var(--muted)" };
}

const MOST_SECTORS = 4;

function lotColors({ lots }: MapLayer, timeline: MapState["timeline"]): string[] {
  // Lots without a line drop out here, so `place` below counts only those that have one.
  const named = listed(lots).flatMap(({ line }) => line || []);
  const colors = named.map((line, place) => {
    // A line the timeline doesn't know takes its place as its lane. A negative lane is raised to
    // 0, as a negative remainder would find no colour.
    const lane = Math.max(0, timeline?.graph.lines.get(line)?.lane ?? place);
    return LOT_COLORS[lane % LOT_COLORS.length]!;
  });
  // Repeats go before the cut: colours a, a, b, c, d still give four sectors, not three.
  return [...new Set(colors)].slice(0, MOST_SECTORS);
}

function sectors(colors: readonly string[]): string {
  if (colors.length === 1) return colors[0]!;
  // Neighbouring sectors share a rounded bound, so no gap opens: three colours meet at 33% and 67%
  // and end at 100%.
  const bound = (k: number) => `${Math.round((100 * k) / colors.length)}%`;
  return `conic-gradient(${colors.map((color, k) => `${color} ${bound(k)} ${bound(k + 1)}`).join(", ")})`;
}

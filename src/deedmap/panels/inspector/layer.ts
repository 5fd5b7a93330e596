import { type Child, h } from "../../../base";
import { CorvaneUnits } from "../../../geometry";
import type { SolvedDrawing } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { fmt } from "../../format";
import { northFor } from "../../layers/drawings/north";
import { nameOf, typeLabel } from "../../layers/layer";
import { creditNodes, tileProvider } from "../../layers/tiles";
import { isReference, listed } from "../../lots/lotmodel";
import { MapFit } from "../../lots/mapfit";
import type { MapLayer } from "../../types";
import { declinationForm } from "./declination";
import { rowsOf, titleOf } from "./rows";
import { apartText, figureText, instrumentOf } from "./words";

/** A layer's own details, as its ⋯ menu shows them. */
export function inspectLayer(map: MapContext, box: HTMLElement, layer: MapLayer): void {
  const entry = map.st.cache.get(layer.id);
  const pages = entry?.pages ?? 0;
  const rows = rowsOf([
    sourceRow(map, layer),
    ["Position", positionText(layer)],
    ["Pages", pages > 1 && `Showing page ${layer.page ?? 1} of ${pages}`],
    ...fitRows(map, layer),
    ["Notes", layer.notes],
  ]);
  box.append(titleOf(typeLabel(layer.type), nameOf(layer)));
  if (rows) box.append(rows);
  if (entry?.status === "error") box.append(h("p", { class: "dm-note err", text: entry.error }));
  for (const text of entry?.dxf ? map.points.cadWarnings(layer, entry.dxf) : [])
    box.append(h("p", { class: "dm-note", text }));
  if (entry?.dd) box.append(...drawingDetails(map, layer, entry.dd).filter((part) => part !== null));
}

function sourceRow({ st }: MapContext, layer: MapLayer): [string, Child | Child[]] {
  if (layer.type === "tiles") return ["Source", creditNodes(tileProvider(layer))];
  if (layer.type !== "lots") return ["File", st.files.get(layer.id)?.name ?? layer.src];
  const lots = listed(layer.lots)
    .flatMap(({ line }) => line ?? [])
    .join(", ");
  return ["Lots", lots && lots + (st.timeline ? " (shown as on the timeline's date)" : "")];
}

function positionText({ type, locked, placement }: MapLayer): string {
  if (type === "tiles") return "From the map's location";
  // Lots without a placement lie where the map's own feet say.
  const at = placement ?? (type === "lots" ? { e: 0, n: 0 } : null);
  if (!locked || !at) return "Unknown (unlocked)";
  const { rotation, scale } = at as NonNullable<MapLayer["placement"]>;
  return [
    `Locked at ${CorvaneUnits.coord(at.e, at.n)}`,
    rotation && `rotated ${fmt(rotation, 3)}°`,
    scale && `${fmt(scale, 4)} ft/${type === "cad" ? "unit" : "px"}`,
  ]
    .filter(Boolean)
    .join(", ");
}

function fitRows(map: MapContext, layer: MapLayer): [string, string][] {
  if (layer.type !== "lots" || !layer.tie || isReference(layer)) return [];
  const problem = MapFit.problem(map.st.doc);
  return [
    ["Map fit", map.fitting.words(map.fitting.fitOf(layer, map.placing.placementOf(layer)!, null, null), layer)],
    [
      "Map fit classes",
      problem
        ? `This map's own classes can't be used (${problem.errors.join(" ")}), so the default classes stand in.` +
          " View › Map fit classes… to fix them."
        : "",
    ],
  ];
}

function drawingDetails(map: MapContext, layer: MapLayer, drawing: SolvedDrawing): (Node | null)[] {
  const { title, basis_of_bearings } = drawing.meta;
  const { instrument, book, page, recorded } = instrumentOf(drawing);
  const source = [instrument, book && `Bk ${book}`, page && `Pg ${page}`, recorded];
  const issues = drawing.issues.filter(({ level }) => level !== "info");
  return [
    title ? h("p", { class: "dm-drawing-title", text: title }) : null,
    rowsOf([["Magnetic declination", declinationText(map, layer, drawing.variation)]]),
    declinationForm(map, layer),
    rowsOf([
      ["Instrument", source.filter(Boolean).join(" · ")],
      ["Basis of bearings", basis_of_bearings ? String(basis_of_bearings) : ""],
    ]),
    ...drawing.figures.map((figure) =>
      h("p", { class: "dm-figure" }, h("b", { text: figure.name || figure.id }), ` ${figureText(figure)}`),
    ),
    issues.length
      ? h(
          "ul",
          { class: "dm-issues" },
          ...issues.map(({ level, ref, message }) =>
            h("li", { class: level === "error" ? "err" : "warn", text: ref ? `${ref}: ${message}` : message }),
          ),
        )
      : null,
  ];
}

/** In degrees: half a foot in a thousand. */
const UNSEEN = 0.03;

function declinationText(map: MapContext, layer: MapLayer, variation: SolvedDrawing["variation"]): string {
  if (!variation) return "None: its bearings are drawn as the deed gives them";
  if (!variation.deg) return "None (0°)";
  const own = variation.from === "drawing" ? ", the drawing's own" : "";
  const turned = `${variation.text}${own}: its compass bearings are turned`;
  const north = northFor(map, layer);
  if (north === null) return `${turned} by it`;
  const off = (layer.true_north ?? 0) - north;
  if (Math.abs(off) < UNSEEN) return `${turned} to true north`;
  const mend = map.st.writable ? ". Choose Set to count them from true north" : "";
  return `${turned} by it, but count from a north ${apartText(off)} of true north${mend}`;
}

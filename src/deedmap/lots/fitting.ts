import { isRecord } from "../../base";
import { CorvaneUnits } from "../../geometry";
import type { MapContext } from "../context";
import { DeedMapLotEditor } from "../lot-editor";
import type { MapFitting } from "../parts";
import type { Feet, FitClass, FitMeasure, LotFit, MapLayer, Placement } from "../types";
import { same } from "../view/things";
import { localToMap, sheetToMap } from "../view/transform";
import { isPlaced, listed } from "./lotmodel";
import { MapFit } from "./mapfit";
import { gisParcels } from "./reference/parcels";

/** By how many corners are tied. */
const UNTIED = [
  "no corner of it is tied to the map",
  "tied by one corner, which fixes where it is but not how it fits",
];

/** How the drawn lots fit the sheet they are tied to, or the GIS parcels under them. */
export function create(map: MapContext) {
  const { st } = map;

  function fitOf(
    layer: MapLayer,
    placement: Placement,
    ring: readonly Feet[] | null,
    name: string | null,
  ): LotFit | null {
    if (!st.doc) return null;
    const judge = (m: FitMeasure | null) => MapFit.classify(m, MapFit.classes(st.doc!));
    if (layer.tie?.method === "sheet") {
      const m = tieMeasure(layer, placement);
      const against = map.layerById(layer.tie.sheet)?.name || "the tax map";
      return { against, m, cls: judge(m), tied: listed(layer.tie.corners).length };
    }
    const found = ring && measuredOnParcels(layer, placement, ring, name);
    if (!found) return null;
    const against = `${found.gis.name || "the GIS parcels"}, ${found.m.parcel}`;
    return { against, m: found.m, cls: judge(found.m) };
  }

  /** The tied corners as the deeds draw them, against where the sheet shows them now. */
  function tieMeasure(layer: MapLayer, placement: Placement): FitMeasure | null {
    const { sheet: id, corners } = layer.tie!;
    const sheet = map.layerById(id);
    const at = sheet && map.placing.placementOf(sheet);
    const { w, h } = (sheet && st.cache.get(sheet.id)) ?? {};
    if (!at || !w || !h || !Array.isArray(corners)) return null;
    const tied = listed(corners);
    const wanted = new Set(tied.map(({ mon }) => mon));
    const monuments = new Map(
      listed(layer.monuments).flatMap((it) => (wanted.has(it.id) && isPlaced(it) ? [[it.id, it.at]] : [])),
    );
    const pairs = tied.flatMap(({ mon, at: point }) => {
      const corner = monuments.get(mon);
      if (!corner || !Array.isArray(point)) return [];
      const [u, v] = point;
      return { drawn: localToMap(placement, ...corner), ref: sheetToMap(at, { w, h }, u, v) };
    });
    return MapFit.measure(pairs);
  }

  interface OnParcels {
    gis: MapLayer;
    m: FitMeasure;
  }

  // A pan paints many frames of the same lots: only what moved or was renamed is measured again.
  const measured = new WeakMap<MapLayer, Map<string | null, { given: unknown[]; found: OnParcels | null }>>();

  function measuredOnParcels(
    layer: MapLayer,
    placement: Placement,
    ring: readonly Feet[],
    name: string | null,
  ): OnParcels | null {
    const sets = st
      .doc!.layers.filter(({ type, source, visible }) => visible && type === "lots" && source === "gis")
      .map((gis) => ({ gis, parcels: gisParcels(gis) }));
    if (!sets.length) return null;
    const given = [placement.e, placement.n, placement.rotation, ...ring.flat(), ...sets.map(({ parcels }) => parcels)];
    const known = measured.get(layer) ?? new Map();
    measured.set(layer, known);
    const last = known.get(name);
    if (last && same(last.given, given)) return last.found;

    const drawn = ring.map(([u, v]) => localToMap(placement, u, v));
    let found: OnParcels | null = null;
    for (const { gis, parcels } of sets) {
      const m: FitMeasure | null = MapFit.measureParcels(drawn, parcels, name);
      found = m && { gis, m };
      if (found) break;
    }
    known.set(name, { given, found });
    return found;
  }

  function words(fit: LotFit | null | undefined, layer?: MapLayer): string {
    const { rough, within_ft: within } = layer?.tie ?? {};
    if (rough) {
      const about = within ? `, within about ${CorvaneUnits.dist(within)}` : "";
      return `Placed roughly on ${fit?.against ?? "the tax map"}${about}: its position is approximate until better corners tie it exactly.`;
    }
    if (!fit) return "Not compared: not tied to a tax map, and no GIS parcel under it.";
    const { against, m, cls, tied } = fit;
    if (!m) return `Not compared with ${against}: ${UNTIED[tied!] ?? "the sheet isn't loaded"}.`;
    const remark = m.parcel !== undefined && !m.own;
    const doubt = remark ? " (the parcel under the drawing: the lot's name doesn't say which is its own)" : "";
    return `${cls.name} · ${against}: ${MapFit.describe(m)}${doubt}.`;
  }

  function setClasses(classes: FitClass[] | null): { ok: boolean; errors: string[] } {
    if (!DeedMapLotEditor) return { ok: false, errors: ["This copy of Corvane can't change the map."] };
    if (!st.doc || !st.writable) return { ok: false, errors: ["Open a map you can change first."] };
    const { classes: _, ...kept } = isRecord(st.doc.map_fit) ? st.doc.map_fit! : {};
    const cleaned = classes && MapFit.clean(classes);
    if (cleaned && !cleaned.ok) return { ok: false, errors: cleaned.errors };
    const fit = cleaned ? { ...kept, classes: cleaned.classes } : kept;
    if (Object.keys(fit).length) st.doc.map_fit = fit;
    else delete st.doc.map_fit;
    map.saving.changed({ now: true });
    return { ok: true, errors: [] };
  }

  const drawn: MapFitting["drawn"] = () =>
    st.lotScenes.flatMap(({ layer, groups }) =>
      groups.map(({ id, label, fit }) => ({
        layer,
        line: id,
        label,
        class: fit?.m ? fit.cls.name : MapFit.NOT_COMPARED,
        rank: fit?.m ? fit.cls.rank : -1,
        against: fit?.against ?? null,
        max_ft: rounded(fit?.m?.max_ft, 100),
        size_pct: rounded(fit?.m?.size_pct, 10),
      })),
    );

  return { fitOf, words, setClasses, drawn } satisfies MapFitting;
}

const rounded = (value: number | null | undefined, parts: number) =>
  value === null || value === undefined ? null : Math.round(value * parts) / parts;

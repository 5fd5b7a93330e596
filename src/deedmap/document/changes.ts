import { isRecord } from "../../base";
import { CorvaneUnits } from "../../geometry";
import type { MapContext } from "../context";
import { noteStep } from "../layers/steps";
import type { Changes } from "../parts";
import type { MapState } from "../state";
import type { MapDoc, MapLayer, MapListing } from "../types";

/** Whether the map can be changed, and the changes that have no window of their own. */
export function create(map: MapContext) {
  const { st, els, deps } = map;

  function syncWritable(): void {
    for (const button of [els.addBtn, els.geoBtn, els.lotBtn]) if (button) button.disabled = !st.writable;
    if (st.doc && !st.fileWritable) map.setStatus("Read only", "ro");
    else map.setStatus();
  }

  function setEditable(on: boolean): void {
    if (!on && !st.viewOnly) leaveEdit();
    st.viewOnly = !on;
    // A question asked in Edit isn't answered in View.
    st.pendingDelete = null;
    st.pendingUnlock = null;
    if (on) restoreVisibility(st);
    else if (!st.viewVis) recordVisibility(st);
    if (!st.doc) return;
    syncWritable();
    map.renderAll();
  }

  /** What Edit began must end, and be saved, while the map can still be changed. */
  function leaveEdit(): void {
    if (map.lotEditor?.on) map.lotEditor.setOn(false);
    if (st.place) map.placing.finish(false);
    void map.saving.flush();
  }

  function setUnits(units: object): boolean {
    if (!st.doc || !st.writable) return false;
    const stored = isRecord(st.doc.units) ? st.doc.units : {};
    st.doc.units = { ...stored, ...units };
    CorvaneUnits.setProject(st.doc.units);
    map.saving.changed({ now: true });
    return true;
  }

  function updateLayer(id: string, patch: Partial<MapLayer>): boolean {
    const layer = map.layerById(id);
    if (!layer || !st.writable) return false;
    noteStep(map, "Position", layer);
    Object.assign(layer, patch);
    for (const [field, value] of Object.entries(patch)) if (value === undefined) delete layer[field];
    if ("placement" in patch || "locked" in patch) map.placing.followTied(layer);
    map.saving.changed({ now: true });
    return true;
  }

  async function listMaps(): Promise<MapListing[]> {
    const answer = await deps.apiJSON<{ maps?: MapListing[] }>("deedmaps").catch(() => null);
    st.maps = answer?.maps ?? [];
    return st.maps;
  }

  return { syncWritable, setEditable, setUnits, updateLayer, listMaps } satisfies Changes;
}

// In View mode layers can be shown and hidden, but for the eye alone: the file keeps what Edit mode chose.

export function recordVisibility(st: MapState): void {
  if (!st.doc || !st.path) return;
  st.viewVis = { path: st.path, vis: new Map(st.doc.layers.map(({ id, visible }) => [id, visible])) };
}

function restoreVisibility(st: MapState): void {
  for (const layer of st.doc?.layers ?? []) Object.assign(layer, recorded(st, layer));
  st.viewVis = null;
}

function recorded({ viewVis, path }: MapState, { id, visible }: MapLayer): Pick<MapLayer, "visible"> {
  return { visible: viewVis?.path === path && viewVis?.vis.has(id) ? viewVis.vis.get(id) : visible };
}

/** The document as it is now, whatever is changed while the request is on its way. */
export const docToSave = (st: MapState): MapDoc => ({
  ...st.doc!,
  layers: st.doc!.layers.map((layer) => ({ ...layer, ...recorded(st, layer) })),
});

import { h } from "../../../base";
import type { CoordinateSystem, CoordinateSystems, GridUnit } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { choice } from "../fields";
import { landOf } from "../north";
import type { GeoDraft } from "./draft";

const SUGGESTED = 4;

/** Every coordinate system to choose from, those near the map first. */
export function crsSelect(map: MapContext, crs: CoordinateSystems, draft: GeoDraft): HTMLSelectElement {
  const systems = crs.list();
  const projectedOnly = draft.mode === "fit"; // tie points are fitted on a plane
  const { geo } = map.st.doc!;
  const near = Number.isFinite(geo?.lat) ? landOf(geo!) : map.deps.locality?.();
  const suggested = (near ? crs.suggest(near) : []).slice(0, SUGGESTED).flatMap((id) => crs.get(id) ?? []);
  const select = h("select", { class: "field", name: "crs" });

  if (!draft.crs) select.append(h("option", { value: "", text: "Choose a coordinate system…" }));
  else if (!crs.get(draft.crs)) {
    const text = `Unknown system ${draft.crs} (from a newer Corvane): choose one to change it`;
    select.append(h("option", { value: draft.crs, text, disabled: true }));
  }
  const of = (test: (system: CoordinateSystem) => boolean) => systems.filter(test);
  const groups: [string, CoordinateSystem[]][] = [
    ["Suggested for this map", suggested.filter(({ kind }) => !projectedOnly || kind !== "geographic")],
    ["Latitude and longitude", projectedOnly ? [] : of(({ kind }) => kind === "geographic")],
    ["State Plane 1983", of(({ kind }) => kind === "spcs83")],
    ["County and regional (low distortion)", of(({ kind }) => kind === "ldp")],
    ["State Plane 1927 (NAD27)", of(({ kind }) => kind === "spcs27")],
    ["UTM, NAD83", of((system) => system.kind === "utm" && system.datum === "NAD83")],
    ["UTM, WGS84", of((system) => system.kind === "utm" && system.datum === "WGS84")],
  ];
  for (const [label, members] of groups) {
    const options = members.map(({ id, name }) => h("option", { value: id, text: placeFirst(name) }));
    if (options.length) select.append(h("optgroup", { label }, ...options));
  }
  select.value = draft.crs;
  return select;
}

/** "Maine East (1801), State Plane 1983": letters typed in the menu find a row by what it begins with. */
const placeFirst = (name: string): string => name.replace(/^(State Plane [^,]+), (.+)$/, "$2, $1");

/** Another system has another scale factor, and some have a unit of their own: the next one is in the map's usual unit again. */
export function chooseSystem(crs: CoordinateSystems, draft: GeoDraft, id: string): void {
  if (!ownUnit(crs, draft.crs)) draft.usual = draft.units;
  draft.crs = id;
  draft.units = ownUnit(crs, id) ?? draft.usual;
  draft.worked = null;
}

/** UTM is read in meters, whatever the project is in: in feet, its numbers lie in the tropics and pass for a place there. */
function ownUnit(crs: CoordinateSystems, id: string): GridUnit | null {
  const system = crs.get(id);
  if (system?.kind === "utm") return "m";
  return system?.kind === "spcs27" || isCS2000(system) ? crs.legalFoot(id) : null;
}

export const unitSelect = ({ units }: GeoDraft) => choice("units", units, UNITS);

const UNITS: [GridUnit, string][] = [
  ["ftUS", "US survey feet"],
  ["ft", "International feet"],
  ["m", "Meters"],
];

/** What the law says of a system's units; empty where it says nothing. */
export function legalUnit(crs: CoordinateSystems, system: CoordinateSystem | null): string {
  const unit = system && crs.legalFoot(system.id);
  if (!unit) return "";
  if (system.kind === "spcs27") return "Every 1927 zone is in US survey feet.";
  if (isCS2000(system)) return "Maine's CS2000 is in meters.";
  const named = unit === "ft" ? "international foot." : "US survey foot (or meters).";
  return "state" in system ? `${system.state}'s State Plane law names the ${named}` : "";
}

const isCS2000 = (system: CoordinateSystem | null) => system?.kind === "ldp" && system.family === "CS2000";

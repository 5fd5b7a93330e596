import { CorvaneUnits } from "../../geometry";
import type { MapContext } from "../context";
import { onEarth, placement } from "../earth/coords";
import type { Pointer } from "../parts";
import type { GeoRecord } from "../types";

/** What follows the pointer over the map: its coordinates, and the crosshair while it is on. */
export function create(map: MapContext) {
  const { st, els } = map;
  let crosshair = false;

  function show(x: number, y: number, pointer: string): void {
    els.coords.textContent = coordsText(st.doc?.geo, ...map.toMap(x, y));
    els.coords.hidden = false;
    els.crosshair.hidden = !crosshair || pointer === "touch";
    els.crosshair.style.setProperty("--x", `${x}px`);
    els.crosshair.style.setProperty("--y", `${y}px`);
  }

  function hide(): void {
    els.coords.hidden = true;
    els.crosshair.hidden = true;
  }

  function setCrosshair(on: boolean): void {
    crosshair = !!on;
    els.root.classList.toggle("dm-with-crosshair", crosshair);
    if (!crosshair) els.crosshair.hidden = true;
  }

  return { show, hide, setCrosshair, crosshair: () => crosshair } satisfies Pointer;
}

/** A map point in every unit shown, and in the map's coordinate system. */
export function coordsText(geo: GeoRecord | null | undefined, e: number, n: number): string {
  const shown = [
    CorvaneUnits.coord(e, n),
    ...CorvaneUnits.current().also.map((unit) => CorvaneUnits.coord(e, n, { unit })),
  ];
  return [...shown, gridText(geo, e, n)].filter(Boolean).join(" · ");
}

function gridText(geo: GeoRecord | null | undefined, e: number, n: number): string {
  const placed = placement(geo);
  const at = placed && onEarth(() => placed.toGrid(e, n));
  if (!at?.every(Number.isFinite)) return "";
  const { id, kind } = placed!.system;
  const text = placed!.crs.format(id, ...at, geo?.units);
  return kind === "geographic" ? text : `${text} (${placed!.crs.short(id)})`;
}

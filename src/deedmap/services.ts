import type { Chain } from "../chain";
import type { CorvaneCRS, CorvaneUnits, DescDraw, GeoExport, Geomag } from "../geometry";
import type { LocalApi } from "../store";
import type { MapFit } from "./lots/mapfit";
import type { MapLayer } from "./types";

/**
 * The modules that the map works with, and without: an edition may leave any of them out, so each is looked up on the
 * page at the moment of use.
 */
export const services = {
  get units() {
    return published<typeof CorvaneUnits>("CorvaneUnits");
  },
  get crs() {
    return published<typeof CorvaneCRS>("CorvaneCRS");
  },
  get deeds() {
    return published<typeof DescDraw>("DescDraw");
  },
  get declination() {
    return published<typeof Geomag>("Geomag");
  },
  get exports() {
    return published<typeof GeoExport>("GeoExport");
  },
  get chain() {
    return published<typeof Chain>("Chain");
  },
  get store() {
    return published<typeof LocalApi>("LocalApi");
  },
  get mapFit() {
    return published<typeof MapFit>("MapFit");
  },
  get lotEditor() {
    return published<{ attach(map: unknown): LotEditor }>("DeedMapLotEditor");
  },
  get calibrate() {
    return published<Calibrates>("Calibrate");
  },
};

const published = <T>(name: string) => (globalThis as Record<string, unknown>)[name] as T | undefined;

export type Units = typeof CorvaneUnits;
export type CoordinateSystems = typeof CorvaneCRS;

export interface Calibrates {
  followSheet(
    layers: MapLayer[],
    sheet: MapLayer,
    size: { w: number; h: number },
    now?: string,
  ): { moved: { layer: string; rms: number }[]; missed: string[] };
  [more: string]: unknown;
}

export interface LotEditor {
  readonly on: boolean;
  setOn(on: boolean): void;
  toggle(): void;
  reset(): void;
  pointer(type: "down" | "move" | "up" | "cancel", event: PointerEvent): boolean;
  key(event: KeyboardEvent): boolean;
  editing(layer: MapLayer): boolean;
  drawLayer(layer: MapLayer): boolean;
}

import type { MapContext } from "./context";

export function install(_map: MapContext): void {}

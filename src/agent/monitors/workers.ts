import type { MonitorWindow, SideWindowDeps, SideWindowHandle } from "./types";

/** To come. */
export const MerroWorkers: MonitorWindow<SideWindowDeps, SideWindowHandle> = {
  attach: () => ({ refresh: () => {}, current: null }),
};

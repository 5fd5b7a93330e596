import type { MonitorWindow, SideWindowDeps, SideWindowHandle } from "./types";

/** To come. */
export const MerroSpend: MonitorWindow<SideWindowDeps, SideWindowHandle> = {
  attach: () => ({ refresh: () => {}, current: null }),
};

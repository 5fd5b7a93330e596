import type { MerroWorkDeps, MonitorWindow, WorkHandle } from "./types";

/** To come. */
export const MerroWork: MonitorWindow<MerroWorkDeps, WorkHandle> = {
  attach: () => ({ show: () => {}, follow: () => {}, current: () => null, text: () => "" }),
};

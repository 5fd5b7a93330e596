import type { CostsHandle, MerroCostsDeps, MonitorWindow } from "./types";

/** To come. */
export const MerroCosts: MonitorWindow<MerroCostsDeps, CostsHandle> = {
  attach: () => ({ look: () => {}, nudge: () => {}, data: null }),
};

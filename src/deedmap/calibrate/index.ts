import { CalibratePanel as panel } from "./card";
import * as finders from "./finders";
import { followSheet, tieFit } from "./tie";
import type { CalibratePanels, Calibrates } from "./types";
import { parseWrittenScale, UNIT_FEET } from "./written-scale";

export const Calibrate: Calibrates | undefined = {
  run: async (source, options) => (await import("./run")).run(source, options),
  ...finders,
  parseWrittenScale,
  UNIT_FEET,
  tieFit,
  followSheet,
};

/** Undefined in the editions without it. */
export const CalibratePanel: CalibratePanels | undefined = panel;

import { cardLater } from "./card-later";
import { followSheet, tieFit } from "./tie";
import type { CalibratePanels, Calibrates } from "./types";
import { parseWrittenScale, UNIT_FEET } from "./written-scale";

/** What finds things in a sheet's pixels comes with the card. */
const calibrate = {
  run: async (source, options) => (await import("./run")).run(source, options),
  parseWrittenScale,
  UNIT_FEET,
  tieFit,
  followSheet,
} as Calibrates;

/** Both are undefined in the editions without them. */
export const Calibrate: Calibrates | undefined = calibrate;
export const CalibratePanel: CalibratePanels | undefined = { attach: (deps) => cardLater(deps, calibrate) };

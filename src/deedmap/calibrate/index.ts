import { cardLater } from "./card-later";
import { followSheet, tieFit } from "./tie";
import type { CalibratePanels, Calibrates } from "./types";
import { parseWrittenScale, UNIT_FEET } from "./written-scale";

/** What finds things in a sheet's pixels comes with the card. */
export const Calibrate: Calibrates | undefined = {
  run: async (source, options) => (await import("./run")).run(source, options),
  parseWrittenScale,
  UNIT_FEET,
  tieFit,
  followSheet,
} as Calibrates;

/** Undefined in the editions without it. */
export const CalibratePanel: CalibratePanels | undefined = { attach: cardLater };

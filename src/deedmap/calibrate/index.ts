import type { CalibratePanels, Calibrates } from "./types";

// A sheet's scale and orientation: to come. Until then every edition is without it.

export const Calibrate: Calibrates | undefined = undefined;

export const CalibratePanel: CalibratePanels | undefined = undefined;

import { type ArrowAxis, type ArrowFocus, arrowSteps } from "./arrow";
import { type DarkMask, maskSteps } from "./mask";
import { type ScaleBar, scaleBarSteps } from "./scale-bar";
import { atOnce } from "./steps";

/** What finds a scale bar and a north arrow in a sheet's pixels. Each runs to its end; `Calibrate.run` rests between. */
export { fitLabels } from "./labels";
export { renderRegion } from "./mask";
export { arrowVsText, pageTextUp, textUp } from "./text";

export const darkMask = (raster: HTMLCanvasElement | OffscreenCanvas, threshold?: number): DarkMask =>
  atOnce(maskSteps(raster, threshold));

export const findScaleBars = (mask: DarkMask, minLen?: number): ScaleBar[] => atOnce(scaleBarSteps(mask, minLen));

export const findArrowAxis = (mask: DarkMask, hint?: number | null, focus?: ArrowFocus | null): ArrowAxis | null =>
  atOnce(arrowSteps(mask, hint, focus));

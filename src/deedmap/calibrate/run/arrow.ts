import { type ArrowFocus, arrowSteps, isFocused } from "../finders/arrow";
import { maskSteps, type Region, renderRegion } from "../finders/mask";
import { betweenFrames } from "../finders/steps";
import { arrowVsText, pageTextUp } from "../finders/text";
import { numberOf, wholeTurn } from "../numbers";
import type { FoundNorth, ImageReading, SheetSource } from "../types";
import { ARROW_PROMPT } from "./prompts";
import { ask } from "./reading";
import { cropRes } from "./regions";

/** Null when the close-up couldn't be read. */
export async function measureArrow(
  source: SheetSource,
  rect: Region,
  sample: ImageReading,
  signal?: AbortSignal,
): Promise<FoundNorth | null> {
  const res = cropRes(rect);
  const canvas = await renderRegion(source, rect, res, signal);
  const answer = await ask(sample, ARROW_PROMPT, canvas, signal);
  const said = answer && answer.found !== false ? numberOf(answer.bearing) : Number.NaN;
  if (!answer || !Number.isFinite(said)) return null;

  const hint = wholeTurn(said);
  const focus: ArrowFocus = { tip: pixelOf(answer.tip, canvas), tail: pixelOf(answer.tail, canvas) };
  const mask = await betweenFrames(maskSteps(canvas), signal);
  // Without its ends, the longest line of the close-up may be the sheet's frame.
  const axis = isFocused(focus) ? await betweenFrames(arrowSteps(mask, hint, focus), signal) : null;
  const bearing = axis?.bearing ?? hint;
  const check = arrowVsText(bearing, await pageTextUp(source));
  return {
    rect,
    res,
    canvas,
    claudeBearing: hint,
    bearing,
    measured: !!axis?.line,
    line: axis?.line ?? null,
    headAgrees: axis && axis.headEnd !== false,
    ...(axis?.forks && { forks: true }),
    ...(check && { possiblyReversed: true, textNote: check.note }),
  };
}

/** From thousandths of the close-up. */
function pixelOf(point: unknown, { width, height }: HTMLCanvasElement): [number, number] | null {
  if (!Array.isArray(point) || point.length !== 2) return null;
  const [x, y] = point.map(numberOf) as [number, number];
  return Number.isFinite(x) && Number.isFinite(y) ? [(x / 1000) * width, (y / 1000) * height] : null;
}

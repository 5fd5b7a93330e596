import { columnEdges } from "../finders/blocks";
import { fitLabels, type LabelFit } from "../finders/labels";
import { type DarkMask, inkIn, maskSteps, type Region, renderRegion } from "../finders/mask";
import type { ScaleBar } from "../finders/scale-bar";
import { askewBarSteps, barSteps } from "../finders/second-look";
import { betweenFrames, type Steps } from "../finders/steps";
import { numberOf } from "../numbers";
import type { FoundScale, SheetSource } from "../types";
import { unitFeet } from "../written-scale";
import { aroundBar, cropRes, searchRes } from "./regions";

/** A bar in its close-up. */
export interface MeasuredBar {
  rect: Region;
  res: number;
  canvas: HTMLCanvasElement;
  bar: ScaleBar;
}

/** In the region where it was seen, else on the whole sheet. */
export async function measureBar(source: SheetSource, seen: Region | null, signal?: AbortSignal) {
  return (
    (seen && (await closeUp(source, seen, barSteps, signal))) ||
    (await onWholeSheet(source, signal)) ||
    (seen && (await closeUp(source, seen, askewBarSteps, signal)))
  );
}

async function onWholeSheet(source: SheetSource, signal?: AbortSignal): Promise<MeasuredBar | null> {
  const { w, h } = source;
  const res = searchRes(source);
  const mask = await inkIn(source, { x: 0, y: 0, w, h }, res, signal);
  const best = await betweenFrames(barSteps(mask, Math.max(40, 0.025 * mask.w), true), signal);
  return best ? closeUp(source, aroundBar(best, res, source), barSteps, signal) : null;
}

/** The same bar, its edges told by whole columns. */
export async function withoutSpecks(scale: FoundScale, signal?: AbortSignal): Promise<FoundScale> {
  const mask = await betweenFrames(maskSteps(scale.canvas), signal);
  return { ...scale, bar: { ...scale.bar, edges: columnEdges(mask, scale.bar) } };
}

type Search = (mask: DarkMask, minLen: number) => Steps<ScaleBar | null>;

async function closeUp(
  source: SheetSource,
  rect: Region,
  search: Search,
  signal?: AbortSignal,
): Promise<MeasuredBar | null> {
  const res = cropRes(rect);
  const canvas = await renderRegion(source, rect, res, signal);
  const mask = await betweenFrames(maskSteps(canvas), signal);
  const bar = await betweenFrames(search(mask, 0.15 * mask.w), signal);
  return bar && { rect, res, canvas, bar };
}

/** The bar before its labels are read. */
export const unread = ({ rect, res, canvas, bar }: MeasuredBar): FoundScale => ({
  rect,
  res,
  canvas,
  bar,
  barUnits: (bar.x1 + 1 - bar.x0) / res,
  labels: null,
  unit: null,
  fit: null,
  unitsPerPx: null,
});

/** What the labels make of the bar. The unit is the word as it was read. */
export function withLabels(scale: FoundScale, answer: Record<string, unknown>): FoundScale {
  const labels = (answer.labels as unknown[]).map(numberOf).filter(Number.isFinite);
  const unit = String(answer.unit || "feet")
    .toLowerCase()
    .trim();
  const fit = fitLabels(scale.bar, labels);
  const feet = unitFeet(unit);
  if (!fit || !feet) return { ...scale, labels, unit };
  return { ...scale, labels, unit, fit, ...sizeBy(fit, scale.res, feet) };
}

function sizeBy({ unitsPerPx, zeroX, endX }: LabelFit, res: number, feet: number) {
  const px = endX - zeroX;
  return { unitsPerPx: unitsPerPx * res * feet, barFeet: px * unitsPerPx * feet, spanUnits: px / res };
}

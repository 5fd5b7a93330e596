export type Zoom = "fit" | number;

interface Size {
  width: number;
  height: number;
}

/** Scales of the page's own pixels. */
const ZOOMS = [0.5, 0.67, 0.8, 1, 1.25, 1.5, 2];
const CLOSE = 0.001;
const SMALLEST = 0.1;

/** The step above or below a scale. */
export function stepFrom(scale: number, by: 1 | -1): number {
  const found = ZOOMS.findIndex((step) => step >= scale - CLOSE);
  const at = found < 0 ? ZOOMS.length - 1 : found;
  const next = by < 0 ? at - 1 : ZOOMS[at]! > scale + CLOSE ? at : at + 1;
  return ZOOMS[Math.max(0, Math.min(next, ZOOMS.length - 1))]!;
}

/** What the page is drawn at so that the whole of it shows. */
export const fitting = (area: Size, page: Size, pad: number): number =>
  Math.max(SMALLEST, Math.min((area.width - pad) / page.width, (area.height - pad) / page.height));

const LINE_PX = 16;
/** A notch of the wheel, 100 pixels, zooms by about a quarter. */
const RATE = 0.0022;

/** How far the wheel turned, in pixels: some tell it in lines, or in pages as high as the view. */
export function wheelMove({ deltaX, deltaY, deltaMode }: WheelEvent, pageHeight: number): [dx: number, dy: number] {
  const unit = [1, LINE_PX, pageHeight][deltaMode] ?? 1;
  return [deltaX * unit, deltaY * unit];
}

export const wheelZoom = (dy: number): number => Math.exp(-dy * RATE);

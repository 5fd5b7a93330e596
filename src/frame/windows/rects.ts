import type { Rect } from "../layout";

/** The workspace's inner box less one gap on every side, from its inner edge. */
export const areaOf = ({ clientWidth, clientHeight }: HTMLElement, gap: number): Rect => ({
  x: gap,
  y: gap,
  w: Math.max(0, clientWidth - 2 * gap),
  h: Math.max(0, clientHeight - 2 * gap),
});

export function setPlace({ style }: HTMLElement, rect: Rect | null): void {
  style.left = rect ? `${rect.x}px` : "";
  style.top = rect ? `${rect.y}px` : "";
  style.width = rect ? `${rect.w}px` : "";
  style.height = rect ? `${rect.h}px` : "";
}

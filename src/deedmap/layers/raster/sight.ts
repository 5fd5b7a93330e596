import type { MapView, Placement } from "../../types";
import type { Sight } from "../../view/sight";
import { mapToLocal } from "../../view/transform";

/** A small pan must need no new picture. */
const MARGIN = 0.25;

/** The part of a sheet that the canvas shows, and a quarter more on each side, in its own units from its top left; null where it shows none. */
export function rectInSight(
  { w = 0, h = 0 }: { w?: number; h?: number },
  placement: Placement,
  view: MapView,
  canvas: { w: number; h: number },
): Sight | null {
  const scale = placement.scale || 1;
  const [halfE, halfN] = [canvas.w / 2 / view.k, canvas.h / 2 / view.k];
  const corners = [
    [-halfE, -halfN],
    [halfE, -halfN],
    [halfE, halfN],
    [-halfE, halfN],
  ].map(([e, n]) => mapToLocal(placement, view.e + e!, view.n + n!));
  const [x0, x1] = within(
    corners.map(([u]) => u / scale + w / 2),
    w,
  );
  const [y0, y1] = within(
    corners.map(([, v]) => h / 2 - v / scale),
    h,
  );
  return x0 < x1 && y0 < y1 ? { x0, y0, x1, y1 } : null;
}

function within(values: readonly number[], most: number): [number, number] {
  const [least, greatest] = [Math.min(...values), Math.max(...values)];
  const margin = MARGIN * (greatest - least);
  return [Math.max(0, least - margin), Math.min(most, greatest + margin)];
}

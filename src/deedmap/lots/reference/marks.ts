import type { MapLayer, Pixel } from "../../types";
import { inLots, styleOf } from "../edges";

export type MarkKind = "control" | "gis" | "point";

export const markKind = ({ source }: MapLayer): MarkKind =>
  source === "ngs" ? "control" : source === "gis" ? "gis" : "point";

/** A town's parcel lines are a guide, not a survey, whatever they say of themselves. */
export const lineStyle = (kind: MarkKind, certainty?: string) => (kind === "gis" ? "approximate" : styleOf(certainty));

const SIZES: Record<MarkKind, [plain: number, large: number]> = {
  control: [5.5, 7],
  gis: [2.2, 3.5],
  point: [3.4, 4.6],
};

/** Triangles for survey control, small squares for parcel corners, rings for other points. */
export function drawMarks(
  surface: CanvasRenderingContext2D,
  kind: MarkKind,
  spots: readonly Pixel[],
  ink: string,
  fill: string,
  { large = false } = {},
): void {
  const r = SIZES[kind][large ? 1 : 0];
  surface.lineWidth = 1.3;
  surface.strokeStyle = ink;
  const add = (i: number) => {
    const [x, y] = spots[i]!;
    if (kind === "gis") surface.rect(x - r, y - r, 2 * r, 2 * r);
    else if (kind === "point") {
      surface.moveTo(x + r, y);
      surface.arc(x, y, r, 0, 2 * Math.PI);
    } else {
      surface.moveTo(x, y - r);
      surface.lineTo(x + 0.87 * r, y + 0.5 * r);
      surface.lineTo(x - 0.87 * r, y + 0.5 * r);
      surface.closePath();
    }
  };
  inLots(surface, spots.length, add, () => {
    surface.fillStyle = fill;
    surface.fill();
    surface.stroke();
  });
  if (kind !== "control") return;
  const addDot = (i: number) => {
    const [x, y] = spots[i]!;
    surface.moveTo(x + 1.3, y);
    surface.arc(x, y, 1.3, 0, 2 * Math.PI);
  };
  surface.fillStyle = ink;
  inLots(surface, spots.length, addDot, () => surface.fill());
}

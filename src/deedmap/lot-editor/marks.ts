import { inLots } from "../lots/edges";
import type { Pixel } from "../types";
import type { Mark } from "./records";

/** Filled where the deeds place it surely, else open, and with a broken ring where they can't place it at all. */
export function drawMonuments(
  ctx: CanvasRenderingContext2D,
  marks: readonly Mark[],
  { radius, ink, paper }: { radius: number; ink: string; paper: string },
): void {
  const isOpen = ({ monument }: Mark) => monument.certainty === "approximate";
  const isUnsure = ({ monument }: Mark) => monument.certainty === "uncertain";
  const rings = (some: readonly Mark[], fill: string, dash: number[]) => {
    ctx.fillStyle = fill;
    ctx.setLineDash(dash);
    const add = (i: number) => {
      const [x, y] = some[i]!.at;
      ctx.moveTo(x + radius, y);
      ctx.arc(x, y, radius, 0, 2 * Math.PI);
    };
    inLots(ctx, some.length, add, () => {
      ctx.fill();
      ctx.stroke();
    });
  };
  ctx.save();
  ctx.lineWidth = 1.8;
  ctx.strokeStyle = ink;
  rings(
    marks.filter((mark) => !isOpen(mark) && !isUnsure(mark)),
    ink,
    [],
  );
  rings(marks.filter(isOpen), paper, []);
  rings(marks.filter(isUnsure), paper, [2.5, 2]);
  ctx.restore();
}

export function disc(ctx: CanvasRenderingContext2D, [x, y]: Pixel, radius: number, color: string): void {
  ctx.fillStyle = color;
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, 2 * Math.PI);
  ctx.fill();
}

/** Adds a closed outline to the path being built. */
export function addRing(ctx: CanvasRenderingContext2D, ring: readonly Pixel[]): void {
  for (const [i, [x, y]] of ring.entries()) i ? ctx.lineTo(x, y) : ctx.moveTo(x, y);
  ctx.closePath();
}

/** An open path through the points, to be stroked or filled. */
export function trace(ctx: CanvasRenderingContext2D, points: readonly Pixel[]): void {
  ctx.beginPath();
  for (const [x, y] of points) ctx.lineTo(x, y);
}

export function stroke(ctx: CanvasRenderingContext2D, color: string, width: number, dash: number[]): void {
  ctx.save();
  ctx.setLineDash(dash);
  ctx.lineWidth = width;
  ctx.strokeStyle = color;
  ctx.stroke();
  ctx.restore();
}

export function tint(ctx: CanvasRenderingContext2D, color: string, opacity: number): void {
  const alpha = ctx.globalAlpha;
  ctx.globalAlpha = alpha * opacity;
  ctx.fillStyle = color;
  ctx.fill();
  ctx.globalAlpha = alpha;
}

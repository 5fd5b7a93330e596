/** Where a date lies on a sheet. */
import type { DrawnSheet } from "./context";

/** How many rows are yet to come. */
export function cutAt({ rows }: DrawnSheet, date: number): number {
  const reached = rows.findIndex(({ key }) => key <= date);
  return reached < 0 ? rows.length : reached;
}

export function edgeOf({ rows, headH }: DrawnSheet, cut: number): number {
  const last = rows.at(-1);
  return rows[cut]?.top ?? (last ? last.top + last.height : headH);
}

import type { Rectangle } from "electron";

const STRIP = 40;
/** A title bar can be reached when at least this much of it lies on a screen. */
const ENOUGH = 120 * 20;

const overlap = (one: Rectangle, other: Rectangle): number => {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return width > 0 && height > 0 ? width * height : 0;
};

/** Where a window goes whose monitor was unplugged since its place was kept; null when it can stay. */
export function backOnScreen(bounds: Rectangle, areas: readonly Rectangle[], home: Rectangle): Rectangle | null {
  const strip = { ...bounds, height: STRIP };
  if (areas.some((area) => overlap(strip, area) >= ENOUGH)) return null;
  const width = Math.min(bounds.width, home.width);
  const height = Math.min(bounds.height, home.height);
  return {
    x: Math.round(home.x + (home.width - width) / 2),
    y: Math.round(home.y + (home.height - height) / 2),
    width,
    height,
  };
}

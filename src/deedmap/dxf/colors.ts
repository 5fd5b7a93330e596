/** The numbered colours that keep their own ink. White, black and "by layer" take the map layer's. */
const ACI = new Map([
  [1, "#e03131"],
  [2, "#f59f00"],
  [3, "#2f9e44"],
  [4, "#1098ad"],
  [5, "#1c7ed6"],
  [6, "#ae3ec9"],
  [8, "#868e96"],
  [9, "#adb5bd"],
]);

export function aciColor(index: number | null | undefined): string | null {
  return ACI.get(Math.abs(index ?? 0)) ?? null;
}

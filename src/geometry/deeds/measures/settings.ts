import type { DrawingUnits, Foot, LabelFormat } from "./types";

// Both hold only while one call runs: what starts a reading puts them back, also when it fails.
let footInForce: Foot = "ft";
let formatInForce: LabelFormat | null = null;

export const foot = (): Foot => footInForce;

export const labelFormat = (): LabelFormat | null => formatInForce;

/** Runs one solve in its own foot and with its own labels; without them, in international feet and plain texts. */
export function withDrawingUnits<T>({ foot, format }: DrawingUnits, run: () => T): T {
  const before = formatInForce;
  formatInForce = format ?? null;
  try {
    return withFoot(foot, run);
  } finally {
    formatInForce = before;
  }
}

export function withFoot<T>(name: string | undefined, run: () => T): T {
  const before = footInForce;
  footInForce = name === "us_ft" ? "us_ft" : "ft";
  try {
    return run();
  } finally {
    footInForce = before;
  }
}

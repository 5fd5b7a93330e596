import type { MapColors } from "../state";
import type { LotFit, Pixel } from "../types";

export interface LabelTag {
  lines: readonly string[];
  warn: boolean;
}

const NAME_FONT = "600 15px ui-monospace, monospace";
const LINE_FONT = "500 12px system-ui, sans-serif";
const SMALL_FONT = "500 11px system-ui, sans-serif";
const TAG_FONT = "600 11px system-ui, sans-serif";
const SIZES = [15, 12, 11];
const BETWEEN = 3;
const TAG_LINE = 14;

/** A lot's name, with what else is known under it, centred on a point and readable over any basemap. */
export function drawLabel(
  surface: CanvasRenderingContext2D,
  [x, y]: Pixel,
  lines: readonly string[],
  color: string,
  colors: MapColors,
  tag?: LabelTag | null,
): void {
  const shown = lines.filter(Boolean);
  const sizes = shown.map((_, i) => SIZES[i] ?? SIZES.at(-1)!);
  const height = sizes.reduce((sum, size) => sum + size + BETWEEN, TAG_LINE * (tag?.lines.length ?? 0));
  const write = (text: string, at: number, font: string, ink: string) => {
    surface.font = font;
    surface.strokeText(text, x, at);
    surface.fillStyle = ink;
    surface.fillText(text, x, at);
  };

  surface.save();
  surface.textAlign = "center";
  surface.textBaseline = "middle";
  surface.lineJoin = "round";
  surface.lineWidth = 3;
  surface.strokeStyle = colors.halo;
  // A lot's own colour alone is too dark on a dark map.
  const ink = `color-mix(in srgb, ${color} 70%, ${colors.text})`;
  let top = y - height / 2;
  shown.forEach((text, i) => {
    const font = [NAME_FONT, LINE_FONT][i] ?? SMALL_FONT;
    write(text, top + sizes[i]! / 2, font, [ink, colors.text][i] ?? colors.muted);
    top += sizes[i]! + BETWEEN;
  });
  tag?.lines.forEach((text, i) => {
    write(text, top + 5.5 + i * TAG_LINE, TAG_FONT, tag.warn ? colors.warn : colors.muted);
  });
  surface.restore();
}

const LETTER_PX = 6.2;
const THREE_LINES_PX = 44;
const FEWEST_LETTERS = 9;

/** A lot too small on the screen for its owner shows its name alone: over its neighbours nobody could read either. */
export function linesThatFit(
  [name, owner, since]: readonly [name: string, owner: string, since: string],
  rings: readonly (readonly Pixel[])[],
): string[] {
  const letters = lettersAcross(rings);
  if (spanOf(rings, 1) < THREE_LINES_PX || letters < Math.min(owner.length, FEWEST_LETTERS)) return [name];
  return [name, shortened(owner, letters), since];
}

const lettersAcross = (rings: readonly (readonly Pixel[])[]) => Math.floor(spanOf(rings, 0) / LETTER_PX);

function spanOf(rings: readonly (readonly Pixel[])[], axis: 0 | 1): number {
  let [least, most] = [Infinity, -Infinity];
  for (const ring of rings) {
    for (const at of ring) {
      least = Math.min(least, at[axis]);
      most = Math.max(most, at[axis]);
    }
  }
  return most - least;
}

/** "Peter Osterhaus and Dana Osterhaus" is "Peter Osterhaus…" where there is room for 22 letters. */
function shortened(text: string, letters: number): string {
  if (text.length <= letters) return text;
  const whole = text.slice(0, letters).replace(/\s+\S*$/, "");
  return `${whole.replace(/(,|\s+and|\s+&)$/, "")}…`;
}

/**
 * Said under a lot's name when it doesn't simply match its own parcel. A narrow lot has it in two lines; one too small
 * for its owner, only that it is off.
 */
export function fitTag(fit: LotFit | null, rings: readonly (readonly Pixel[])[]): LabelTag | null {
  if (!fit?.m) return null;
  const { cls, m } = fit;
  const offItsOwn = m.parcel !== undefined && !m.own;
  if (!cls.rank && !offItsOwn) return null;
  const letters = lettersAcross(rings);
  if (spanOf(rings, 1) < THREE_LINES_PX || letters < FEWEST_LETTERS)
    return cls.last ? { lines: [cls.name], warn: true } : null;
  const words = offItsOwn ? [cls.name, m.parcel!] : [cls.name];
  const line = words.join(" · ");
  return { lines: line.length <= letters ? [line] : words, warn: cls.last };
}

/** The middle of outlines taken together, whichever way each runs round, or null when they have no area. */
export function middleOf(rings: readonly (readonly Pixel[])[]): Pixel | null {
  const [x0, y0] = rings[0]?.[0] ?? [0, 0];
  let [area, sumX, sumY] = [0, 0, 0];
  for (const ring of rings) {
    let [own, ownX, ownY] = [0, 0, 0];
    let [xi, yi] = ring.at(-1) ?? [0, 0];
    for (const [xj, yj] of ring) {
      // From a point nearby: far off the screen, the products would leave no digits for the area.
      const part = (xi - x0) * (yj - y0) - (xj - x0) * (yi - y0);
      own += part;
      ownX += (xi + xj - 2 * x0) * part;
      ownY += (yi + yj - 2 * y0) * part;
      [xi, yi] = [xj, yj];
    }
    const way = Math.sign(own);
    area += way * own;
    sumX += way * ownX;
    sumY += way * ownY;
  }
  return area < 1e-6 ? null : [x0 + sumX / (3 * area), y0 + sumY / (3 * area)];
}

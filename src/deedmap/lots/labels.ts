import type { MapColors } from "../state";
import type { LotFit, Pixel } from "../types";

export interface LabelTag {
  lines: readonly string[];
  warn: boolean;
}

const SIZES = [15, 12, 11];
const BETWEEN = 3;
const TAG_LINE = 14;

/**
 * A lot's name, with what else is known under it, centred on a point and readable over any basemap. A line may itself be
 * broken in two.
 */
export function drawLabel(
  surface: CanvasRenderingContext2D,
  [x, y]: Pixel,
  lines: readonly string[],
  color: string,
  colors: MapColors,
  tag?: LabelTag | null,
): void {
  const shown = lines.filter(Boolean).flatMap((line, i) => line.split("\n").map((text) => ({ text, i })));
  const sizeOf = (i: number) => SIZES[i] ?? SIZES.at(-1)!;
  const height = shown.reduce((sum, { i }) => sum + sizeOf(i) + BETWEEN, TAG_LINE * (tag?.lines.length ?? 0));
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
  for (const { text, i } of shown) {
    const size = sizeOf(i);
    const font = i === 0 ? `600 ${size}px ${colors.namesFace}` : `500 ${size}px ${colors.face}`;
    write(text, top + size / 2, font, [ink, colors.text][i] ?? colors.muted);
    top += size + BETWEEN;
  }
  tag?.lines.forEach((text, i) => {
    write(text, top + 5.5 + i * TAG_LINE, `600 11px ${colors.face}`, tag.warn ? colors.warn : colors.muted);
  });
  surface.restore();
}

const LETTER_PX = 6.4;
const NAME_LETTER_PX = 9;
/** A name may reach so far over its lot's sides; a longer one is its number alone, as on a tax map. */
const OVER_PX = 6;
const THREE_LINES_PX = 44;
const FOUR_LINES_PX = 76;
const FEWEST_LETTERS = 9;

/**
 * A lot too small on the screen for its owner shows its name alone: over its neighbours nobody could read either. Where
 * there is room for three lines, the rest of a long owner comes before the year.
 */
export function linesThatFit(
  [name, owner, since]: readonly [name: string, owner: string, since: string],
  rings: readonly (readonly Pixel[])[],
  middle: Pixel,
): string[] {
  const letters = lettersAcross(rings, middle);
  const height = heightOf(rings);
  if (height < THREE_LINES_PX || letters < Math.min(owner.length, FEWEST_LETTERS))
    return [name.length * NAME_LETTER_PX > letters * LETTER_PX + OVER_PX ? name.replace(/^Lot (?=\S)/, "") : name];
  const broken = inTwo(owner, letters);
  return broken.includes("\n") && height < FOUR_LINES_PX ? [name, broken] : [name, broken, since];
}

/** At the height of the label: a leaning lot reaches farther than it is wide. */
function lettersAcross(rings: readonly (readonly Pixel[])[], middle: Pixel): number {
  const y = middle[1];
  const sides: number[] = [];
  for (const ring of rings) {
    let [xi, yi] = ring.at(-1) ?? [0, 0];
    for (const [xj, yj] of ring) {
      if (yi > y !== yj > y) sides.push(xi + ((y - yi) / (yj - yi)) * (xj - xi));
      [xi, yi] = [xj, yj];
    }
  }
  return sides.length ? Math.floor((Math.max(...sides) - Math.min(...sides)) / LETTER_PX) : 0;
}

function heightOf(rings: readonly (readonly Pixel[])[]): number {
  let [least, most] = [Infinity, -Infinity];
  for (const ring of rings) {
    for (const [, y] of ring) {
      least = Math.min(least, y);
      most = Math.max(most, y);
    }
  }
  return most - least;
}

/** "Peter Osterhaus and Dana Osterhaus" goes on under "Peter Osterhaus" where there is room for 18 letters. */
function inTwo(text: string, letters: number): string {
  const first = text.length > letters && text.slice(0, letters + 1).match(/^(.*\S)\s/)?.[1];
  return first ? `${first}\n${shortened(text.slice(first.length).trimStart(), letters)}` : shortened(text, letters);
}

/** "Peter Osterhaus…" where there is room for 22 letters. */
function shortened(text: string, letters: number): string {
  if (text.length <= letters) return text;
  const whole = text.slice(0, letters).replace(/\s+\S*$/, "");
  return `${whole.replace(/(,|\s+and|\s+&)$/, "")}…`;
}

/**
 * Said under a lot's name when it doesn't simply match its own parcel. A narrow lot has it in two lines; one too small
 * for its owner, only that it is off.
 */
export function fitTag(fit: LotFit | null, rings: readonly (readonly Pixel[])[], middle: Pixel): LabelTag | null {
  if (!fit?.m) return null;
  const { cls, m } = fit;
  const offItsOwn = m.parcel !== undefined && !m.own;
  if (!cls.rank && !offItsOwn) return null;
  const letters = lettersAcross(rings, middle);
  if (heightOf(rings) < THREE_LINES_PX || letters < FEWEST_LETTERS)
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

import type { FinderResult, FoundNorth } from "./types";

/**
 * What of a reading may be applied without asking. A sheet that is sized or turned wrongly, and says that it was
 * measured, does more harm than one that is left to the hand.
 */

/**
 * Feet in one of the sheet's units. A number that stands on no edge of the bar was misread, or the bar was; numbers that
 * all stand at one spot of it fit any scribble.
 */
export function trustedScale({ scale }: Pick<FinderResult, "scale">): number | null {
  if (!scale?.fit) return null;
  const { bar, fit, unitsPerPx } = scale;
  const isWhole = fit.matched === fit.total && fit.endX - fit.zeroX >= 0.5 * (bar.x1 - bar.x0);
  return isWhole ? unitsPerPx : null;
}

/** Why a north arrow isn't to be trusted; null where it is. */
export function doubtOf({ textNote, possiblyReversed, measured, headAgrees, forks }: FoundNorth): string | null {
  if (possiblyReversed) return textNote ?? "";
  if (!measured) return "no straight shaft could be measured where it was seen";
  if (headAgrees === false) return "its head seems to lie at the other end";
  return forks ? "the line that was measured may be one side of it" : null;
}

import { POINTS_PER_INCH } from "./numbers";
import type { FinderResult, FoundNorth, FoundScale } from "./types";

/**
 * What of a reading may be applied without asking. A sheet that is sized or turned wrongly, and says that it was
 * measured, does more harm than one that is left to the hand.
 */

/** A number that stands on no edge of the bar was misread, or the bar was; numbers all at one spot of it fit any scribble. */
export function isWhole({ fit, bar }: Pick<FoundScale, "fit" | "bar">): boolean {
  return !!fit && fit.matched === fit.total && fit.endX - fit.zeroX >= 0.5 * (bar.x1 - bar.x0);
}

/** How far a bar and the words beside it may differ: a page is often made a little smaller to be printed. */
const SAME_SCALE = 0.05;

/** Feet in one of the sheet's units or, where they aren't to be trusted, why. Nothing was read where both are missing. */
export function trustedScale(
  { scale, written }: Pick<FinderResult, "scale" | "written">,
  isPdf: boolean,
): { feet?: number; doubt?: string } {
  const feet = scale?.unitsPerPx;
  if (!feet) return {};
  if (!isWhole(scale)) return { doubt: "the numbers read from its bar don't stand on the bar's edges" };
  // A scan's own inch isn't known.
  if (written && isPdf) {
    const off = (feet * POINTS_PER_INCH) / written.feetPerInch - 1;
    return Math.abs(off) <= SAME_SCALE
      ? { feet }
      : { doubt: `its bar seems to say another one than "${written.text}"` };
  }
  return scale.fit!.fitsShorter ? { doubt: "the numbers read from its bar fit it at more than one length" } : { feet };
}

/** Why a north arrow isn't to be trusted; null where it is. */
export function doubtOf({ textNote, possiblyReversed, measured, headAgrees, forks }: FoundNorth): string | null {
  if (possiblyReversed) return textNote ?? "";
  if (!measured) return "no straight shaft could be measured where it was seen";
  if (headAgrees === false) return "its head seems to lie at the other end";
  return forks ? "the line that was measured may be one side of it" : null;
}

import { accountOf } from "./account";
import { feet } from "./call-length";
import { type Account, type Length, ownLength } from "./walk";

/** What a curve is drawn as. */
interface Chord {
  az: number;
  length: Length;
  /** The words that its length stands in. */
  text: string;
}

/**
 * The chord of the curve that a call runs along. `before` is the call before it, which may have told of it: "… to the beginning of
 * a curve, having a radius of 25 feet and a chord of N 45 E 35.36 feet; thence with said curve 39.27 feet".
 */
export function chordOf(account: Account, text: string, before: string | undefined): Chord | null {
  const { az, length } = account.curve;
  if (az !== undefined && length) return isBent(account, length) ? { az, length, text } : null;
  if (az !== undefined || length || before === undefined) return null;
  const { next } = accountOf(before);
  if (next?.az === undefined || !next.length || !isWhole(account, next)) return null;
  return { az: next.az, length: next.length, text: before };
}

/** "… to the beginning of a curve, having | a chord of N 45 E 35.36 feet": what is told of the curve that the next call runs along. */
export function nextChord(text: string): { az: number; ft: number } | null {
  const { next } = accountOf(text);
  return next?.az === undefined || !next.length ? null : { az: next.az, ft: feet(next.length.parts) };
}

/**
 * "N 10 W 125 feet with a curve, whose chord bears N 45 E 35 feet" may be a straight side: no curve is so much longer than its chord. "South 50
 * feet, along a curve 39 feet, chord S 45 W 35 feet" has one before the curve.
 */
function isBent(account: Account, chord: Length): boolean {
  const own = ownLength(account);
  const arc = account.curve.arc ?? own;
  if (!arc || account.ways.every(({ given }) => given === "general")) return true;
  const [along, across] = [arc, chord].map(({ parts }) => feet(parts)) as [number, number];
  const isOther = !!own && ![along, across].some((one) => isSame(one, feet(own.parts)));
  return !isOther && along / across > 0.999 && along / across < 2;
}

/** A lot may take up only a part of the curve. Then its arc is another than the chord's. */
function isWhole(account: Account, next: Account["curve"]): boolean {
  const arc = account.curve.arc ?? ownLength(account);
  if (!arc) return true;
  const along = feet(arc.parts);
  if (next.arc) return isSame(along, feet(next.arc.parts));
  const radius = account.curve.radius ?? next.radius;
  if (!radius) return false;
  const across = 2 * feet(radius.parts);
  return isSame(across * Math.sin(along / across), feet(next.length!.parts));
}

/** But for what deeds round. */
const isSame = (a: number, b: number): boolean => Math.abs(a - b) < 0.05 + a / 1000;

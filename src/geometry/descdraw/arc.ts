import { lengthOf, plus } from "./course";
import type { Position, SolvedArc } from "./drawing-types";

/** A curve drawn between where its corners came to lie, which its stated chord may miss. Its centre is to the right of a right-hand curve's chord. */
export function arcBetween(
  a: Position,
  b: Position,
  { radius, delta, direction }: { radius: number; delta: number; direction: "left" | "right" },
): SolvedArc {
  const chord = plus(b, a, -1);
  const length = lengthOf(chord);
  const r = Math.max(radius, length / 2);
  const side = (direction === "right" ? 1 : -1) * (delta <= Math.PI ? 1 : -1);
  const toCentre = (side * Math.sqrt(Math.max(r ** 2 - (length / 2) ** 2, 0))) / (length || 1);
  return {
    c: { e: a.e + chord.e / 2 + chord.n * toCentre, n: a.n + chord.n / 2 - chord.e * toCentre },
    r,
    direction,
    delta: (delta * 180) / Math.PI,
    length: r * delta,
  };
}

/** How far a chord may lie beside its curve: a surveyor's hundredth of a foot. */
const BESIDE_FT = 0.01;
const MOST_CHORDS = 10_000; // for a radius that is a slip of the pen

/** The points along a curve from one of its ends to the other, so close that nobody tells the chords from the curve. */
export function alongArc({ c, r, direction }: Pick<SolvedArc, "c" | "r" | "direction">, a: Position, b: Position) {
  const from = Math.atan2(a.n - c.n, a.e - c.e);
  let sweep = Math.atan2(b.n - c.n, b.e - c.e) - from;
  if (direction === "left" && sweep < 0) sweep += 2 * Math.PI;
  if (direction !== "left" && sweep > 0) sweep -= 2 * Math.PI;
  const turn = 2 * Math.acos(1 - Math.min(1, BESIDE_FT / r));
  const chords = Math.max(4, Math.min(MOST_CHORDS, Math.ceil(Math.abs(sweep) / turn)));
  const between = Array.from({ length: chords - 1 }, (_, i): Position => {
    const angle = from + (sweep * (i + 1)) / chords;
    return { e: c.e + r * Math.cos(angle), n: c.n + r * Math.sin(angle) };
  });
  return [a, ...between, b];
}

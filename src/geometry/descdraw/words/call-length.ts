import { inFeet, type Part } from "./lengths";
import type { Length } from "./walk";

/** The call's own length. What it passes on its way can't lie behind its end. */
export function callLength(lengths: readonly Length[]): Length | "several" | null {
  const of = (kind: Length["of"]) => lengths.filter((length) => length.of === kind);
  const [own, ...others] = [of("whole"), of("call"), of("corner")].find((found) => found.length) ?? [];
  if (!own) return null;
  const isBare = lengths.length > 1 && lengths.some(({ parts }) => parts.some(({ unit }) => !unit));
  const isLongest = lengths.every(({ parts }) => !(feet(parts) > feet(own.parts) * 1.000001));
  // "132.00' (M) 132' (R)"
  const isOne = others.every((other) => own.isSourced && other.isSourced && feet(other.parts) === feet(own.parts));
  return !isOne || isBare || !isLongest ? "several" : own;
}

/** Bare figures among them are never compared: a call has one length in them, or none. */
export const feet = (parts: readonly Part[]) => inFeet(parts.map((part) => ({ ...part, unit: part.unit ?? "ft" })));

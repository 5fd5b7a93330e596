import { inFeet, type Part } from "../words/lengths";
import type { Length } from "./walk";

/** The call's own length. What it passes on its way can't lie behind its end. */
export function callLength(lengths: readonly Length[]): Length | "several" | null {
  const of = (kind: Length["of"]) => lengths.filter((length) => length.of === kind);
  const behind = of("call")[0]?.from ? of("call").slice(1) : []; // "5 feet from the barn, | 100 feet"
  const found = [of("whole"), behind, of("call"), of("corner")].find(({ length }) => length) ?? [];
  const [own, ...others] = withoutOlder(found);
  if (!own) return null;
  const isBare = lengths.length > 1 && lengths.some(({ parts }) => parts.some(({ unit }) => !unit));
  const isLongest = lengths.every((one) => found.includes(one) || !(feet(one.parts) > feet(own.parts) * 1.000001));
  return others.length || isBare || !isLongest ? "several" : own;
}

/** Bare figures among them are never compared: a call has one length in them, or none. */
export const feet = (parts: readonly Part[]) => inFeet(parts.map((part) => ({ ...part, unit: part.unit ?? "ft" })));

/** "200 feet, measured 199.20 feet": the survey's own length alone, where the others hardly differ from it. */
function withoutOlder(lengths: readonly Length[]): readonly Length[] {
  if (lengths.length < 2) return lengths; // most calls
  const ranked = lengths
    .map((length) => ({ length, source: length.source?.(), ft: feet(length.parts) }))
    .sort((a, b) => RANKS.indexOf(a.source) - RANKS.indexOf(b.source));
  const [own, ...others] = ranked as [(typeof ranked)[0], ...typeof ranked];
  const isSure = others[0]!.source !== own.source || others.every(({ source, ft }) => source && ft === own.ft);
  return isSure && others.every(({ ft }) => Math.abs(ft - own.ft) < own.ft / 100) ? [own.length] : lengths;
}
const RANKS = ["survey", undefined, "record"];
